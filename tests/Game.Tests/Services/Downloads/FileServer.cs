/*
 * A small HTTP server on raw sockets that lets tests see requests and spoil answers. The
 * constructor starts the accept loop, which gives each client a task of its own. That task reads a
 * request with its headers, records it and passes it to Answer, which writes the reply through the
 * request. Answer may be swapped while the server runs, and the next request uses the new one.
 */
#pragma warning disable RS0030 // The server runs beside the game, not in its frames.
using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Vantrel.Tests;

/// <summary>
/// Serves one file over HTTP on this machine, as well or badly as a test needs: <see cref="Answer"/> can be replaced, and all requests are recorded.
/// </summary>
public sealed class FileServer : IDisposable
{
    /// <summary>
    /// Port 0 lets the system choose a free port, so servers of several tests can run at once. Url
    /// reads the chosen one, which is known only after Start.
    /// </summary>
    private readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    /// <summary>
    /// Filled by the accept loop and emptied of its connections by Dispose, which may run on
    /// different threads.
    /// </summary>
    private readonly ConcurrentBag<TcpClient> _clients = [];
    private readonly CancellationTokenSource _end = new();

    public FileServer(byte[] file)
    {
        File = file;
        Answer = ServeRange;
        _listener.Start();
        _ = Task.Run(AcceptAsync);
    }

    public byte[] File { get; set; }

    /// <summary>The value of "cf-cache-status". Null for none.</summary>
    public string? CacheStatus { get; set; }
    public Func<Request, Task> Answer { get; set; }
    public ConcurrentQueue<string> Requests { get; } = [];
    public string Url => $"http://127.0.0.1:{((IPEndPoint)_listener.LocalEndpoint).Port}/file.bin";

    /// <summary>Number of requests for a part of the file, without the probe for its size.</summary>
    public int Pieces => Requests.Count(static request => !request.EndsWith(" 0-0") && request.Contains('-'));

    /// <summary>Answers like a good mirror.</summary>
    public Task ServeRange(Request request) => ServeRange(request, File);

    public Task ServeRange(Request request, byte[] file)
    {
        if (request.From is not { } from)
            return request.SendAsync("200 OK", file);

        // The end is inclusive and may be absent or too large; both mean the last byte. For a file
        // of 10,000 bytes, "100-" gives 100 to 9999, a body of 9,900 bytes.
        int to = (int)Math.Min(request.To ?? long.MaxValue, file.Length - 1);
        return from >= file.Length
            ? request.SendAsync("416 Range Not Satisfiable", default)
            : request.SendAsync("206 Partial Content", file.AsMemory((int)from, to - (int)from + 1), $"Content-Range: bytes {from}-{to}/{file.Length}\r\n");
    }

    public void Dispose()
    {
        // Cancelled first, so the loops stop waiting. Closing the clients then ends connections
        // that are kept open.
        _end.Cancel();
        _listener.Dispose();
        foreach (TcpClient client in _clients)
            client.Dispose();
    }

    private async Task AcceptAsync()
    {
        while (!_end.IsCancellationRequested)
        {
            TcpClient client = await _listener.AcceptTcpClientAsync(_end.Token);
            client.NoDelay = true;
            _clients.Add(client);
            _ = Task.Run(() => ServeAsync(client));
        }
    }

    private async Task ServeAsync(TcpClient client)
    {
        using NetworkStream stream = client.GetStream();
        using var reader = new StreamReader(stream, Encoding.Latin1);
        // A connection serves one request after another. An empty line or the end of the stream
        // ends it.
        while (await reader.ReadLineAsync(_end.Token) is { Length: > 0 } line)
        {
            var request = new Request(stream, line, CacheStatus, _end.Token);
            // The headers must be read before the request is recorded, since its text contains the
            // range.
            while (await reader.ReadLineAsync(_end.Token) is { Length: > 0 } header)
                request.Read(header);
            // Recorded before the answer, so a client that has its reply can rely on finding the
            // request in the log.
            Requests.Enqueue(request.ToString());
            await Answer(request);
        }
    }

    /// <summary>A request, with the stream for its answer.</summary>
    public sealed class Request(Stream stream, string line, string? cacheStatus, CancellationToken end)
    {
        public string Method { get; } = line.Split(' ')[0];
        public string Path { get; } = line.Split(' ')[1];
        public long? From { get; private set; }
        public long? To { get; private set; }
        public CancellationToken End => end;

        /// <summary>
        /// An open range ends in the dash, as in "GET /1 100-", because a null To is written as
        /// nothing.
        /// </summary>
        public override string ToString() => From is null ? $"{Method} {Path}" : $"{Method} {Path} {From}-{To}";

        /// <param name="length">The declared length, if it differs from that of the body.</param>
        public async Task SendAsync(string status, ReadOnlyMemory<byte> body, string headers = "", long? length = null)
        {
            string cache = cacheStatus is null ? "" : $"cf-cache-status: {cacheStatus}\r\n";
            // A declared length larger than the body lets a test imitate a transfer that breaks
            // off.
            await stream.WriteAsync(Encoding.Latin1.GetBytes($"HTTP/1.1 {status}\r\n{cache}{headers}Content-Length: {length ?? body.Length}\r\n\r\n"), end);
            // A reply to HEAD states the length but must carry no body, or the client would take
            // those bytes for the next reply.
            if (Method != "HEAD")
                await stream.WriteAsync(body, end);
        }

        /// <summary>
        /// Ends the connection, whether or not an answer has been sent.
        /// </summary>
        public void Close() => stream.Dispose();

        internal void Read(string header)
        {
            const string range = "range: bytes=";
            if (!header.StartsWith(range, StringComparison.OrdinalIgnoreCase))
                return;

            // The start has to be given, while the end may be missing: "bytes=100-" sets From to
            // 100 and To to null.
            string[] ends = header[range.Length..].Split('-');
            From = long.Parse(ends[0]);
            To = ends[1].Length > 0 ? long.Parse(ends[1]) : null;
        }
    }
}

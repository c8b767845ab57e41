#pragma warning disable RS0030 // The proxy must not wait for the game's frames.
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Vantrel.Tests.Services;

/// <summary>A proxy that requires a login, and connects every request to one port of this machine.</summary>
internal sealed class TunnelProxy : IDisposable
{
    private readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    private readonly int _goal;

    public TunnelProxy(int goal)
    {
        _goal = goal;
        _listener.Start();
        _ = Task.Run(AcceptAsync);
    }

    public int Port => ((IPEndPoint)_listener.LocalEndpoint).Port;

    /// <summary>The requested addresses, each with its login.</summary>
    public List<string> Requests { get; } = [];

    public void Dispose() => _listener.Dispose();

    private async Task AcceptAsync()
    {
        try
        {
            while (true)
                _ = ServeAsync(await _listener.AcceptTcpClientAsync());
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            // The listener was closed at the end of the test.
        }
    }

    private async Task ServeAsync(TcpClient client)
    {
        using (client)
        using (var server = new TcpClient())
        {
            const string login = "Proxy-Authorization: Basic ";
            NetworkStream here = client.GetStream();
            string[] head = await ReadHeadAsync(here);
            while (!head.Any(static line => line.StartsWith(login, StringComparison.Ordinal)))
            {
                if (head[0].Length == 0)
                    return;

                await here.WriteAsync("HTTP/1.1 407 Who are you?\r\nProxy-Authenticate: Basic realm=\"p\"\r\nContent-Length: 0\r\n\r\n"u8.ToArray());
                head = await ReadHeadAsync(here);
            }

            string who = head.First(static line => line.StartsWith(login, StringComparison.Ordinal))[login.Length..];
            Requests.Add($"{head[0].Replace(" HTTP/1.1", "")} {Encoding.UTF8.GetString(Convert.FromBase64String(who))}");
            await server.ConnectAsync(IPAddress.Loopback, _goal);
            await here.WriteAsync("HTTP/1.1 200 OK\r\n\r\n"u8.ToArray());
            NetworkStream there = server.GetStream();
            await Task.WhenAny(here.CopyToAsync(there), there.CopyToAsync(here));
        }
    }

    private static async Task<string[]> ReadHeadAsync(NetworkStream stream)
    {
        var head = new StringBuilder();
        byte[] one = new byte[1];
        while (!head.ToString().EndsWith("\r\n\r\n", StringComparison.Ordinal) && await stream.ReadAsync(one) > 0)
            head.Append((char)one[0]);
        return head.ToString().Split("\r\n");
    }
}

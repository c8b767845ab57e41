using System.Buffers;
using System.IO.Compression;
using System.IO.Pipelines;
using System.Net.Mime;
using System.Text;

namespace Vantrel.Server;

/// <summary>
/// The whole list as games get it, some MB of it. It is written down once and goes out in pieces, as fast as it is read; only where the
/// server is, everybody is told as they see it. Games take it without an envelope.
/// </summary>
public sealed class PackageListReply(IEnumerable<byte[]> rows) : IResult
{
    private const int Block = 1 << 16;

    private static readonly string Place = Tickets.RandomWord();
    private static readonly byte[] PlaceBytes = Encoding.UTF8.GetBytes(Place);
    private static readonly byte[][] Around = Array.ConvertAll(WebJson.Write(new ServerResponse<JsonListFullContent> { state = true, content = new() }).Split("[]"), Encoding.UTF8.GetBytes);

    /// <param name="rowAt">The row, for the address of a server.</param>
    public static byte[] Write(Func<string, JsonListFullRow> rowAt) => Encoding.UTF8.GetBytes(WebJson.Write(rowAt(Place)));

    public async Task ExecuteAsync(HttpContext request)
    {
        request.Response.ContentType = MediaTypeNames.Application.Json;
        request.Response.Headers.CacheControl = "no-store";
        byte[] here = Encoding.UTF8.GetBytes(request.RequestServices.GetRequiredService<ServerAddress>().For(request));

        // A quarter of the bytes, on lines that may carry a battle as well.
        bool isPacked = request.Request.Headers.AcceptEncoding.ToString().Contains("gzip", StringComparison.OrdinalIgnoreCase);
        if (isPacked)
            request.Response.Headers.ContentEncoding = "gzip";
        PipeWriter to = isPacked ? PipeWriter.Create(new GZipStream(request.Response.Body, CompressionLevel.Fastest)) : request.Response.BodyWriter;
        to.Write(Around[0]);
        to.Write("["u8);
        int waiting = 0;
        bool isFirst = true;
        foreach (byte[] row in rows)
        {
            if (!isFirst)
                to.Write(","u8);
            isFirst = false;
            WriteRow(to, row, here);
            waiting += row.Length;
            if (waiting < Block)
                continue;
            await to.FlushAsync(request.RequestAborted);
            waiting = 0;
        }

        to.Write("]"u8);
        to.Write(Around[1]);
        await to.FlushAsync(request.RequestAborted);
        if (isPacked)
            await to.CompleteAsync();
    }

    private static void WriteRow(PipeWriter to, ReadOnlySpan<byte> row, byte[] here)
    {
        for (int at; (at = row.IndexOf(PlaceBytes)) >= 0; row = row[(at + PlaceBytes.Length)..])
        {
            to.Write(row[..at]);
            to.Write(here);
        }

        to.Write(row);
    }
}

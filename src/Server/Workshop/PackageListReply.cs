using System.Buffers;
using System.IO.Compression;
using System.IO.Pipelines;
using System.Net.Mime;
using System.Text;

namespace Vantrel.Server;

/// <summary>
/// Streams the whole package list, which can take many MB. Its rows are serialized once, with a placeholder for the server's address, which differs
/// from client to client. Games expect it without the <see cref="WebEnvelope"/>.
/// </summary>
public sealed class PackageListReply(IEnumerable<byte[]> rows) : IResult
{
    private const int Block = 1 << 16;

    private static readonly string BaseUrlToken = Tickets.NewRandomId();
    private static readonly byte[] PlaceBytes = Encoding.UTF8.GetBytes(BaseUrlToken);
    private static readonly byte[][] Envelope = Array.ConvertAll(
        WebJson.Write(new ServerResponse<JsonListFullContent> { state = true, content = new() }).Split("[]"), Encoding.UTF8.GetBytes);

    /// <param name="rowAt">Creates the row for a server address.</param>
    public static byte[] Write(Func<string, JsonListFullRow> rowAt) => Encoding.UTF8.GetBytes(WebJson.Write(rowAt(BaseUrlToken)));

    public async Task ExecuteAsync(HttpContext context)
    {
        context.Response.ContentType = MediaTypeNames.Application.Json;
        context.Response.Headers.CacheControl = "no-store";
        byte[] here = Encoding.UTF8.GetBytes(context.RequestServices.GetRequiredService<ServerAddress>().For(context));

        // Compress the list if the client allows it: that saves three quarters of the bytes, on connections that may carry a battle as well.
        bool isPacked = context.Request.Headers.AcceptEncoding.ToString().Contains("gzip", StringComparison.OrdinalIgnoreCase);
        if (isPacked)
            context.Response.Headers.ContentEncoding = "gzip";
        PipeWriter to = isPacked ? PipeWriter.Create(new GZipStream(context.Response.Body, CompressionLevel.Fastest)) : context.Response.BodyWriter;
        to.Write(Envelope[0]);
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
            await to.FlushAsync(context.RequestAborted);
            waiting = 0;
        }

        to.Write("]"u8);
        to.Write(Envelope[1]);
        await to.FlushAsync(context.RequestAborted);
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

using System.Text;
using Microsoft.AspNetCore.WebUtilities;
using Microsoft.Net.Http.Headers;

namespace Vantrel.Server;

/// <summary>
/// Reads a form with files. ASP.NET would keep all of its texts and headers in memory, however long they are. Files go to the disk.
/// </summary>
internal static class MultipartForm
{
    /// <summary>Limit for all texts and headers together. The longest post takes half of it.</summary>
    private const int MaxTextBytes = 128 << 10;

    /// <summary>Limit for texts and files, each of which takes some memory. Forms need a dozen; players can add many files by accident.</summary>
    private const int MaxParts = 200;

    /// <summary>Files up to this length stay in memory.</summary>
    private const int MaxSmallFile = 16 << 10;

    /// <summary>
    /// Length of the buffer. <see cref="MultipartReader"/> limits headers and boundaries only within what it has buffered, so the buffer must be
    /// longer than <see cref="MultipartReader.DefaultHeadersLengthLimit"/>, and each read must fill it.
    /// </summary>
    private const int BufferLength = 32 << 10;

    private const int MaxBoundaryLength = 128;

    /// <param name="body">Must fill the buffer with each read, except for the last one.</param>
    /// <param name="response">Keeps the files until it is sent.</param>
    public static async Task<FormCollection> ReadAsync(Stream body, string boundary, HttpResponse response, CancellationToken token)
    {
        var texts = new KeyValueAccumulator();
        var files = new FormFileCollection();
        int left = MaxTextBytes, parts = 0;
        if (boundary.Length is 0 or > MaxBoundaryLength)
            throw new BadHttpRequestException("The form has no valid boundary.");

        try
        {
            var reader = new MultipartReader(boundary, body, BufferLength);
            while (await reader.ReadNextSectionAsync(token) is { } part)
            {
                left -= part.Headers!.Sum(static header => header.Key.Length + header.Value.Sum(static value => value!.Length));
                if (++parts > MaxParts || left < 0)
                    throw TooLong();
                if (part.GetContentDispositionHeader() is not { } kind)
                    throw new InvalidDataException("A part has no name.");
                if (kind.IsFileDisposition())
                {
                    var file = new FileMultipartSection(part, kind);
                    var content = new FileBufferingReadStream(part.Body, MaxSmallFile);
                    response.RegisterForDispose(content);
                    await content.CopyToAsync(Stream.Null, BufferLength, token);
                    files.Add(new FormFile(content, 0, content.Length, file.Name, file.FileName) { Headers = new HeaderDictionary(part.Headers) });
                }
                else if (kind.IsFormDisposition())
                {
                    byte[] value = await ReadTextAsync(part.Body, left, token);
                    left -= value.Length;
                    texts.Append(new FormMultipartSection(part, kind).Name, Encoding.UTF8.GetString(value));
                }
            }
        }
        catch (Exception e) when (e is InvalidDataException or NotSupportedException or IOException and not BadHttpRequestException)
        {
            // A NotSupportedException means that a name is written in UTF-7.
            throw new BadHttpRequestException("The form is damaged.", e);
        }

        return new FormCollection(texts.GetResults(), files);
    }

    private static async Task<byte[]> ReadTextAsync(Stream text, int max, CancellationToken token)
    {
        var read = new MemoryStream();
        byte[] buffer = new byte[4096];
        while (await text.ReadAsync(buffer, token) is > 0 and var count)
        {
            if (read.Length + count > max)
                throw TooLong();
            read.Write(buffer, 0, count);
        }

        return read.ToArray();
    }

    private static BadHttpRequestException TooLong() => new("The form is too long.", StatusCodes.Status413PayloadTooLarge);
}

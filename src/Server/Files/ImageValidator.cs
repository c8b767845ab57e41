using System.Buffers.Binary;
using StbImageSharp;

namespace Vantrel.Server;

/// <summary>Validates pictures. All methods throw <see cref="BadDataException"/> if they find a fault.</summary>
public static class ImageValidator
{
    public const int MaxPixels = 40_000_000;

    private const int MaxEdge = 8192;

    /// <summary>Maximum number of pixels for each byte of a JPEG. Even one in a single colour has only 250.</summary>
    private const long MaxPixelsPerByte = 1000;

    /// <summary>
    /// Maximum number of scans in a JPEG. Each scan covers the whole picture and costs time, but needs only a few bytes. Progressive JPEGs usually
    /// have ten.
    /// </summary>
    private const int MaxScans = 100;

    /// <summary>Whether decoding takes so much memory that only one such picture is decoded at a time.</summary>
    public static bool IsLarge(byte[] picture, string name) => CountPixels(picture, name) > 4_000_000;

    public static bool IsPng(ReadOnlySpan<byte> picture) => picture.StartsWith((ReadOnlySpan<byte>)[0x89, 0x50, 0x4E, 0x47]);

    /// <returns>The MIME type.</returns>
    public static string TypeOf(byte[] picture, string name)
    {
        ReadOnlySpan<byte> jpeg = [0xFF, 0xD8, 0xFF];
        return IsPng(picture) ? "image/png"
            : picture.AsSpan().StartsWith(jpeg) ? "image/jpeg"
            : throw new BadDataException($"'{name}' is not a PNG or JPEG picture");
    }

    /// <summary>Counts the pixels by the header alone, before the picture is decoded: a small file can claim any size.</summary>
    public static long CountPixels(byte[] picture, string name) => Read(name, () =>
    {
        string type = TypeOf(picture, name);
        if (ImageInfo.FromStream(new StrictEndStream(picture)) is not { } info)
            throw new BadDataException($"'{name}' is not a PNG or JPEG picture");
        long pixels = (long)info.Width * info.Height;
        if (info.Width is <= 0 or > MaxEdge || info.Height is <= 0 or > MaxEdge || pixels > MaxPixels)
            throw new BadDataException($"'{name}' is too large: {info.Width} x {info.Height} pixels");
        if (type == "image/jpeg" && pixels > picture.Length * MaxPixelsPerByte)
            throw new BadDataException($"'{name}' claims more pixels than it can hold");
        if (type == "image/jpeg" && CountScans(picture) > MaxScans)
            throw new BadDataException($"'{name}' has more than {MaxScans} scans");
        return pixels;
    });

    /// <summary>Decodes the picture, which can take hundreds of megabytes of memory, and a second.</summary>
    public static ImageResult Decode(byte[] picture, string name)
    {
        CountPixels(picture, name);
        if (!PngValidator.IsValid(picture))
            throw new BadDataException($"'{name}' is damaged, or unpacks to more than its pixels need");

        // The decoder frees its memory only if no exception passes through it, so a truncated JPEG gets an end marker.
        return Read(name, () => ImageResult.FromStream(new StrictEndStream([.. picture, 0xFF, 0xD9]), ColorComponents.RedGreenBlueAlpha));
    }

    private static int CountScans(ReadOnlySpan<byte> jpeg)
    {
        const byte start = 0xDA, end = 0xD9;
        int scans = 0;
        for (int at = 2; at <= jpeg.Length - 4;)
        {
            // Skip compressed data, in which each 0xFF is followed by a zero or a restart marker.
            byte kind = jpeg[at + 1];
            if (jpeg[at] != 0xFF || kind is 0 or 0xFF or (>= 0xD0 and <= 0xD7))
            {
                at++;
                continue;
            }

            if (kind == end)
                return scans;
            if (kind == start)
                scans++;
            at += 2 + BinaryPrimitives.ReadUInt16BigEndian(jpeg[(at + 2)..]);
        }

        return scans;
    }

    private static T Read<T>(string name, Func<T> read)
    {
        try
        {
            return read();
        }
        catch (Exception e) when (e is not (BadDataException or OutOfMemoryException))
        {
            throw new BadDataException($"'{name}' is damaged: {e.Message}", e);
        }
    }
}

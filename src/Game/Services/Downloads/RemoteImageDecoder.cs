namespace Vantrel.Core;

/// <summary>Decodes pictures from a server, scaled down to the size that the screen requested.</summary>
public static class RemoteImageDecoder
{
    public const int MinEdge = 32, MaxEdge = 1024, Max32BitEdge = 512;

    public const long MaxSourcePixels = WebPicture.MaxPixels;

    public static int ClampEdge(int edge) => Math.Clamp(edge, MinEdge, MemoryPressureManager.Is32Bit ? Max32BitEdge : MaxEdge);

    /// <summary>Decodes a PNG, JPEG or WebP file, on any thread. Null if it is no valid picture, or too large; the log has the reason.</summary>
    /// <param name="url">For the log, so without a query: that may hold a secret.</param>
    public static UiSprite? Decode(byte[] bytes, string url, int maxSize)
    {
        if (!IsPicture(bytes) || UiSprite.SizeOf(bytes) is not { } size)
        {
            GameLog.Error(LogModule.Network, $"[RemoteImage] unrecognised image header url={url}");
            return null;
        }

        if (size.X <= 0 || size.Y <= 0 || (long)size.X * size.Y > MaxSourcePixels || !PngValidator.IsValid(bytes))
        {
            GameLog.Error(LogModule.Network, $"[RemoteImage] refused {size.X}x{size.Y} url={url}");
            return null;
        }

        UiSprite? sprite = UiSprite.Decode(bytes, Fit(size, maxSize));
        if (sprite is null)
            GameLog.Error(LogModule.Network, $"[RemoteImage] image decode failed url={url}");
        return sprite;
    }

    /// <summary>Scales pictures down, never up.</summary>
    internal static Int2 Fit(Int2 size, int maxSize)
    {
        int longer = Math.Max(size.X, size.Y);
        if (longer <= maxSize)
            return size;

        float factor = (float)maxSize / longer;
        return new Int2(Math.Max(1, (int)MathF.Round(factor * size.X)), Math.Max(1, (int)MathF.Round(factor * size.Y)));
    }

    private static bool IsPicture(ReadOnlySpan<byte> file) =>
        file.StartsWith((ReadOnlySpan<byte>)[0x89, (byte)'P', (byte)'N', (byte)'G']) || file.StartsWith((ReadOnlySpan<byte>)[0xFF, 0xD8]) || IsWebP(file);

    private static bool IsWebP(ReadOnlySpan<byte> file) => file.Length >= 12 && file.StartsWith("RIFF"u8) && file[8..].StartsWith("WEBP"u8);
}

using SkiaSharp;

namespace Vantrel.Engine;

/// <summary>Pixels that came back from the graphics card, the bottom row first.</summary>
public sealed record PixelBlock(Int2 Size, PixelFormat Format, byte[] Pixels)
{
    private const int JpegQuality = 92;

    /// <summary>As a picture file without losses. Takes a while: call it in the background.</summary>
    public byte[] ToPng() => Encode(SKEncodedImageFormat.Png, 100);

    public byte[] ToJpeg() => Encode(SKEncodedImageFormat.Jpeg, JpegQuality);

    private byte[] Encode(SKEncodedImageFormat kind, int quality)
    {
        if (Format is not (PixelFormat.Rgba8 or PixelFormat.Rgba8Srgb))
            throw new InvalidOperationException($"Only pictures of 8 bits a channel become picture files, not {Format}.");

        // What a window shows is solid, whatever its alpha says.
        using var bitmap = new SKBitmap(new SKImageInfo(Size.X, Size.Y, SKColorType.Rgba8888, SKAlphaType.Opaque));
        Span<byte> fromTop = bitmap.GetPixelSpan();
        int rowBytes = Size.X * 4;
        for (int row = 0; row < Size.Y; row++)
            Pixels.AsSpan((Size.Y - 1 - row) * rowBytes, rowBytes).CopyTo(fromTop[(row * rowBytes)..]);

        using SKData data = bitmap.Encode(kind, quality);
        return data.ToArray();
    }
}

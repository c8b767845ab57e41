using SkiaSharp;

namespace Vantrel.Engine;

/// <summary>Pixels read back from the GPU, the bottom row first.</summary>
public sealed record PixelBlock(Int2 Size, PixelFormat Format, byte[] Pixels)
{
    private const int JpegQuality = 92;

    /// <summary>Encodes the colours without losses, and without alpha. Takes a while: call it in the background.</summary>
    public byte[] ToPng() => Encode(SKEncodedImageFormat.Png, 100, Size);

    public byte[] ToJpeg() => ToJpeg(JpegQuality, Size);

    /// <summary>Encodes the pixels as a JPEG of the given size.</summary>
    public byte[] ToJpeg(int quality, Int2 size) => Encode(SKEncodedImageFormat.Jpeg, quality, size);

    private byte[] Encode(SKEncodedImageFormat kind, int quality, Int2 size)
    {
        if (Format is not (PixelFormat.Rgba8 or PixelFormat.Rgba8Srgb))
            throw new InvalidOperationException($"Only pictures of 8 bits a channel become picture files, not {Format}.");

        // The picture is opaque, whatever its alpha says.
        using var bitmap = new SKBitmap(new SKImageInfo(Size.X, Size.Y, SKColorType.Rgba8888, SKAlphaType.Opaque));
        ImageFile.FlipRows(Pixels, bitmap.GetPixelSpan(), Size.X * 4);

        using SKBitmap? resized = size == Size ? null : bitmap.Resize(new SKSizeI(size.X, size.Y), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        using SKData data = (resized ?? bitmap).Encode(kind, quality);
        return data.ToArray();
    }
}

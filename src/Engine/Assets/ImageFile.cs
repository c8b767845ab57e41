using SkiaSharp;
using StbImageSharp;

namespace Vantrel.Engine;

/// <summary>
/// Reads PNG, JPEG and similar images, and writes PNG. They begin with the top row, textures with the bottom one, so the rows are reversed.
/// </summary>
public static class ImageFile
{
    private const int MaxSide = 16384;

    /// <summary>Limit on the pixels of an image: a small file can claim any number, and each takes eight bytes while it is read.</summary>
    private const long MaxPixels = 8192 * 8192;

    /// <param name="isColor">False for images that hold other data than colours: normals, masks.</param>
    public static Texture Read(byte[] file, bool isColor = true)
    {
        using SKCodec codec = Open(file);
        TextureInfo info = InfoOf(codec, isColor);
        if (!PngValidator.IsValid(file))
            throw new BadDataException("the picture is damaged, or unpacks to more than its pixels need");

        byte[] fromTop = new byte[info.BytesOf(0)], fromBottom = new byte[fromTop.Length];
        unsafe
        {
            fixed (byte* pixels = fromTop)
            {
                SKCodecResult result = codec.GetPixels(new SKImageInfo(info.Width, info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul), (IntPtr)pixels);
                if (result != SKCodecResult.Success)
                    throw new BadDataException($"the picture is damaged ({result})");
            }
        }

        FlipRows(fromTop, fromBottom, info.Width * 4);
        return new Texture(info, [fromBottom]) { FromBundle = true };
    }

    /// <summary>Reads a TGA file. Its header does not identify the format, so the caller goes by the name.</summary>
    public static Texture ReadTga(byte[] file)
    {
        // Strangers' skins may give any image this name. If the second byte rules out TGA, the other decoder reads it, except for PSD
        // files, which begin with an 8.
        if (file is [not (byte)'8', > 1, ..])
            return Read(file);

        ImageResult picture;
        try
        {
            // However well an image is compressed, a byte holds 64 pixels at most.
            if (ImageInfo.FromStream(new StrictEndStream(file)) is not { } size || !IsReadable(size.Width, size.Height) || size.Width * size.Height / 64 > file.Length)
                throw new BadDataException("it is no picture, or too large a one");

            // The decoder leaks its memory if an exception passes through it. At the end of a MemoryStream it reads zeros instead of
            // throwing.
            picture = ImageResult.FromStream(new MemoryStream(file), ColorComponents.RedGreenBlueAlpha);
        }
        catch (Exception e) when (e is InvalidOperationException or IOException or ArgumentException)
        {
            throw new BadDataException($"the picture is damaged ({e.Message})");
        }

        var info = new TextureInfo(picture.Width, picture.Height, PixelFormat.Rgba8Srgb) { Wrap = TextureWrap.Clamp };
        byte[] fromBottom = new byte[picture.Data.Length];
        FlipRows(picture.Data, fromBottom, picture.Width * 4);
        return new Texture(info, [fromBottom]) { FromBundle = true };
    }

    /// <summary>Reads the size and format that the texture will have, without decoding the image.</summary>
    public static TextureInfo ReadInfo(byte[] file, bool isColor = true)
    {
        using SKCodec codec = Open(file);
        return InfoOf(codec, isColor);
    }

    /// <summary>Encodes the texture as PNG. Null if it has no pixels in memory, or if its format is not RGBA with 8 bits a channel.</summary>
    public static byte[]? ToPng(Texture texture)
    {
        using SKImage? image = ToImage(texture);
        using SKData? png = image?.Encode(SKEncodedImageFormat.Png, 100);
        return png?.ToArray();
    }

    /// <summary>Converts the texture to an image. Null in the same cases as <see cref="ToPng"/>.</summary>
    internal static SKImage? ToImage(Texture texture)
    {
        if (texture.Levels.Length == 0 || texture.Info.Format is not (PixelFormat.Rgba8 or PixelFormat.Rgba8Srgb))
            return null;

        var info = new SKImageInfo(texture.Width, texture.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        byte[] fromTop = new byte[info.BytesSize];
        FlipRows(texture.Levels[0].AsSpan(0, fromTop.Length), fromTop, info.RowBytes);
        return SKImage.FromPixelCopy(info, fromTop);
    }

    /// <summary>Copies the rows of an image in reverse order.</summary>
    internal static void FlipRows(ReadOnlySpan<byte> rows, Span<byte> into, int rowBytes)
    {
        for (int at = 0; at < rows.Length; at += rowBytes)
            rows.Slice(at, rowBytes).CopyTo(into[(rows.Length - rowBytes - at)..]);
    }

    private static SKCodec Open(byte[] file)
    {
        using SKData data = UntrustedImage.Copy(file);
        return SKCodec.Create(data) ?? throw new BadDataException("it is no picture of a known kind");
    }

    private static TextureInfo InfoOf(SKCodec codec, bool isColor)
    {
        SKImageInfo info = codec.Info;
        return IsReadable(info.Width, info.Height)
            ? new TextureInfo(info.Width, info.Height, isColor ? PixelFormat.Rgba8Srgb : PixelFormat.Rgba8) { Wrap = TextureWrap.Clamp }
            : throw new BadDataException($"a picture of {info.Width} x {info.Height} is too large");
    }

    private static bool IsReadable(int width, int height) =>
        width is > 0 and <= MaxSide && height is > 0 and <= MaxSide && (long)width * height <= MaxPixels;
}

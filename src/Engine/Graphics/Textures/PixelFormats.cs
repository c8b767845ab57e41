namespace Vantrel.Engine;

/// <summary>Kinds and memory sizes of the pixel formats.</summary>
public static class PixelFormats
{
    public static bool IsDepth(this PixelFormat format) => format is PixelFormat.Depth24Stencil8 or PixelFormat.Depth32F;

    /// <summary>Compressed formats store blocks of 4 by 4 pixels.</summary>
    public static bool IsCompressed(this PixelFormat format) => format is >= PixelFormat.Bc1Srgb and <= PixelFormat.Bc7Srgb;

    public static int RowBytes(this PixelFormat format, int width) =>
        format.IsCompressed() ? (width + 3) / 4 * format.UnitBytes() : width * format.UnitBytes();

    /// <summary>Rows of pixels, or of blocks.</summary>
    public static int RowCount(this PixelFormat format, int height) => format.IsCompressed() ? (height + 3) / 4 : height;

    /// <summary>Bytes of one pixel, or of one block.</summary>
    public static int UnitBytes(this PixelFormat format) => format switch
    {
        PixelFormat.R8 => 1,
        PixelFormat.Rg8 or PixelFormat.R16F => 2,
        PixelFormat.Rgba8 or PixelFormat.Rgba8Srgb or PixelFormat.R32F or PixelFormat.Rg11B10F or PixelFormat.Rg16F => 4,
        PixelFormat.Depth24Stencil8 or PixelFormat.Depth32F => 4,
        PixelFormat.Rgba16F or PixelFormat.Rg32F or PixelFormat.Bc1Srgb or PixelFormat.Bc4 => 8,
        _ => 16
    };
}

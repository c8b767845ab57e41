namespace Vantrel.Engine;

public enum PixelFormat
{
    R8, Rg8, Rgba8, Rgba8Srgb,
    R16F, Rgba16F, R32F, Rgba32F, Rg11B10F,
    Bc1Srgb, Bc3Srgb, Bc4, Bc5, Bc6H, Bc7, Bc7Srgb,
    Depth24Stencil8, Depth32F,
    Rg16F, Rg32F
}

public enum TextureShape { Flat, Array, Cube, Volume }
public enum TextureFilter { Nearest, Linear, Mipmaps }
public enum TextureWrap { Repeat, Clamp, Mirror }

public readonly record struct TextureInfo(int Width, int Height, PixelFormat Format)
{
    public TextureShape Shape { get; init; }

    /// <summary>Slices of an array or volume; 1 for a flat texture, 6 for a cube.</summary>
    public int Layers { get; init; } = 1;
    public int MipCount { get; init; } = 1;
    public TextureFilter Filter { get; init; } = TextureFilter.Linear;
    public TextureWrap Wrap { get; init; } = TextureWrap.Repeat;

    /// <summary>Whether this is a shadow map: samplers return whether a position is lit, not its depth.</summary>
    public bool IsShadowMap { get; init; }

    /// <summary>Samples in each pixel for MSAA, for flat render targets. Shaders read the resolved pixels.</summary>
    public int Samples { get; init; } = 1;

    /// <summary>Size of a mip level; level 0 has the full size.</summary>
    public Int2 SizeOf(int level) => new(Math.Max(1, Width >> level), Math.Max(1, Height >> level));

    /// <summary>Bytes of a mip level, with all its slices.</summary>
    public int BytesOf(int level)
    {
        Int2 size = SizeOf(level);
        int slices = Shape == TextureShape.Volume ? Math.Max(1, Layers >> level) : Layers;
        return Format.RowBytes(size.X) * Format.RowCount(size.Y) * slices;
    }
}

/// <summary>
/// A texture for shaders. <see cref="Levels"/> holds its bytes, the largest level first, all slices of a level together, bottom row first.
/// The device may drop them once they are uploaded, unless <see cref="KeepsPixels"/>.
/// </summary>
public class Texture : EngineObject, IDisposable
{
    public Texture(in TextureInfo info, byte[][]? levels = null)
    {
        Info = info;
        Levels = levels ?? [];
    }

    public TextureInfo Info { get; private protected set; }
    public int Width => Info.Width;
    public int Height => Info.Height;
    public byte[][] Levels { get; internal set; }
    public bool KeepsPixels { get; init; }

    /// <summary>
    /// Whether the texture has no owner, like all textures from bundles. It may then be dropped without <see cref="Dispose"/>.
    /// </summary>
    public bool FromBundle { get; init; }

    /// <summary>The graphics device's data for this texture.</summary>
    internal TextureResource? DeviceData { get; set; }

    /// <summary>Frees the texture's GPU memory. Only for textures that your own code made.</summary>
    public virtual void Dispose()
    {
        DeviceData?.Dispose();
        DeviceData = null;
        IsGone = true;
    }
}

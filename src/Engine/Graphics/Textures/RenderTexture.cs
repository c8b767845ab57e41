namespace Vantrel.Engine;

/// <summary>
/// A texture that cameras and command lists draw into, with a depth buffer if they need one. Materials use it like any other texture.
/// Without a graphics device it still has its size.
/// </summary>
public sealed class RenderTexture : Texture
{
    public RenderTexture(int width, int height, PixelFormat format = PixelFormat.Rgba8, PixelFormat? depth = PixelFormat.Depth32F)
        : this(new TextureInfo(width, height, format) { Wrap = TextureWrap.Clamp }, depth)
    {
    }

    public RenderTexture(in TextureInfo info, PixelFormat? depth) : base(info)
    {
        DepthFormat = depth;
        if (depth is { } format)
            Depth = new Texture(new TextureInfo(Width, Height, format) { Filter = TextureFilter.Nearest, Wrap = TextureWrap.Clamp, Samples = Info.Samples }) { Name = Name };
    }

    public PixelFormat? DepthFormat { get; }

    /// <summary>The depth buffer. Shaders must not read it while this texture is being drawn into.</summary>
    public Texture? Depth { get; }

    public Int2 Size => new(Width, Height);

    public override void Dispose()
    {
        Depth?.Dispose();
        base.Dispose();
    }
}

namespace Vantrel.Engine;

/// <summary>Draws the sky around its object into a cube map when asked to, for <see cref="Atmosphere.Reflection"/>.</summary>
public sealed class ReflectionProbe : SceneComponent
{
    internal const int Faces = 6;

    private RenderPipeline? _pipeline;

    /// <summary>Pixels along the side of a face; a power of two. Applies to the next <see cref="Render"/>.</summary>
    [Stored] public int Resolution { get; set; } = 128;

    /// <summary>Whether light brighter than white is kept.</summary>
    [Stored] public bool Hdr { get; set; } = true;

    /// <summary>Whether one face is drawn each frame, instead of all at once.</summary>
    [Stored] public bool IsSpread { get; set; } = true;

    /// <summary>Cube map with blurred mip levels; null until it is complete for the first time.</summary>
    public Texture? Texture { get; private set; }

    public bool IsRendering => FacesLeft > 0;

    internal int FacesLeft { get; set; }

    /// <summary>The cube map that the faces are drawn into. It may be <see cref="Texture"/> itself.</summary>
    internal Texture? Draft { get; private set; }

    /// <summary>
    /// Starts to draw the cube map. This needs <see cref="RenderQuality.EnableReflectionProbes"/> and a camera that shows the sky.
    /// </summary>
    public void Render()
    {
        var info = new TextureInfo(Resolution, Resolution, Hdr ? PixelFormat.Rgba16F : PixelFormat.Rgba8)
        {
            Shape = TextureShape.Cube,
            Layers = Faces,
            MipCount = int.Log2(Resolution) + 1,
            Filter = TextureFilter.Mipmaps,
            Wrap = TextureWrap.Clamp
        };
        if (Draft?.Info != info)
        {
            if (Draft != Texture)
                Draft?.Dispose();
            Draft = new Texture(info) { Name = Name };
        }

        FacesLeft = Faces;
        if (_pipeline is { World.IsDrawn: false })
            Finish();
    }

    internal void Finish()
    {
        if (Texture != Draft)
            Texture?.Dispose();
        (Texture, FacesLeft) = (Draft, 0);
    }

    protected override void OnEnabled()
    {
        _pipeline = Object.Host.Service<RenderPipeline>();
        _pipeline.Probes.Add(this);
    }

    protected override void OnDisabled() => _pipeline?.Probes.Remove(this);

    protected override void OnRemoved()
    {
        Draft?.Dispose();
        Texture?.Dispose();
    }
}

namespace Vantrel.Engine;

/// <summary>What passes know of the camera that is being drawn. It holds until the camera is done.</summary>
public sealed class CameraContext
{
    // Smaller things are left out: about two pixels of a full screen.
    private const float SmallestHeight = 0.002f;

    internal ViewBlock Block;

    internal CameraContext(RenderPipeline pipeline) => Pipeline = pipeline;

    public RenderPipeline Pipeline { get; }
    public Camera Camera { get; private set; } = null!;
    public CameraView View { get; private set; }

    /// <summary>The picture in linear colours, with its depth buffer, until it is brought to the screen.</summary>
    public RenderTexture Color { get; private set; } = null!;

    /// <summary>The part of the camera's target that the picture fills, in pixels.</summary>
    public RectInt TargetArea { get; private set; }

    /// <summary>Everything that the camera sees.</summary>
    public DrawList Scene { get; } = new();

    /// <summary>For <see cref="CommandList.SetView"/>: the camera's own view.</summary>
    public BufferRange ViewBlock { get; private set; }

    /// <summary>Copies of the picture so far that something in it looks at.</summary>
    public PassInputs Needs { get; internal set; }

    internal PostSettings Post { get; set; }
    internal List<RenderTexture> Borrowed { get; } = [];

    /// <summary>A texture until this camera is done.</summary>
    public RenderTexture Borrow(in TextureInfo info, PixelFormat? depth = null)
    {
        RenderTexture texture = Pipeline.Device.Temporary.Take(info, depth);
        Borrowed.Add(texture);
        return texture;
    }

    /// <summary>Finds other things than the scene, as seen by this camera.</summary>
    public void Look(LayerMask layers, PassTag tag, DrawList list) =>
        Pipeline.World.Look(QueryFor(View, Camera, layers, tag, Pipeline.Quality), list);

    internal static ViewQuery QueryFor(in CameraView view, Camera camera, LayerMask layers, PassTag tag, RenderQuality quality) => new()
    {
        Matrix = view.Matrix,
        Position = view.Position,
        Layers = layers,
        Tag = tag,
        Eye = view.Position,
        Magnification = view.Magnification * quality.DetailBias,
        IsOrthographic = view.IsOrthographic,
        SmallestHeight = SmallestHeight,
        Far = camera.Far,
        LayerFars = camera.LayerFars
    };

    internal void Begin(Camera camera, RenderQuality quality)
    {
        Camera = camera;
        Int2 size = camera.PixelSize;
        Int2 whole = camera.Target?.Size ?? Pipeline.ScreenSize;
        TargetArea = new RectInt((int)(whole.X * camera.Viewport.X), (int)(whole.Y * camera.Viewport.Y), size.X, size.Y);

        float scale = Math.Clamp(quality.RenderScale, 0.25f, 2);
        View = camera.ViewFor(new Int2(Math.Max(1, (int)(size.X * scale)), Math.Max(1, (int)(size.Y * scale))));
        PixelFormat format = quality.Hdr || camera.IsTranslucent ? PixelFormat.Rgba16F : PixelFormat.Rg11B10F;

        // A picture that is made smaller afterwards gets smooth edges from that.
        int samples = scale >= 1.5f ? 1 : Math.Clamp(quality.EdgeSamples, 1, Pipeline.Device.Limits.Samples);
        Color = Borrow(new TextureInfo(View.Size.X, View.Size.Y, format) { Wrap = TextureWrap.Clamp, Samples = samples }, PixelFormat.Depth32F);
    }

    /// <summary>Puts the view's numbers, complete by now, where shaders find them.</summary>
    internal void SendBlock()
    {
        Pipeline.Device.Allocate<ViewBlock>(1, out BufferRange range)[0] = Block;
        ViewBlock = range;
    }

    internal void End()
    {
        foreach (RenderTexture texture in Borrowed)
            Pipeline.Device.Temporary.Return(texture);
        Borrowed.Clear();
    }
}

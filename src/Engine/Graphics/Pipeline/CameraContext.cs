namespace Vantrel.Engine;

/// <summary>State of the camera that is being drawn, for the passes. Valid until the camera is done.</summary>
public sealed class CameraContext
{
    // At normal quality, items below this fraction of the image's height are culled: about two pixels of a full screen.
    private const float MinScreenHeight = 0.002f;

    // A camera that moves further than this in one frame has cut to another place: its history is useless.
    private const float TeleportDistance = 100;

    private static readonly ShaderProperty Source = ShaderProperty.Id("_Source");

    internal ViewBlock Block;

    internal CameraContext(RenderPipeline pipeline) => Pipeline = pipeline;

    public RenderPipeline Pipeline { get; }
    public Camera Camera { get; private set; } = null!;
    public CameraView View { get; private set; }

    /// <summary>The view of the last frame; the current one without <see cref="HasHistory"/>.</summary>
    public CameraView PreviousView { get; private set; }

    /// <summary>Whether the camera drew the last frame too, and has not teleported since.</summary>
    public bool HasHistory { get; private set; }

    /// <summary>Number of the current frame.</summary>
    public int FrameNumber => Pipeline.World.FrameNumber;

    /// <summary>The frame in linear colours. It has a depth buffer until the first filter or upscaling.</summary>
    public RenderTexture Color { get; internal set; } = null!;

    /// <summary>The part of the camera's target that the frame fills, in pixels.</summary>
    public RectInt TargetArea { get; private set; }

    /// <summary>The visible items of the scene.</summary>
    public DrawList Scene { get; } = new();

    /// <summary>For <see cref="CommandList.SetView"/>: the camera's own view.</summary>
    public BufferRange ViewBlock { get; private set; }

    /// <summary>The camera's own view without the upscaler's jitter, for passes after the upscaler.</summary>
    public BufferRange UnjitteredViewBlock { get; private set; }

    /// <summary>Textures that must be made from the unfinished frame.</summary>
    public PassInputs Needs { get; internal set; }

    /// <summary>Subpixel offset of <see cref="View"/> for <see cref="Upscaler"/>, which is null if there is none.</summary>
    internal Vector2 Jitter { get; private set; }
    internal TemporalUpscaler? Upscaler { get; private set; }
    internal PostSettings Post { get; set; }
    internal List<RenderTexture> Borrowed { get; } = [];

    /// <summary>Rents a texture until this camera is done.</summary>
    public RenderTexture Borrow(in TextureInfo info, PixelFormat? depth = null)
    {
        RenderTexture texture = Pipeline.Device.Temporary.Rent(info, depth);
        Borrowed.Add(texture);
        return texture;
    }

    /// <summary>
    /// Runs a pass of a material over the frame, which the shader reads as "_Source". The result becomes <see cref="Color"/>. It has no
    /// depth buffer, so this is for passes from <see cref="PassOrder.BeforePost"/> on.
    /// </summary>
    /// <param name="size">Size of the result; null keeps that of the frame.</param>
    public void Filter(CommandList commands, Material material, int pass = 0, Int2? size = null)
    {
        Int2 pixels = size ?? Color.Size;
        RenderTexture result = Borrow(Color.Info with { Width = pixels.X, Height = pixels.Y, Samples = 1 });
        commands.SetTexture(Source, Color);
        commands.SetTarget(result);
        commands.SetView(ViewBlock);
        commands.DrawFullscreen(material, pass);
        Color = result;
    }

    /// <summary>Fills a list with what this camera's view shows of some layers, for features that draw more than the scene.</summary>
    public void Cull(LayerMask layers, PassTag tag, DrawList list) =>
        Pipeline.World.Cull(QueryFor(View, Camera, layers, tag, Pipeline.Quality), list);

    internal static CullQuery QueryFor(in CameraView view, Camera camera, LayerMask layers, PassTag tag, RenderQuality quality) => new()
    {
        Matrix = view.Matrix,
        Position = view.Position,
        Layers = layers,
        Tag = tag,
        Eye = view.Position,
        Magnification = view.Magnification * quality.LodBias,
        IsOrthographic = view.IsOrthographic,
        MinScreenHeight = MinScreenHeight,
        Far = camera.Far,
        LayerFars = camera.LayerFars
    };

    internal void Begin(Camera camera, RenderQuality quality)
    {
        Camera = camera;
        Int2 size = camera.PixelSize;
        Int2 whole = camera.Target?.Size ?? Pipeline.ScreenSize;
        TargetArea = new RectInt((int)(whole.X * camera.Viewport.X), (int)(whole.Y * camera.Viewport.Y), size.X, size.Y);

        Upscaler = Pipeline.Find<TemporalUpscalingFeature>() is { Active: true, IsBroken: false } ? camera.Upscaler : null;
        float scale = Math.Clamp(Upscaler?.Scale ?? quality.RenderScale, 0.25f, 2);
        View = camera.ViewFor(new Int2(Math.Max(1, (int)(size.X * scale)), Math.Max(1, (int)(size.Y * scale))));
        HasHistory = camera.Last.Frame == FrameNumber - 1 && Vector3.Distance(camera.Last.View.Position, View.Position) < TeleportDistance;
        PreviousView = HasHistory ? camera.Last.View : View;
        camera.Last = (View, FrameNumber);
        Jitter = Upscaler?.JitterAt(FrameNumber) ?? Vector2.Zero;
        if (Upscaler is not null)
            View = View.Shifted(Jitter);

        PixelFormat format = quality.Hdr || camera.IsTranslucent ? PixelFormat.Rgba16F : PixelFormat.Rg11B10F;

        // No MSAA with strong supersampling or the temporal upscaler: these smooth the edges already.
        int samples = scale >= 1.5f || Upscaler is not null ? 1 : Math.Clamp(quality.MsaaSamples, 1, Pipeline.Device.Limits.Samples);
        Color = Borrow(new TextureInfo(View.Size.X, View.Size.Y, format) { Wrap = TextureWrap.Clamp, Samples = samples }, PixelFormat.Depth32F);
    }

    /// <summary>Uploads the view's uniform block, which is complete by now.</summary>
    internal void SendBlock()
    {
        Pipeline.Device.Allocate<ViewBlock>(1, out BufferRange range)[0] = Block;
        ViewBlock = range;
        if (Upscaler is not null)
            Pipeline.Device.Allocate<ViewBlock>(1, out range)[0] = Block with { Matrix = Camera.Last.View.Matrix, Inverse = Camera.Last.View.Inverse };
        UnjitteredViewBlock = range;
    }

    internal void End()
    {
        foreach (RenderTexture texture in Borrowed)
            Pipeline.Device.Temporary.Return(texture);
        Borrowed.Clear();
    }
}

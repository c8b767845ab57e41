using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>
/// Makes the picture of each frame: takes over what moved, lets every camera draw, lays the interface over it and shows it.
/// The launcher adds it with a device; whoever has none gets one that draws nothing, and the same scene runs on.
/// </summary>
public sealed class RenderPipeline : SceneService
{
    /// <summary>Smaller things are left out: about two pixels of a full screen.</summary>
    internal const float SmallestHeight = 0.002f;

    private static readonly Comparison<Camera> ByTurn = static (a, b) =>
        (a.Target is null) != (b.Target is null) ? (a.Target is null ? 1 : -1)
        : a.Order != b.Order ? a.Order.CompareTo(b.Order) : a.Id.CompareTo(b.Id);

    private readonly IInterfaceLayer? _interface;
    private readonly CommandList _commands = new();
    private readonly PassQueue _queue = new();
    private readonly CameraContext _context;
    private readonly SceneLighting _lighting;
    private readonly List<Camera> _turns = [];
    private readonly List<RenderPass> _stages = [];
    private readonly ShadowPass? _shadows;
    private IDisplay? _display;

    public RenderPipeline() : this(new NullDevice()) { }

    /// <param name="device">Stays with its owner, who disposes of it after the scene.</param>
    /// <param name="interfaceLayer">What lies over the picture, if anything.</param>
    public RenderPipeline(GraphicsDevice device, IInterfaceLayer? interfaceLayer = null)
    {
        Device = device;
        _interface = interfaceLayer;
        World = new RenderWorld(device);
        _context = new CameraContext(this);
        _lighting = new SceneLighting(this);
        if (IsDrawn)
        {
            _shadows = new ShadowPass(_lighting);
            _stages.AddRange([_shadows, new OpaquePass(), new SkyPass(_lighting), new TransparentPass(), new FinalPass()]);
        }
    }

    /// <summary>After everything that moves things.</summary>
    public override int Order => 1000;
    public GraphicsDevice Device { get; }
    public RenderWorld World { get; }

    /// <summary>May change at any time; the next picture follows.</summary>
    public RenderQuality Quality { get; set; } = new();

    /// <summary>Size of the window's picture in pixels.</summary>
    public Int2 ScreenSize => Display.PixelSize;

    internal List<Camera> Cameras { get; } = [];
    internal List<Light> Lights { get; } = [];
    internal List<Atmosphere> Atmospheres { get; } = [];

    private bool IsDrawn => Device.Api != GraphicsApi.None;
    private IDisplay Display => _display ??= Host.Service<DisplayService>().Display;

    public override void Dispose() => _shadows?.Dispose();

    protected internal override void OnPicture()
    {
        _turns.Clear();
        _turns.AddRange(Cameras);
        _turns.Sort(ByTurn);
        if (IsDrawn)
            DrawFrame();
        else
            _turns.ForEach(Camera.RaiseDrawn);
    }

    private void DrawFrame()
    {
        Device.WindowSize = ScreenSize;
        Device.BeginFrame(Host.IsStepped);
        try
        {
            World.Gather(LayersOf(_turns));
            _lighting.Gather();
            foreach (Camera camera in _turns)
            {
                Draw(camera);
                Camera.RaiseDrawn(camera);
            }

            if (_interface is not null)
                Device.DrawInterface(_interface.FinishPicture());
            Display.Present();
        }
        finally
        {
            Device.EndFrame();
        }
    }

    private static LayerMask LayersOf(List<Camera> cameras)
    {
        LayerMask layers = LayerMask.None;
        foreach (Camera camera in cameras)
        {
            layers |= camera.CullingMask;
            foreach (Camera overlay in camera.Overlays)
                layers |= overlay.CullingMask;
        }

        return layers;
    }

    private void Draw(Camera camera)
    {
        CameraView view = camera.View;
        RenderTexture color = Device.Temporary.Take(new TextureInfo(view.Size.X, view.Size.Y, PixelFormat.Rgba16F) { Wrap = TextureWrap.Clamp }, PixelFormat.Depth32F);
        _context.Begin(camera, view, color);
        FillBlock(view);
        _shadows!.Prepare(_context, Quality);
        _context.SendBlock();
        World.Look(_context.QueryFor(camera.CullingMask, PassTag.Forward), _context.Scene);

        _queue.Clear();
        foreach (RenderPass stage in _stages)
            _queue.Add(stage);

        _commands.Clear();
        foreach (RenderPass pass in _queue.Passes)
        {
            _commands.Open(pass.Name);
            pass.Record(_commands, _context);
            _commands.Close();
        }

        Device.Submit(_commands);
        Device.Temporary.Return(color);
    }

    private void FillBlock(in CameraView view)
    {
        ref ViewBlock block = ref _context.Block;
        block.Matrix = view.Matrix;
        block.Inverse = view.Inverse;
        block.Position = new Vector4(view.Position, 0);
        block.Forward = new Vector4(view.Forward, view.IsOrthographic ? 1 : 0);
        block.Screen = new Vector4(view.Size.X, view.Size.Y, 1f / view.Size.X, 1f / view.Size.Y);
        block.Clock = new Vector4((float)Host.Now, (float)Host.RealNow, (float)Host.Delta, _context.Camera.Near);
        _lighting.Fill(ref block, view);
    }
}

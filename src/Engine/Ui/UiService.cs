using Vantrel.Engine.Gl;

namespace Vantrel.Engine;

/// <summary>
/// Gives a scene its interface, on the scene's display. It is created at the first access;
/// <see cref="UiToolkit.Start"/> must have been called before.
/// </summary>
public sealed class UiService : SceneService, IUiOverlay
{
    private IDisplay _display = null!;
    private InputDevices _devices = null!;
    private IUiSurface _surface = null!;
    private UiGlUpload? _upload;
    private UiRenderThread? _painter;
    private bool _wasMouseCaught;

    /// <summary>
    /// Runs after the input devices, and before the game's actions, which get the input that the screens leave. Also runs before the renderer.
    /// </summary>
    public override int Order => -950;

    public UiHost Ui { get; private set; } = null!;

    /// <summary>
    /// Whether the interface is painted without OpenGL. Null chooses that only if OpenGL runs in software, where it is faster.
    /// </summary>
    public bool? PaintsInMemory { get; init; }

    public void BeginPicture()
    {
        if (_painter is null or { IsPainting: true })
            return;

        ((TextureSurface)_surface).PublishTextures();
        _painter.Begin();
    }

    public UiFrame FinishPicture()
    {
        // If no camera draws into the window, nothing has called BeginPicture yet.
        BeginPicture();
        _painter?.Finish();
        return _surface switch
        {
            TextureSurface surface => new UiFrame(surface.TakePicture(), IsTopRowFirst: false),
            MemorySurface surface => new UiFrame(_upload!.Update(surface), IsTopRowFirst: true),
            _ => default
        };
    }

    public override void Dispose()
    {
        _painter?.Dispose();
        _painter = null;
        Ui.Dispose();
        _upload?.Dispose();
    }

    protected internal override void OnStart()
    {
        _display = Host.Service<DisplayService>().Display;
        _devices = Host.Service<InputDevices>();
        if (_display.Gl is not { } gl)
        {
            _surface = new NullSurface();
            Ui = new UiHost(_display, _surface);
        }
        else if (PaintsInMemory ?? IsSoftware(gl.Renderer))
        {
            _surface = new MemorySurface();
            _upload = new UiGlUpload(gl);
            Ui = new UiHost(_display, _surface);
        }
        else
        {
            var context = new UiGlContext(gl);
            _surface = new TextureSurface(gl, context);
            Ui = new UiHost(_display, _surface, context);
            _painter = new UiRenderThread(Ui, gl.ReleaseUiContext);
        }
    }

    protected internal override void OnEvents()
    {
        // If the last frame failed half-way, the render thread may still be painting, and elements must not change meanwhile.
        _painter?.Finish();
        Ui.Input.StartFrame(Host.RealDelta);

        // While the game has locked the mouse, the screens have no pointer.
        bool isMouseCaught = _display.Cursor == CursorMode.Locked;
        if (isMouseCaught && !_wasMouseCaught)
            Ui.Input.LeavePointer();
        _wasMouseCaught = isMouseCaught;

        ReadOnlySpan<InputEvent> events = _devices.Events;
        for (int i = 0; i < events.Length; i++)
        {
            bool isPointing = events[i].Kind is InputEventKind.MouseMove or InputEventKind.MouseDown or InputEventKind.MouseWheel;
            if (!_devices.IsClaimed(i) && !(isPointing && isMouseCaught) && Ui.Input.TryHandle(events[i]))
                _devices.MarkHandled(i);
        }
    }

    protected internal override void OnRender()
    {
        Ui.Clock.Advance(Host.RealDelta);
        Ui.Update();
        if (_painter is null && Host.IsFrameRendered)
            Ui.Paint();
    }

    private static bool IsSoftware(string renderer) =>
        renderer.Contains("llvmpipe", StringComparison.OrdinalIgnoreCase)
        || renderer.Contains("softpipe", StringComparison.OrdinalIgnoreCase)
        || renderer.Contains("Basic Render", StringComparison.OrdinalIgnoreCase);
}

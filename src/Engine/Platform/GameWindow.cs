using System.Diagnostics;
using Vantrel.Engine.Gl;

namespace Vantrel.Engine;

/// <summary>
/// A window with a scene: creates display, graphics device, interface and scene host, and disposes of them in the right order.
/// <see cref="UiToolkit.Start"/> must have been called.
/// </summary>
public sealed class GameWindow : IDisposable
{
    private readonly GlDevice _device;
    private volatile bool _isClosing;

    public GameWindow(DisplayOptions options)
    {
        Display = SdlDisplay.Open(options);
        Display.CloseRequested += Close;
        _device = new GlDevice(Display.Gl!.FindFunction, options.DebugGraphics, Path.Combine(GamePaths.User, "shaders"));
        Host = new SceneHost(new WallClock());
        Host.AddService(new DisplayService(Display));
        Host.AddService(new RenderPipeline(_device, Host.Service<UiService>()));
    }

    public IDisplay Display { get; }
    public SceneHost Host { get; }
    public bool IsClosing => _isClosing;

    /// <summary>Ends <see cref="Run"/> after the current frame. Can be called on any thread.</summary>
    public void Close() => _isClosing = true;

    /// <summary>Runs frames until the window is closed.</summary>
    public void Run()
    {
        long last = Stopwatch.GetTimestamp();
        while (!_isClosing)
        {
            long now = Stopwatch.GetTimestamp();
            Host.StepFrame((float)Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            last = now;
        }
    }

    public void Dispose()
    {
        Host.Dispose();
        _device.Dispose();
        Display.Dispose();
    }
}

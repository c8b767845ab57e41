using Avalonia.OpenGL;
using Avalonia.Platform;
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>The interface toolkit's view of the painter's OpenGL context, the second one of the window.</summary>
public sealed class UiGlContext : IPlatformGraphics, IGlContext
{
    private readonly IDisplayGl _display;
    private readonly GL _gl;
    private readonly Turn _turn;
    private nint _painted;

    public UiGlContext(IDisplayGl display)
    {
        _display = display;
        _gl = DriverFaults.Avoid(display.FindFunction);
        _turn = new Turn(this);
        using (EnsureCurrent())
            GlInterface = new GlInterface(Version, display.FindFunction);
    }

    public GlVersion Version { get; } = new(GlProfileType.OpenGL, 4, 5);
    public GlInterface GlInterface { get; }
    public int SampleCount => 0;
    public int StencilSize => 8;
    public bool IsLost => false;
    public bool CanCreateSharedContext => false;
    public bool UsesSharedContext => true;

    public IDisposable MakeCurrent()
    {
        _display.EnterPainter();
        return _turn;
    }

    /// <summary>
    /// Whatever the game draws from now on waits for what has been painted: on the card, so that no thread has to. Called with the
    /// game's context, while the painter rests.
    /// </summary>
    public void AwaitPainted()
    {
        if (_painted != 0)
            _gl.WaitSync(_painted, SyncBehaviorFlags.None, ulong.MaxValue);
    }

    public IDisposable EnsureCurrent() => MakeCurrent();
    public IPlatformGraphicsContext CreateContext() => this;
    public IPlatformGraphicsContext GetSharedContext() => this;
    public bool IsSharedWith(IGlContext context) => context == this;
    public IGlContext? CreateSharedContext(IEnumerable<GlVersion>? preferredVersions = null) => null;
    public object? TryGetFeature(Type featureType) => null;
    public void Dispose() { }

    /// <summary>Ends the painter's turn. Turns nest, so that one object serves all of them.</summary>
    private sealed class Turn(UiGlContext context) : IDisposable
    {
        public void Dispose()
        {
            context._gl.DeleteSync(context._painted);
            context._painted = context._gl.FenceSync(SyncCondition.SyncGpuCommandsComplete, SyncBehaviorFlags.None);
            context._gl.Flush();
            context._display.LeavePainter();
        }
    }
}

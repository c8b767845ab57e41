using Avalonia.OpenGL;
using Avalonia.Platform;

namespace Vantrel.Engine.Gl;

/// <summary>The interface toolkit's view of the painter's OpenGL context, the second one of the window.</summary>
public sealed class UiGlContext : IPlatformGraphics, IGlContext
{
    private readonly IDisplayGl _gl;
    private readonly Turn _turn;

    public UiGlContext(IDisplayGl gl)
    {
        _gl = gl;
        _turn = new Turn(gl);
        using (EnsureCurrent())
            GlInterface = new GlInterface(Version, gl.FindFunction);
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
        _gl.MakeUiContextCurrent();
        return _turn;
    }

    public IDisposable EnsureCurrent() => MakeCurrent();
    public IPlatformGraphicsContext CreateContext() => this;
    public IPlatformGraphicsContext GetSharedContext() => this;
    public bool IsSharedWith(IGlContext context) => context == this;
    public IGlContext? CreateSharedContext(IEnumerable<GlVersion>? preferredVersions = null) => null;
    public object? TryGetFeature(Type featureType) => null;
    public void Dispose() { }

    /// <summary>Ends the painter's turn. Turns nest, so that one object serves all of them.</summary>
    private sealed class Turn(IDisplayGl gl) : IDisposable
    {
        public void Dispose() => gl.RestoreContext();
    }
}

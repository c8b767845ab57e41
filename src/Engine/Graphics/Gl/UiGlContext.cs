using Avalonia.OpenGL;
using Avalonia.Platform;

namespace Vantrel.Engine.Gl;

/// <summary>
/// The OpenGL context of the interface, as its toolkit sees it. It is a second context, which shares textures with the game's.
/// </summary>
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

    /// <summary>Disposing of it ends one use of the context. It has no state, so that one object serves nested calls.</summary>
    private sealed class Turn(IDisplayGl gl) : IDisposable
    {
        public void Dispose() => gl.RestoreContext();
    }
}

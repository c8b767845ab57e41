using Avalonia;
using Avalonia.OpenGL;
using Avalonia.OpenGL.Surfaces;
using Avalonia.Platform;
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>Renders the interface into a texture that the game's own context can read.</summary>
public sealed unsafe class TextureSurface(IDisplayGl display, UiGlContext context) : IUiSurface, IGlPlatformSurface, IGlPlatformSurfaceRenderTarget
{
    private readonly GL _gl = DriverFaults.Avoid(display.FindFunction);
    private uint _framebuffer;
    private uint _stencil;
    private PixelSize _made;

    // Fences. A GPU may run its contexts in any order, so each context waits for the other: on the GPU, without blocking a thread.
    private nint _published;
    private nint _painted;

    public PixelSize Size { get; set; }

    /// <summary>
    /// OpenGL's number of the texture; 0 until the first frame is painted. The texture's first row is the bottom of the window.
    /// </summary>
    public uint Texture { get; private set; }

    public IGlPlatformSurfaceRenderTarget CreateGlRenderTarget(IGlContext glContext) => this;

    public IGlPlatformSurfaceRenderingSession BeginDraw(IRenderTarget.RenderTargetSceneInfo sceneInfo)
    {
        IDisposable turn = context.MakeCurrent();
        Await(_published);
        if (_made != Size)
            Make();

        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, _framebuffer);
        return new Session(this, context, _made, sceneInfo.Scaling, turn);
    }

    /// <summary>
    /// Sets a fence behind the game's commands so far, for the interface's context to wait for. Otherwise the interface would show
    /// half-drawn textures, and overwrite its last frame before the window shows that. Called with the game's context, while the interface
    /// is not being painted.
    /// </summary>
    public void PublishTextures() => InsertFence(ref _published);

    /// <summary>
    /// Returns the texture, for the game to draw at once. Like <see cref="PublishTextures"/>, called with the game's context, while the
    /// interface is not being painted.
    /// </summary>
    public uint TakePicture()
    {
        Await(_painted);
        return Texture;
    }

    public void Dispose()
    {
        using IDisposable turn = context.MakeCurrent();
        _gl.DeleteSync(_published);
        _gl.DeleteSync(_painted);
        _published = _painted = 0;
        Delete();
    }

    private void InsertFence(ref nint fence)
    {
        _gl.DeleteSync(fence);
        fence = _gl.FenceSync(SyncCondition.SyncGpuCommandsComplete, SyncBehaviorFlags.None);
        _gl.Flush();
    }

    private void Await(nint fence)
    {
        if (fence != 0)
            _gl.WaitSync(fence, SyncBehaviorFlags.None, ulong.MaxValue);
    }

    private void Make()
    {
        Delete();
        _made = Size;
        var (width, height) = ((uint)Size.Width, (uint)Size.Height);

        // Framebuffers are not shared between contexts: this one must be made here, while the interface's context is current.
        _framebuffer = _gl.GenFramebuffer();
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, _framebuffer);
        _stencil = _gl.GenRenderbuffer();
        _gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, _stencil);
        _gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, InternalFormat.Depth24Stencil8, width, height);
        Texture = _gl.GenTexture();
        GlState.BindForUpdate(_gl, TextureTarget.Texture2D, Texture);
        _gl.TexStorage2D(TextureTarget.Texture2D, 1, SizedInternalFormat.Rgba8, width, height);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)GLEnum.Nearest);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)GLEnum.Nearest);
        _gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, Texture, 0);
        _gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthStencilAttachment, RenderbufferTarget.Renderbuffer, _stencil);
    }

    private void Delete()
    {
        if (_framebuffer == 0)
            return;

        _gl.DeleteFramebuffer(_framebuffer);
        _gl.DeleteRenderbuffer(_stencil);
        _gl.DeleteTexture(Texture);
        _framebuffer = _stencil = Texture = 0;
        _made = default;
    }

    private sealed record Session(TextureSurface Surface, IGlContext Context, PixelSize Size, double Scaling, IDisposable Turn) : IGlPlatformSurfaceRenderingSession
    {
        public bool IsYFlipped => false;

        public void Dispose()
        {
            Surface.InsertFence(ref Surface._painted);
            Turn.Dispose();
        }
    }
}

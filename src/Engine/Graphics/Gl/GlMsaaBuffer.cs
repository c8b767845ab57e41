using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>Multisampled renderbuffer behind a texture. The device resolves it when the texture itself is needed, so that no pass has to.</summary>
internal sealed class GlMsaaBuffer
{
    private readonly GL _gl;
    private readonly GlState _state;
    private readonly TextureInfo _info;
    private readonly uint _frame;

    public GlMsaaBuffer(GL gl, GlState state, in TextureInfo info)
    {
        (_gl, _state, _info) = (gl, state, info);
        Number = gl.GenRenderbuffer();
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, Number);
        gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, (uint)info.Samples,
            (InternalFormat)GlFormats.Of(info.Format).Storage, (uint)info.Width, (uint)info.Height);
        _frame = state.CreateFramebuffer();
        Attach();
        state.RestoreFramebuffer();
    }

    public uint Number { get; }

    /// <summary>Whether the buffer may hold a newer image than its texture.</summary>
    public bool NeedsResolve { get; set; }

    /// <summary>Attaches the buffer to the framebuffer that is bound.</summary>
    public void Attach() =>
        _gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, GlFormats.AttachmentOf(_info.Format), RenderbufferTarget.Renderbuffer, Number);

    /// <summary>Resolves the samples into a texture.</summary>
    /// <param name="frame">Framebuffer that draws into the texture.</param>
    public void Resolve(uint frame)
    {
        ClearBufferMask what = _info.Format.IsDepth() ? ClearBufferMask.DepthBufferBit : ClearBufferMask.ColorBufferBit;
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, _frame);
        _gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, frame);
        _gl.BlitFramebuffer(0, 0, _info.Width, _info.Height, 0, 0, _info.Width, _info.Height, what, BlitFramebufferFilter.Nearest);
        _state.RestoreFramebuffer();
    }

    public void Free()
    {
        _gl.DeleteFramebuffer(_frame);
        _gl.DeleteRenderbuffer(Number);
    }
}

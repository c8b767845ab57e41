using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>
/// What is drawn into in the place of a texture with several samples in each pixel. The texture gets their mean as soon as
/// somebody reads it, so that no pass has to know of them.
/// </summary>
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
        gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, (uint)info.Samples, (InternalFormat)GlFormats.Of(info.Format).Storage, (uint)info.Width, (uint)info.Height);
        _frame = state.CreateFramebuffer();
        Attach();
        state.RestoreFramebuffer();
    }

    public uint Number { get; }

    /// <summary>They have been drawn into since the texture last got their mean.</summary>
    public bool NeedsResolve { get; set; }

    /// <summary>Makes them a part of the frame buffer that is bound.</summary>
    public void Attach() =>
        _gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, GlFormats.AttachmentOf(_info.Format), RenderbufferTarget.Renderbuffer, Number);

    /// <summary>Writes their mean.</summary>
    /// <param name="frame">Draws into the texture that gets it.</param>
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

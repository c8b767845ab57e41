using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>
/// What is drawn into in the place of a texture with several samples in each pixel. The texture gets their mean as soon as
/// somebody reads it, so that no pass has to know of them.
/// </summary>
internal sealed class GlSamples
{
    private readonly GL _gl;
    private readonly TextureInfo _info;
    private readonly uint _frame;

    public GlSamples(GL gl, in TextureInfo info)
    {
        (_gl, _info) = (gl, info);
        Number = gl.CreateRenderbuffer();
        gl.NamedRenderbufferStorageMultisample(Number, (uint)info.Samples, (GLEnum)GlFormats.Of(info.Format).Storage, (uint)info.Width, (uint)info.Height);
        _frame = gl.CreateFramebuffer();
        AttachTo(_frame);
    }

    public uint Number { get; }

    /// <summary>They have been drawn into since the texture last got their mean.</summary>
    public bool AreNewer { get; set; }

    public void AttachTo(uint frame) => _gl.NamedFramebufferRenderbuffer(frame, GlFormats.PlaceOf(_info.Format), RenderbufferTarget.Renderbuffer, Number);

    /// <param name="frame">Draws into the texture itself.</param>
    public void Resolve(uint frame)
    {
        ClearBufferMask what = _info.Format.IsDepth() ? ClearBufferMask.DepthBufferBit : ClearBufferMask.ColorBufferBit;
        _gl.BlitNamedFramebuffer(_frame, frame, 0, 0, _info.Width, _info.Height, 0, 0, _info.Width, _info.Height, what, BlitFramebufferFilter.Nearest);
        AreNewer = false;
    }

    public void Free()
    {
        _gl.DeleteFramebuffer(_frame);
        _gl.DeleteRenderbuffer(Number);
    }
}

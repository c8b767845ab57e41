using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>Caches OpenGL's state, so that fewer calls reach the driver.</summary>
internal sealed class GlState(GL gl)
{
    // A texture unit behind those that programs read from, for creating and uploading textures.
    private const int WorkUnit = 31;

    private readonly uint[] _textures = new uint[WorkUnit];
    private uint _frame;
    private DrawState? _state;
    private GlProgram? _program;

    public void ForgetTextures() => Array.Clear(_textures);

    public void Use(GlProgram program)
    {
        // Even the same program may need new global values.
        program.Use(isCurrent: program == _program);
        _program = program;
    }

    public void Use(int unit, TextureTarget kind, uint texture)
    {
        if (_textures[unit] == texture)
            return;

        _textures[unit] = texture;
        Bind(gl, unit, kind, texture);
    }

    /// <summary>
    /// Binds a texture of another owner. It is not cached: the owner may delete it without notice, and its number may soon belong to another
    /// texture.
    /// </summary>
    public void UseForeign(int unit, TextureTarget kind, uint texture)
    {
        _textures[unit] = 0;
        Bind(gl, unit, kind, texture);
    }

    /// <summary>Binds a texture to change it, not to draw with it.</summary>
    public static void BindForUpdate(GL gl, TextureTarget kind, uint texture) => Bind(gl, WorkUnit, kind, texture);

    /// <summary>Binds the framebuffer for the following draw calls.</summary>
    public void SetFramebuffer(uint frame)
    {
        _frame = frame;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, frame);
    }

    /// <summary>Creates a framebuffer, which is bound until <see cref="RestoreFramebuffer"/>.</summary>
    public uint CreateFramebuffer()
    {
        uint frame = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, frame);
        return frame;
    }

    /// <summary>Binds the framebuffer of the draw calls again, after others were bound.</summary>
    public void RestoreFramebuffer() => gl.BindFramebuffer(FramebufferTarget.Framebuffer, _frame);

    public void Delete(uint frame)
    {
        if (frame == _frame)
            _frame = 0;
        gl.DeleteFramebuffer(frame);
    }

    public void Use(in DrawState state)
    {
        if (_state == state)
            return;

        Set(EnableCap.CullFace, state.Cull != CullMode.None);
        if (state.Cull != CullMode.None)
            gl.CullFace(state.Cull == CullMode.Front ? TriangleFace.Front : TriangleFace.Back);
        gl.FrontFace(state.IsMirrored ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);

        // Without the depth test OpenGL does not write depth either.
        Set(EnableCap.DepthTest, state.Test != DepthTest.Off || state.WritesDepth);
        gl.DepthFunc(Reversed(state.Test));
        gl.DepthMask(state.WritesDepth);

        Set(EnableCap.SampleAlphaToCoverage, state.AlphaToCoverage);
        Set(EnableCap.SampleAlphaToOne, state.AlphaToCoverage);
        Set(EnableCap.Blend, state.Blends);
        if (state.Blends)
            gl.BlendFuncSeparate(FactorOf(state.Source), FactorOf(state.Target), BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        gl.ColorMask((state.ColorMask & 1) != 0, (state.ColorMask & 2) != 0, (state.ColorMask & 4) != 0, (state.ColorMask & 8) != 0);
        _state = state;
    }

    /// <summary>Opens the colour and depth masks, since clearing obeys them.</summary>
    public void OpenMasks() => Use(DrawState.Opaque);

    private static void Bind(GL gl, int unit, TextureTarget kind, uint texture)
    {
        gl.ActiveTexture(TextureUnit.Texture0 + unit);
        gl.BindTexture(kind, texture);
    }

    private void Set(EnableCap what, bool on)
    {
        if (on)
            gl.Enable(what);
        else
            gl.Disable(what);
    }

    /// <summary>Reversed Z: materials compare distances, and nearer pixels have greater depth.</summary>
    private static DepthFunction Reversed(DepthTest test) => test switch
    {
        DepthTest.Never => DepthFunction.Never,
        DepthTest.Less => DepthFunction.Greater,
        DepthTest.Equal => DepthFunction.Equal,
        DepthTest.LessEqual => DepthFunction.Gequal,
        DepthTest.Greater => DepthFunction.Less,
        DepthTest.NotEqual => DepthFunction.Notequal,
        DepthTest.GreaterEqual => DepthFunction.Lequal,
        _ => DepthFunction.Always
    };

    private static BlendingFactor FactorOf(BlendFactor factor) => factor switch
    {
        BlendFactor.Zero => BlendingFactor.Zero,
        BlendFactor.TargetColor => BlendingFactor.DstColor,
        BlendFactor.SourceColor => BlendingFactor.SrcColor,
        BlendFactor.OneMinusTargetColor => BlendingFactor.OneMinusDstColor,
        BlendFactor.SourceAlpha => BlendingFactor.SrcAlpha,
        BlendFactor.OneMinusSourceColor => BlendingFactor.OneMinusSrcColor,
        BlendFactor.TargetAlpha => BlendingFactor.DstAlpha,
        BlendFactor.OneMinusTargetAlpha => BlendingFactor.OneMinusDstAlpha,
        BlendFactor.SourceAlphaSaturate => BlendingFactor.SrcAlphaSaturate,
        BlendFactor.OneMinusSourceAlpha => BlendingFactor.OneMinusSrcAlpha,
        _ => BlendingFactor.One
    };
}

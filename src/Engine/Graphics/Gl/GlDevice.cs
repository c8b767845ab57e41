using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>Draws with OpenGL 4.5. It belongs to the thread whose context is current when it is made.</summary>
public sealed unsafe partial class GlDevice : GraphicsDevice
{
    private const int RingBytes = 24 << 20;

    private readonly GlMessages? _messages;
    private readonly GlRing _ring;

    /// <param name="findFunction">Answers the address of an OpenGL function, as <see cref="IDisplayGl.FindFunction"/> does.</param>
    /// <param name="debug">Writes the driver's messages to the log and names things for frame debuggers. Needs a debug context.</param>
    public GlDevice(Func<string, nint> findFunction, bool debug = false)
    {
        Gl = GL.GetApi(findFunction);
        Limits = ReadLimits();
        if (debug)
            _messages = new GlMessages(Gl);
        _ring = new GlRing(this, RingBytes);
        _programs = new GlPrograms(Gl);
        _state = new GlState(Gl);
        MakeFormats();
        ResetState();
    }

    public override GraphicsApi Api => GraphicsApi.OpenGL;
    public override DeviceLimits Limits { get; }

    /// <summary>How sharp textures are that are seen at a flat angle; 1 to 16. Holds for those that come after.</summary>
    public int Anisotropy { get; set => field = Math.Clamp(value, 1, Limits.Anisotropy); } = 4;

    internal GL Gl { get; }
    internal override int FrameBytes => _ring.LastUse;

    public override bool Supports(PixelFormat format, FormatUse use)
    {
        GLEnum question = use switch
        {
            FormatUse.Filter => GLEnum.Filter,
            FormatUse.Render => GLEnum.FramebufferRenderable,
            FormatUse.Blend => GLEnum.FramebufferBlend,
            _ => GLEnum.InternalformatSupported
        };
        long answer = 0;
        Gl.GetInternalformat(GLEnum.Texture2D, (GLEnum)GlFormats.Of(format).Storage, question, 1, &answer);
        return answer != 0;
    }

    public override GpuBuffer CreateBuffer(int bytes, BufferUse use, string name) => new GlBuffer(this, bytes, name);

    public override void Write(Texture texture, RectInt area, ReadOnlySpan<byte> pixels, int level = 0, int layer = 0)
    {
        Uploads.Add(texture);
        texture.DeviceData?.Write(area, pixels, level, layer);
    }

    public override void Dispose()
    {
        base.Dispose();
        _programs.Dispose();
        _ring.Dispose();
    }

    internal override TextureResource Prepare(Texture texture)
    {
        var made = new GlTexture(this, texture);
        if (texture.FromBundle)
        {
            for (int level = 0; level < texture.Info.MipCount; level++)
                NoteDroppable(texture.Info.BytesOf(level));
        }

        return made;
    }

    internal override void BeginFrame(bool isStepped)
    {
        TakeShaderEdits();
        base.BeginFrame(isStepped);
        FinishReads(isStepped);
    }

    internal override void EndFrame()
    {
        base.EndFrame();
        _ring.NextPart();
    }

    /// <summary>Its number may soon belong to another texture.</summary>
    internal void TextureIsGone() => _state.ForgetTextures();

    /// <summary>Gives an object a name that the driver's messages and frame debuggers show.</summary>
    internal void Label(ObjectIdentifier kind, uint number, string name)
    {
        if (_messages is not null && name.Length > 0)
            Gl.ObjectLabel(kind, number, (uint)System.Text.Encoding.UTF8.GetByteCount(name), name);
    }

    protected override Span<byte> AllocateBytes(int bytes, out BufferRange range) => _ring.Allocate(bytes, out range);

    /// <summary>The conventions that never change: depth from 0 to 1, front faces clockwise, rows without padding.</summary>
    private void ResetState()
    {
        Gl.ClipControl(ClipControlOrigin.LowerLeft, ClipControlDepth.ZeroToOne);
        Gl.FrontFace(FrontFaceDirection.CW);
        Gl.Enable(EnableCap.TextureCubeMapSeamless);
        Gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        Gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
    }

    private DeviceLimits ReadLimits()
    {
        Gl.GetInteger(GLEnum.MajorVersion, out int major);
        Gl.GetInteger(GLEnum.MinorVersion, out int minor);
        string renderer = Gl.GetStringS(StringName.Renderer);
        if (major * 10 + minor < 45)
            throw new NotSupportedException($"The game draws with OpenGL 4.5. '{renderer}' offers {major}.{minor}; a newer graphics driver may help.");

        int storageInVertexShaders = Number(GLEnum.MaxVertexShaderStorageBlocks);
        if (storageInVertexShaders < 4)
            throw new NotSupportedException($"'{renderer}' lets vertex shaders read {storageInVertexShaders} storage buffers; the game needs 4.");

        return new DeviceLimits(renderer, Gl.GetStringS(StringName.Version))
        {
            TextureSize = Number(GLEnum.MaxTextureSize),
            TextureLayers = Number(GLEnum.MaxArrayTextureLayers),
            Anisotropy = Math.Max(1, Number(GLEnum.MaxTextureMaxAnisotropy)),
            BufferAlignment = Math.Max(Number(GLEnum.ShaderStorageBufferOffsetAlignment), Number(GLEnum.UniformBufferOffsetAlignment)),
            IsSoftware = renderer.Contains("llvmpipe", StringComparison.OrdinalIgnoreCase) || renderer.Contains("softpipe", StringComparison.OrdinalIgnoreCase)
        };

        int Number(GLEnum what) => Gl.GetInteger(what);
    }
}

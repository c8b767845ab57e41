using System.Runtime.CompilerServices;
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>Graphics device for OpenGL 4.5. Must be used on the thread whose context is current when it is made.</summary>
public sealed unsafe partial class GlDevice : GraphicsDevice
{
    private const int RingBytes = 8 << 20;
    private const int DefaultAnisotropy = 4;

    private readonly GlDebugOutput? _messages;
    private readonly GlRingBuffer _ring;
    private GlTimerQueries? _timers;
    private GlPixelCounter? _pixels;
    private readonly ConditionalWeakTable<GlTexture, GlDevice> _withLevels = [];

    /// <param name="findFunction">Returns the address of an OpenGL function, as <see cref="IDisplayGl.FindFunction"/> does.</param>
    /// <param name="debug">
    /// For development: logs the driver's messages, names objects for frame debuggers, reports leaked resources and recompiles edited
    /// shaders. Needs a debug context.
    /// </param>
    /// <param name="programFolder">Folder for linked programs, which make the next start quicker; null for none.</param>
    /// <param name="alwaysSamples">For tests: uses MSAA even with a software renderer, as players have it.</param>
    public GlDevice(Func<string, nint> findFunction, bool debug = false, string? programFolder = null, bool alwaysSamples = false)
    {
        Gl = DriverFaults.Avoid(findFunction);
        Limits = ReadLimits(alwaysSamples);
        Anisotropy = Math.Min(DefaultAnisotropy, Limits.Anisotropy);
        if (debug)
            _messages = new GlDebugOutput(Gl);
        State = new GlState(Gl);
        _ring = new GlRingBuffer(this, RingBytes);
        _programs = new GlPrograms(Gl, GlProgramCache.Open(Gl, programFolder, Limits));
        _compilesInParallel = HasExtension("GL_KHR_parallel_shader_compile") || HasExtension("GL_ARB_parallel_shader_compile");
        ReportsLeaks = EnableHotReload = debug;
        MakeFormats();
        SetConventions();
        UseMultiDraw = TestMultiDraw();
        if (!UseMultiDraw)
            EngineLog.Info("The graphics driver mixes up shapes that are drawn with one call. Each now has a call of its own, which takes the processor longer.");
        NoiseTextures.Publish();
    }

    public override GraphicsApi Api => GraphicsApi.OpenGL;
    public override DeviceLimits Limits { get; }

    internal int Anisotropy { get; private set; }
    internal float MipBias { get; private set; }
    internal int SkippedLevels { get; private set; }
    public override IReadOnlyList<PassTime> PassTimes => _timers?.Times ?? [];

    public override bool TimesPasses
    {
        get => _timers is not null;
        set
        {
            if (value == TimesPasses)
                return;

            _timers?.Dispose();
            _timers = value ? new GlTimerQueries(Gl) : null;
        }
    }

    public override IReadOnlyList<PixelCount> PixelCounts => _pixels?.Take() ?? [];

    public override bool CountsPixels
    {
        get => _pixels is not null;
        set
        {
            _pixels?.Dispose();
            _pixels = value ? new GlPixelCounter(Gl) : null;
        }
    }

    internal GL Gl { get; }
    internal GlState State { get; }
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

    public override void Write(Texture texture, RectInt area, ReadOnlySpan<byte> pixels, int layer = 0)
    {
        Uploads.Add(texture);
        texture.DeviceData?.Write(area, pixels, level: 0, layer);
    }

    public override void Dispose()
    {
        base.Dispose();
        FreePlainThings();
        TimesPasses = CountsPixels = false;
        _programs.Dispose();
        _ring.Dispose();
    }

    internal override void SetTextureQuality(int anisotropy, int skippedLevels)
    {
        SkippedLevels = Math.Max(0, skippedLevels);
        anisotropy = Math.Clamp(anisotropy, 1, Limits.Anisotropy);
        if (anisotropy == Anisotropy)
            return;

        Anisotropy = anisotropy;
        RenewSharpness();
    }

    internal override void SetMipBias(float bias)
    {
        if (bias == MipBias)
            return;

        MipBias = bias;
        RenewSharpness();
    }

    internal override TextureResource Prepare(Texture texture)
    {
        var made = new GlTexture(this, texture);
        if (texture.Info.MipCount > 1)
            _withLevels.Add(made, this);
        if (texture.FromBundle)
        {
            for (int level = 0; level < texture.Info.MipCount; level++)
                AddMemoryPressure(texture.Info.BytesOf(level));
        }

        return made;
    }

    internal override void BeginFrame(bool isStepped)
    {
        TakeShaderEdits();
        _buildTime = TimeSpan.Zero;
        base.BeginFrame(isStepped);
        FinishReads(isStepped);
    }

    internal override void EndFrame()
    {
        base.EndFrame();
        _timers?.NextFrame();
        _ring.NextPart();
    }

    /// <summary>Whether the frame's ring buffer has room for data that could also be uploaded in another way.</summary>
    internal bool HasRoomFor(int bytes) => _ring.HasRoomFor(bytes);

    /// <summary>Forgets a deleted texture, because OpenGL may give its number to another one.</summary>
    internal void TextureIsGone(GlTexture texture)
    {
        _withLevels.Remove(texture);
        State.ForgetTextures();
    }

    /// <summary>Gives an object a name that the driver's messages and frame debuggers show.</summary>
    internal void Label(ObjectIdentifier kind, uint number, string name)
    {
        if (_messages is not null && name.Length > 0)
            Gl.ObjectLabel(kind, number, (uint)System.Text.Encoding.UTF8.GetByteCount(name), name);
    }

    protected override Span<byte> AllocateBytes(int bytes, out BufferRange range) => _ring.Allocate(bytes, out range);

    private void RenewSharpness()
    {
        foreach ((GlTexture texture, _) in _withLevels)
            texture.SetSharpness();
    }

    /// <summary>Settings that never change: reversed depth from 0, the furthest, to 1, and rows without padding.</summary>
    private void SetConventions()
    {
        Gl.ClearDepth(0f);
        Gl.ClipControl(ClipControlOrigin.LowerLeft, ClipControlDepth.ZeroToOne);
        Gl.Enable(EnableCap.TextureCubeMapSeamless);
        Gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        Gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
    }

    private bool HasExtension(string name)
    {
        int count = Gl.GetInteger(GLEnum.NumExtensions);
        for (uint i = 0; i < count; i++)
        {
            if (Gl.GetStringS(StringName.Extensions, i) == name)
                return true;
        }

        return false;
    }

    private DeviceLimits ReadLimits(bool alwaysSamples)
    {
        Gl.GetInteger(GLEnum.MajorVersion, out int major);
        Gl.GetInteger(GLEnum.MinorVersion, out int minor);
        string renderer = Gl.GetStringS(StringName.Renderer);
        if (major * 10 + minor < 45)
            throw new NotSupportedException($"The game draws with OpenGL 4.5. '{renderer}' offers {major}.{minor}; a newer graphics driver may help.");

        int storageInVertexShaders = Number(GLEnum.MaxVertexShaderStorageBlocks);
        if (storageInVertexShaders < 4)
            throw new NotSupportedException($"'{renderer}' lets vertex shaders read {storageInVertexShaders} storage buffers; the game needs 4.");

        bool isSoftware = renderer.Contains("llvmpipe", StringComparison.OrdinalIgnoreCase) || renderer.Contains("softpipe", StringComparison.OrdinalIgnoreCase);
        return new DeviceLimits(renderer, Gl.GetStringS(StringName.Version))
        {
            // With anisotropic filtering, a software renderer would take minutes for a leaf seen from its edge.
            Anisotropy = isSoftware ? 1 : Math.Max(1, Number(GLEnum.MaxTextureMaxAnisotropy)),
            // With MSAA, a software renderer would take more than three times as long for each frame.
            Samples = isSoftware && !alwaysSamples ? 1 : Number(GLEnum.MaxSamples),
            BufferAlignment = Math.Max(Number(GLEnum.ShaderStorageBufferOffsetAlignment), Number(GLEnum.UniformBufferOffsetAlignment))
        };

        int Number(GLEnum what) => Gl.GetInteger(what);
    }
}

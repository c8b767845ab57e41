using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>A texture on the card, with the frame buffers that draw into it.</summary>
internal sealed unsafe class GlTexture : TextureResource
{
    private readonly GlDevice _device;

    // What is on the card; smaller than the texture by the levels that were left out.
    private readonly TextureInfo _info;
    private readonly int _skipped;

    // It came with its levels. Of what is drawn into, shaders choose the level themselves.
    private readonly bool _isPainted;
    private readonly List<(FrameKey Key, uint Number)> _frames = [];
    private readonly GlSamples? _samples;

    public GlTexture(GlDevice device, Texture texture) : base(device, texture.FromBundle ? null : texture.Name)
    {
        _device = device;
        _isPainted = texture.Levels.Length > 1 && texture.Info.Shape != TextureShape.Volume;
        _skipped = _isPainted ? Math.Min(device.SkippedLevels, texture.Levels.Length - 1) : 0;
        Int2 size = texture.Info.SizeOf(_skipped);
        _info = texture.Info with { Width = size.X, Height = size.Y, MipCount = texture.Info.MipCount - _skipped };
        GL gl = device.Gl;

        gl.CreateTextures(TargetOf(_info.Shape), 1, out uint number);
        Number = number;
        Allocate();
        device.Label(ObjectIdentifier.Texture, Number, texture.Name);
        SetSampling();
        if (_info.Samples > 1)
            _samples = new GlSamples(gl, _info);

        if (texture.Levels.Length == 0)
            Clear();
    }

    public uint Number { get; }

    public override void Write(RectInt area, ReadOnlySpan<byte> pixels, int level, int layer)
    {
        level -= _skipped;
        if (level < 0)
            return;

        GL gl = _device.Gl;
        (SizedInternalFormat _, GLEnum layout, GLEnum type) = GlFormats.Of(_info.Format);
        fixed (byte* source = pixels)
        {
            if (_info.Shape == TextureShape.Flat)
            {
                if (_info.Format.IsCompressed())
                    gl.CompressedTextureSubImage2D(Number, level, area.X, area.Y, (uint)area.Width, (uint)area.Height, layout, (uint)pixels.Length, source);
                else
                    gl.TextureSubImage2D(Number, level, area.X, area.Y, (uint)area.Width, (uint)area.Height, layout, type, source);
            }
            else if (_info.Format.IsCompressed())
                gl.CompressedTextureSubImage3D(Number, level, area.X, area.Y, layer, (uint)area.Width, (uint)area.Height, 1, layout, (uint)pixels.Length, source);
            else
                gl.TextureSubImage3D(Number, level, area.X, area.Y, layer, (uint)area.Width, (uint)area.Height, 1, layout, type, source);
        }
    }

    public override void ShowFrom(int level)
    {
        _device.Gl.TextureParameter(Number, TextureParameterName.TextureBaseLevel, Math.Max(0, level - _skipped));
        IsReady = true;
    }

    public void SetSharpness()
    {
        _device.Gl.TextureParameter(Number, TextureParameterName.TextureMaxAnisotropy, (float)_device.Anisotropy);
        if (_isPainted)
            _device.Gl.TextureParameter(Number, TextureParameterName.TextureLodBias, _device.LevelBias);
    }

    public void MakeMips() => _device.Gl.GenerateTextureMipmap(Number);

    /// <summary>
    /// Makes it ready to be drawn into: gives the frame buffer for one of its layers. A depth texture is its own depth buffer.
    /// With a depth buffer that has no samples, its own are passed over.
    /// </summary>
    public uint BeginDrawing(GlTexture? depth, int layer, int level)
    {
        bool intoSamples = _samples is not null && (depth is null || depth._samples is not null);
        if (intoSamples)
        {
            _samples!.AreNewer = true;
            depth?._samples!.AreNewer = true;
        }
        else
            Resolve();

        return FrameFor(new FrameKey(depth, layer, level, intoSamples));
    }

    /// <summary>Before it is read: takes over what has been drawn into its samples.</summary>
    public void Resolve()
    {
        if (_samples is { AreNewer: true })
            _samples.Resolve(FrameFor(new FrameKey(null, 0, 0, IntoSamples: false)));
    }

    protected override void Free()
    {
        foreach ((FrameKey _, uint frame) in _frames)
            _device.Gl.DeleteFramebuffer(frame);
        _samples?.Free();
        _device.Gl.DeleteTexture(Number);
        _device.TextureIsGone();
    }

    private static TextureTarget TargetOf(TextureShape shape) => shape switch
    {
        TextureShape.Array => TextureTarget.Texture2DArray,
        TextureShape.Cube => TextureTarget.TextureCubeMap,
        TextureShape.Volume => TextureTarget.Texture3D,
        _ => TextureTarget.Texture2D
    };

    private void Allocate()
    {
        SizedInternalFormat storage = GlFormats.Of(_info.Format).Storage;
        if (_info.Shape is TextureShape.Flat or TextureShape.Cube)
            _device.Gl.TextureStorage2D(Number, (uint)_info.MipCount, storage, (uint)_info.Width, (uint)_info.Height);
        else
            _device.Gl.TextureStorage3D(Number, (uint)_info.MipCount, storage, (uint)_info.Width, (uint)_info.Height, (uint)_info.Layers);
    }

    private void SetSampling()
    {
        GL gl = _device.Gl;
        bool isSmooth = _info.Filter != TextureFilter.Nearest;
        bool hasMips = _info.Filter == TextureFilter.Mipmaps && _info.MipCount > 1;
        GLEnum smaller = hasMips ? GLEnum.LinearMipmapLinear : isSmooth ? GLEnum.Linear : GLEnum.Nearest;
        GLEnum wrap = _info.Wrap switch
        {
            TextureWrap.Clamp => GLEnum.ClampToEdge,
            TextureWrap.Mirror => GLEnum.MirroredRepeat,
            _ => GLEnum.Repeat
        };

        gl.TextureParameter(Number, TextureParameterName.TextureMinFilter, (int)smaller);
        gl.TextureParameter(Number, TextureParameterName.TextureMagFilter, (int)(isSmooth ? GLEnum.Linear : GLEnum.Nearest));
        gl.TextureParameter(Number, TextureParameterName.TextureWrapS, (int)wrap);
        gl.TextureParameter(Number, TextureParameterName.TextureWrapT, (int)wrap);
        gl.TextureParameter(Number, TextureParameterName.TextureWrapR, (int)wrap);
        if (_info.Compares)
        {
            gl.TextureParameter(Number, TextureParameterName.TextureCompareMode, (int)GLEnum.CompareRefToTexture);
            gl.TextureParameter(Number, TextureParameterName.TextureCompareFunc, (int)GLEnum.Gequal);
        }

        if (hasMips)
            SetSharpness();
    }

    /// <summary>New memory holds whatever was there before.</summary>
    private void Clear()
    {
        IsReady = true;
        if (_info.Format.IsCompressed())
            return;

        (SizedInternalFormat _, GLEnum layout, GLEnum type) = GlFormats.Of(_info.Format);
        for (int level = 0; level < _info.MipCount; level++)
            _device.Gl.ClearTexImage(Number, level, layout, type, null);
    }

    private uint FrameFor(FrameKey key)
    {
        foreach ((FrameKey Key, uint Number) frame in _frames)
        {
            if (frame.Key == key)
                return frame.Number;
        }

        uint number = _device.Gl.CreateFramebuffer();
        AttachTo(number, key.Layer, key.Level, key.IntoSamples);
        key.Depth?.AttachTo(number, 0, 0, key.IntoSamples);
        if (_info.Format.IsDepth())
            _device.Gl.NamedFramebufferDrawBuffer(number, ColorBuffer.None);
        _frames.Add((key, number));
        return number;
    }

    private void AttachTo(uint frame, int layer, int level, bool samples)
    {
        if (samples)
            _samples!.AttachTo(frame);
        else if (_info.Shape == TextureShape.Flat)
            _device.Gl.NamedFramebufferTexture(frame, GlFormats.PlaceOf(_info.Format), Number, level);
        else
            _device.Gl.NamedFramebufferTextureLayer(frame, GlFormats.PlaceOf(_info.Format), Number, level, layer);
    }

    private readonly record struct FrameKey(GlTexture? Depth, int Layer, int Level, bool IntoSamples);
}

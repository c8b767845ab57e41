using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>A texture on the card, with the frame buffers that draw into it.</summary>
internal sealed unsafe class GlTexture : TextureResource
{
    private readonly GlDevice _device;

    // What is on the card; smaller than the texture by the levels that were left out.
    private readonly TextureInfo _info;
    private readonly int _skipped;
    private readonly List<(GlTexture? Depth, int Layer, int Level, uint Number)> _frames = [];

    public GlTexture(GlDevice device, Texture texture) : base(device, texture.FromBundle ? null : texture.Name)
    {
        _device = device;
        bool canShrink = texture.Levels.Length > 1 && texture.Info.Shape != TextureShape.Volume;
        _skipped = canShrink ? Math.Min(device.SkippedLevels, texture.Levels.Length - 1) : 0;
        Int2 size = texture.Info.SizeOf(_skipped);
        _info = texture.Info with { Width = size.X, Height = size.Y, MipCount = texture.Info.MipCount - _skipped };
        GL gl = device.Gl;

        gl.CreateTextures(TargetOf(_info.Shape), 1, out uint number);
        Number = number;
        Allocate();
        device.Label(ObjectIdentifier.Texture, Number, texture.Name);
        SetSampling();

        if (texture.Levels.Length == 0)
            Clear();
    }

    public uint Number { get; }
    public TextureInfo Info => _info;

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

    public void SetAnisotropy() =>
        _device.Gl.TextureParameter(Number, TextureParameterName.TextureMaxAnisotropy, (float)_device.Anisotropy);

    public void MakeMips() => _device.Gl.GenerateTextureMipmap(Number);

    /// <summary>A frame buffer that draws into one layer of this texture. A depth texture is its own depth buffer.</summary>
    public uint FrameFor(GlTexture? depth, int layer = 0, int level = 0)
    {
        foreach ((GlTexture? Depth, int Layer, int Level, uint Number) frame in _frames)
        {
            if (frame.Depth == depth && frame.Layer == layer && frame.Level == level)
                return frame.Number;
        }

        GL gl = _device.Gl;
        uint number = gl.CreateFramebuffer();
        Attach(number, this, layer, level);
        if (depth is not null)
            Attach(number, depth, 0, 0);
        if (_info.Format.IsDepth())
            gl.NamedFramebufferDrawBuffer(number, ColorBuffer.None);
        _frames.Add((depth, layer, level, number));
        return number;
    }

    protected override void Free()
    {
        foreach ((GlTexture? _, int _, int _, uint frame) in _frames)
            _device.Gl.DeleteFramebuffer(frame);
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
            SetAnisotropy();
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

    private void Attach(uint frame, GlTexture texture, int layer, int level)
    {
        FramebufferAttachment place = texture._info.Format switch
        {
            PixelFormat.Depth24Stencil8 => FramebufferAttachment.DepthStencilAttachment,
            PixelFormat.Depth32F => FramebufferAttachment.DepthAttachment,
            _ => FramebufferAttachment.ColorAttachment0
        };

        if (texture._info.Shape == TextureShape.Flat)
            _device.Gl.NamedFramebufferTexture(frame, place, texture.Number, level);
        else
            _device.Gl.NamedFramebufferTextureLayer(frame, place, texture.Number, level, layer);
    }
}

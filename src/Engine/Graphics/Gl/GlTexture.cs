/*
 * Creates a texture's storage and sampling state on the GPU in its constructor, then fills and
 * draws into it. Painted textures may leave out their largest levels. Callers go on counting
 * levels from the full size, and Write and SetBaseMip shift these numbers. Drawing starts with
 * BeginDrawing, which picks the texture or its MSAA buffer and returns a framebuffer kept for
 * reuse. What went into the MSAA buffer reaches the texture only through Resolve, so that must
 * come before reading.
 */
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>A texture on the GPU, with the framebuffers that draw into it.</summary>
internal sealed unsafe class GlTexture : TextureResource
{
    private readonly GlDevice _device;

    // Size on the GPU: smaller than the texture if its largest levels are skipped.
    private readonly TextureInfo _info;
    /// <summary>
    /// Subtracted from each level number that callers pass in, since level 0 on the GPU is level
    /// _skipped of the full texture.
    /// </summary>
    private readonly int _skipped;

    // Whether this is a picture that came with its mip levels. Only then does the mip bias apply: for render targets, shaders choose the level
    // themselves.
    private readonly bool _isPainted;
    /// <summary>
    /// Owned by this texture: FramebufferFor adds to it, and Free deletes the framebuffers.
    /// </summary>
    private readonly List<(FrameKey Key, uint Number)> _frames = [];
    /// <summary>
    /// Null unless the texture has more than one sample per pixel.
    /// </summary>
    private readonly GlMsaaBuffer? _samples;

    public GlTexture(GlDevice device, Texture texture) : base(device, texture.FromBundle ? null : texture.Name)
    {
        _device = device;
        _isPainted = texture.Levels.Length > 1 && texture.Info.Shape != TextureShape.Volume;
        // At least one level stays: with 3 levels and 5 to skip, Min(5, 2) skips 2 and keeps the
        // smallest.
        _skipped = _isPainted ? Math.Min(device.SkippedLevels, texture.Levels.Length - 1) : 0;
        Int2 size = texture.Info.SizeOf(_skipped);
        _info = texture.Info with { Width = size.X, Height = size.Y, MipCount = texture.Info.MipCount - _skipped };
        GL gl = device.Gl;

        Target = TargetOf(_info.Shape);
        Number = gl.GenTexture();
        // Allocate and SetSampling act on the bound texture, so this comes first.
        Bind();
        Allocate();
        device.Label(ObjectIdentifier.Texture, Number, texture.Name);
        SetSampling();
        if (_info.Samples > 1)
            _samples = new GlMsaaBuffer(gl, device.State, _info);

        // No pixels will follow for a texture without levels, so it is cleared and ready at once.
        // Others become ready in SetBaseMip.
        if (texture.Levels.Length == 0)
            Clear();
    }

    public uint Number { get; }
    public TextureTarget Target { get; }

    public override void Write(RectInt area, ReadOnlySpan<byte> pixels, int level, int layer)
    {
        // With 2 levels skipped, levels 0 and 1 are dropped and level 2 is written to level 0. The
        // area needs no change, as it already counts that level's pixels.
        level -= _skipped;
        if (level < 0)
            return;

        GL gl = _device.Gl;
        (SizedInternalFormat _, GLEnum layout, GLEnum type) = GlFormats.Of(_info.Format);
        Bind();
        fixed (byte* source = pixels)
        {
            if (IsMadeOfFaces)
            {
                // Compressed blocks go in as they are, so OpenGL wants their format and length in
                // bytes instead of a pixel layout and type.
                if (_info.Format.IsCompressed())
                    gl.CompressedTexSubImage2D(FaceOf(layer), level, area.X, area.Y, (uint)area.Width, (uint)area.Height, (InternalFormat)layout, (uint)pixels.Length, source);
                else
                    gl.TexSubImage2D(FaceOf(layer), level, area.X, area.Y, (uint)area.Width, (uint)area.Height, layout, type, source);
            }
            else if (_info.Format.IsCompressed())
                gl.CompressedTexSubImage3D(Target, level, area.X, area.Y, layer, (uint)area.Width, (uint)area.Height, 1, (InternalFormat)layout, (uint)pixels.Length, source);
            else
                gl.TexSubImage3D(Target, level, area.X, area.Y, layer, (uint)area.Width, (uint)area.Height, 1, layout, type, source);
        }
    }

    public override void SetBaseMip(int level)
    {
        Bind();
        // Skipped levels do not exist here: with 2 skipped, level 5 becomes 3, and level 1 becomes
        // 0.
        _device.Gl.TexParameter(Target, TextureParameterName.TextureBaseLevel, Math.Max(0, level - _skipped));
        IsReady = true;
    }

    public void SetSharpness()
    {
        Bind();
        _device.Gl.TexParameter(Target, TextureParameterName.TextureMaxAnisotropy, (float)_device.Anisotropy);
        if (_isPainted)
            _device.Gl.TexParameter(Target, TextureParameterName.TextureLodBias, _device.MipBias);
    }

    public void MakeMips()
    {
        Bind();
        // Computes the smaller levels from the texture's base level. Samples that are not resolved
        // yet do not count.
        _device.Gl.GenerateMipmap(Target);
    }

    /// <summary>
    /// Returns the framebuffer for one layer of the texture. A depth texture is its own depth buffer. If the depth buffer has no MSAA, the
    /// texture's own samples are not used.
    /// </summary>
    public uint BeginDrawing(GlTexture? depth, int layer)
    {
        // All attachments of a framebuffer need the same number of samples, so one depth buffer
        // without MSAA sends the drawing into the texture itself.
        bool intoSamples = _samples is not null && (depth is null || depth._samples is not null);
        if (intoSamples)
        {
            _samples!.NeedsResolve = true;
            depth?._samples!.NeedsResolve = true;
        }
        else
            Resolve();

        // This does not bind the framebuffer for drawing. The caller does that with the number.
        return FramebufferFor(new FrameKey(depth, layer, intoSamples));
    }

    /// <summary>Resolves MSAA samples into the texture. Must be called before the texture is read.</summary>
    public void Resolve()
    {
        // Only resolving into this texture clears the mark. After ResolveInto another one, this
        // texture still lacks the samples.
        if (ResolveInto(this))
            _samples!.NeedsResolve = false;
    }

    /// <summary>Resolves new MSAA samples into the given texture. False if there are none.</summary>
    public bool ResolveInto(GlTexture target)
    {
        if (_samples is not { NeedsResolve: true })
            return false;

        _samples.Resolve(target.FramebufferFor(new FrameKey(null, 0, IntoSamples: false)));
        return true;
    }

    protected override void Free()
    {
        // GlState deletes them, so that it forgets a framebuffer that is current and does not bind
        // it again later.
        foreach ((FrameKey _, uint frame) in _frames)
            _device.State.Delete(frame);
        _samples?.Free();
        _device.Gl.DeleteTexture(Number);
        _device.TextureIsGone(this);
    }

    private static TextureTarget TargetOf(TextureShape shape) => shape switch
    {
        TextureShape.Array => TextureTarget.Texture2DArray,
        TextureShape.Cube => TextureTarget.TextureCubeMap,
        TextureShape.Volume => TextureTarget.Texture3D,
        _ => TextureTarget.Texture2D
    };

    /// <summary>
    /// Flat and cube textures take OpenGL's 2D calls. Arrays and volumes take the 3D calls, with
    /// the layer as third coordinate.
    /// </summary>
    private bool IsMadeOfFaces => _info.Shape is TextureShape.Flat or TextureShape.Cube;

    /// <summary>
    /// OpenGL numbers the faces in the order +X, -X, +Y, -Y, +Z, -Z, so layer 3 is -Y. A flat
    /// texture ignores the layer.
    /// </summary>
    private TextureTarget FaceOf(int layer) => _info.Shape == TextureShape.Cube ? TextureTarget.TextureCubeMapPositiveX + layer : Target;

    private void Bind() => GlState.BindForUpdate(_device.Gl, Target, Number);

    private void Allocate()
    {
        SizedInternalFormat storage = GlFormats.Of(_info.Format).Storage;
        if (IsMadeOfFaces)
            _device.Gl.TexStorage2D(Target, (uint)_info.MipCount, storage, (uint)_info.Width, (uint)_info.Height);
        else
            _device.Gl.TexStorage3D(Target, (uint)_info.MipCount, storage, (uint)_info.Width, (uint)_info.Height, (uint)_info.Layers);
    }

    private void SetSampling()
    {
        GL gl = _device.Gl;
        bool isSmooth = _info.Filter != TextureFilter.Nearest;
        // If just one level is left, a Mipmaps filter falls back to plain linear filtering.
        bool hasMips = _info.Filter == TextureFilter.Mipmaps && _info.MipCount > 1;
        GLEnum smaller = hasMips ? GLEnum.LinearMipmapLinear : isSmooth ? GLEnum.Linear : GLEnum.Nearest;
        GLEnum wrap = _info.Wrap switch
        {
            TextureWrap.Clamp => GLEnum.ClampToEdge,
            TextureWrap.Mirror => GLEnum.MirroredRepeat,
            _ => GLEnum.Repeat
        };

        gl.TexParameter(Target, TextureParameterName.TextureMinFilter, (int)smaller);
        gl.TexParameter(Target, TextureParameterName.TextureMagFilter, (int)(isSmooth ? GLEnum.Linear : GLEnum.Nearest));
        gl.TexParameter(Target, TextureParameterName.TextureWrapS, (int)wrap);
        gl.TexParameter(Target, TextureParameterName.TextureWrapT, (int)wrap);
        gl.TexParameter(Target, TextureParameterName.TextureWrapR, (int)wrap);
        if (_info.IsShadowMap)
        {
            gl.TexParameter(Target, TextureParameterName.TextureCompareMode, (int)GLEnum.CompareRefToTexture);
            // Depth is reversed, so a point passes if it is as near to the light as the stored
            // depth, or nearer.
            gl.TexParameter(Target, TextureParameterName.TextureCompareFunc, (int)GLEnum.Gequal);
        }

        if (hasMips)
            SetSharpness();
    }

    /// <summary>Clears new memory, which holds whatever was there before. OpenGL cannot clear compressed formats.</summary>
    private void Clear()
    {
        // Set before the return below, so that compressed textures count as ready too.
        IsReady = true;
        if (_info.Format.IsCompressed())
            return;

        (SizedInternalFormat _, GLEnum layout, GLEnum type) = GlFormats.Of(_info.Format);
        // Null data means zeros, and one call clears all layers of a level.
        for (int level = 0; level < _info.MipCount; level++)
            _device.Gl.ClearTexImage(Number, level, layout, type, null);
    }

    private uint FramebufferFor(FrameKey key)
    {
        foreach ((FrameKey Key, uint Number) frame in _frames)
        {
            if (frame.Key == key)
                return frame.Number;
        }

        // The new framebuffer stays bound for the Attach calls, until RestoreFramebuffer brings
        // back the one for drawing.
        uint number = _device.State.CreateFramebuffer();
        Attach(key.Layer, key.IntoSamples);
        // Depth comes from layer 0, whichever layer is drawn.
        key.Depth?.Attach(0, key.IntoSamples);
        // There is no colour attachment to draw into.
        if (_info.Format.IsDepth())
            _device.Gl.DrawBuffer(DrawBufferMode.None);
        _device.State.RestoreFramebuffer();
        _frames.Add((key, number));
        return number;
    }

    /// <summary>Attaches one layer of the texture, or its MSAA buffer, to the framebuffer that is bound.</summary>
    private void Attach(int layer, bool samples)
    {
        if (samples)
            _samples!.Attach();
        else if (IsMadeOfFaces)
            _device.Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, GlFormats.AttachmentOf(_info.Format), FaceOf(layer), Number, 0);
        else
            _device.Gl.FramebufferTextureLayer(FramebufferTarget.Framebuffer, GlFormats.AttachmentOf(_info.Format), Number, 0, layer);
    }

    /// <summary>
    /// IntoSamples keeps two framebuffers of the same layer apart: one draws into the samples, the
    /// other receives them in Resolve.
    /// </summary>
    private readonly record struct FrameKey(GlTexture? Depth, int Layer, bool IntoSamples);
}

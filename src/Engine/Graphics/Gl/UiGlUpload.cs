/*
 * Keeps one texture in step with a bitmap in memory. Update compares the surface's version with
 * the last one uploaded, and copies the whole bitmap only if they differ. Make replaces the
 * texture when the size changes, so callers should use the number returned by the latest Update.
 * The calls need the context that owns the texture to be current.
 */
using Avalonia;
using Avalonia.Platform;
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>Uploads an interface that is painted in memory to a texture of the game's context.</summary>
internal sealed unsafe class UiGlUpload(IDisplayGl display) : IDisposable
{
    private readonly GL _gl = DriverFaults.Avoid(display.FindFunction);
    private uint _texture;
    private PixelSize _size;
    private int _version;

    /// <summary>The texture with the newest frame, top row first; 0 if there is none yet.</summary>
    public uint Update(MemorySurface surface)
    {
        if (surface.Bitmap is null || surface.Version == _version)
            return _texture;

        using ILockedFramebuffer pixels = surface.Bitmap.Lock();
        // TexStorage2D fixes a texture's size for good, so another size needs a new texture.
        if (_size != pixels.Size)
            Make(pixels.Size);

        GlState.BindForUpdate(_gl, TextureTarget.Texture2D, _texture);
        _gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, (uint)_size.Width, (uint)_size.Height,
            Silk.NET.OpenGL.PixelFormat.Rgba, PixelType.UnsignedByte, (void*)pixels.Address);
        // Recorded only after the upload, so that an exception before this leaves the frame due
        // for the next call.
        _version = surface.Version;
        return _texture;
    }

    public void Dispose()
    {
        if (_texture != 0)
            _gl.DeleteTexture(_texture);
        // Make also calls Dispose, and the zero keeps a later call from deleting the same number
        // twice.
        _texture = 0;
    }

    private void Make(PixelSize size)
    {
        Dispose();
        _size = size;
        _texture = _gl.GenTexture();
        GlState.BindForUpdate(_gl, TextureTarget.Texture2D, _texture);
        _gl.TexStorage2D(TextureTarget.Texture2D, 1, SizedInternalFormat.Rgba8, (uint)size.Width, (uint)size.Height);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)GLEnum.Nearest);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)GLEnum.Nearest);
    }
}

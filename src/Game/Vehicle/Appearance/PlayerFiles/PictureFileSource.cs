namespace Vantrel.Core;

/// <summary>Source of a record whose texture is a file of the player. The texture is loaded only while there is a lease.</summary>
public abstract class PictureFileSource<T>(T stub, FileInfo file) : IDynamicResourceSource<T> where T : EngineObject
{
    protected T Stub => stub;

    /// <summary>The picture of the record.</summary>
    protected abstract Texture? Picture { get; set; }

    public async Task<IDynamicResourceLease<T>?> LoadAsync()
    {
        if (await TextureUtil.LoadFileAsync(file, Prepare) is not { } picture)
            return null;

        // Two loads may run at once. The second result must not replace a picture that is already in use.
        Picture ??= picture;
        return new Lease(this, picture);
    }

    /// <summary>Can change the pixels that were read from the file. Not called on the main thread.</summary>
    protected virtual void Prepare(Span<byte> pixels) { }

    private sealed class Lease(PictureFileSource<T> source, Texture picture) : IDynamicResourceLease<T>
    {
        public T Asset => source.Stub;

        public void Dispose()
        {
            if (source.Picture == picture)
                source.Picture = null;
            picture.Dispose();
        }
    }
}

public sealed class FileCamouflageSource(CamouflageData stub, FileInfo file) : PictureFileSource<CamouflageData>(stub, file)
{
    protected override Texture? Picture
    {
        get => Stub.mask;
        set => Stub.mask = Stub.camoThumbnail = value;
    }
}

public sealed class FileMaskTextureSource(MaskTexture stub, FileInfo file) : PictureFileSource<MaskTexture>(stub, file)
{
    protected override Texture? Picture
    {
        get => Stub.maskTexture;
        set => Stub.maskTexture = value;
    }

    /// <summary>Uses the brightness of an image without alpha as its alpha, since shaders read the alpha of a mask.</summary>
    protected override void Prepare(Span<byte> pixels)
    {
        for (int i = 3; i < pixels.Length; i += 4)
        {
            if (pixels[i] != byte.MaxValue)
                return;
        }

        for (int i = 0; i < pixels.Length; i += 4)
            pixels[i + 3] = (byte)((pixels[i] + 2 * pixels[i + 1] + pixels[i + 2]) / 4);
    }
}

namespace Vantrel.Core.AssetSystem;

/// <summary>Cache for the thumbnails of vehicles and maps. Keeps them while they are in use, and a moment longer for scrolling back.</summary>
public sealed class ThumbnailCacheManager : RefCountedCacheManager<ThumbnailCacheManager, UiSprite>
{
    /// <summary>Size in pixels to which large pictures are scaled down.</summary>
    private static readonly Int2 MaxSize = new(640, 360);

    protected override float UnloadDelay => 5;

    /// <summary>The thumbnail for a key, from the cache or from <paramref name="load"/>.</summary>
    /// <param name="key">The load GUID of a vehicle, or "map_" and the GUID of a map.</param>
    /// <returns>Null if there is no picture. Otherwise the caller disposes of it when it is no longer shown.</returns>
    public async Task<CacheLease<UiSprite>?> AcquireAsync(string key, Func<Task<IAssetHandle<Texture>?>> load)
    {
        if (TryAcquire(key) is { } known)
            return known;

        using IAssetHandle<Texture>? picture = await load();
        return picture is null ? null : Acquire(key, picture.Asset);
    }

    /// <summary>The thumbnail for a key, from the cache or from a PNG or JPEG file.</summary>
    public Task<CacheLease<UiSprite>?> AcquireAsync(string key, FileInfo? file) =>
        file is null || !File.Exists(file.FullName) ? Task.FromResult(TryAcquire(key)) : AcquireAsync(key, () => File.ReadAllBytes(file.FullName));

    /// <inheritdoc cref="AcquireAsync(string, FileInfo?)"/>
    /// <param name="read">Returns the content of the file. Runs in the background.</param>
    /// <param name="key">The load GUID of a vehicle, or "map_" and the GUID of a map.</param>
    public Task<CacheLease<UiSprite>?> AcquireAsync(string key, Func<byte[]> read) => AcquireAsync(key, () =>
    {
        try
        {
            return ImageFile.Read(read());
        }
        catch (BadDataException)
        {
            return null;
        }
    });

    /// <summary>The thumbnail for a key, from the cache or created by <paramref name="make"/> in the background. Null if there is none.</summary>
    public async Task<CacheLease<UiSprite>?> AcquireAsync(string key, Func<Texture?> make)
    {
        if (TryAcquire(key) is { } known)
            return known;

        return await Work.Run(make, $"making the picture {key}") is { } picture ? Acquire(key, picture) : null;
    }

    /// <summary>The thumbnail for a key, from the cache or from an existing picture.</summary>
    public CacheLease<UiSprite>? Acquire(string key, Texture picture)
    {
        // The thumbnail may have been added meanwhile, for another caller that requested it at the same time.
        if (TryAcquire(key) is { } known)
            return known;
        if (UiSprite.From(picture, MaxSize) is not { } sprite)
            return null;

        Add(key, sprite);
        return TryAcquire(key);
    }

    protected override void Unload(UiSprite data)
    {
        // Leave the sprite to the garbage collector: an element may still be drawing it.
    }
}

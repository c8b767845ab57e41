using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.AssetSystem;

/// <summary>The part of a codec that does not depend on the record's class.</summary>
public interface IAssetCacheCodec
{
    Type AssetType { get; }

    /// <summary>Version of the entries' format. Raise it when the format changes: old entries are then misses, and are deleted.</summary>
    int Version { get; }

    /// <summary>Extension of the entries' files, with the dot.</summary>
    string FileExtension { get; }
}

/// <summary>Converts one class of record into cache entries, and entries into stubs of that class.</summary>
public interface IAssetCacheCodec<T> : IAssetCacheCodec where T : class
{
    /// <summary>Returns an invalid key if the file is missing or empty.</summary>
    Task<AssetCacheKey> ComputeKeyAsync(IPackageFile file, CancellationToken token = default);
    bool CanCache(T asset);

    /// <summary>Converts a record into a cache entry. Returns null if that fails, which is logged.</summary>
    byte[]? Serialize(T asset);

    /// <summary>Converts a cache entry into a stub. Returns null if that fails.</summary>
    T? Deserialize(byte[] bytes);
}

/// <summary>Stores the cache entries. Failures throw no exceptions: an unreadable entry is a miss, and a failed write is logged.</summary>
public interface IAssetCacheProvider
{
    void Register<T>(IAssetCacheCodec<T> codec) where T : class;
    bool TryGetCodec<T>([NotNullWhen(true)] out IAssetCacheCodec<T>? codec) where T : class;
    Task<T?> TryLoadAsync<T>(AssetCacheKey key, CancellationToken token = default) where T : class;

    /// <summary>
    /// Writes a cache entry. The record is read before the method returns, so the caller may change or release it while the task runs.
    /// </summary>
    Task WriteAsync<T>(AssetCacheKey key, T asset, CancellationToken token = default) where T : class;

    /// <summary>Deletes all entries but these.</summary>
    Task GcAsync(IReadOnlyCollection<AssetCacheKey> aliveKeys, CancellationToken token = default);
}

/// <summary>A cache that stores nothing, used while the real one does not run.</summary>
public sealed class NoOpAssetCacheProvider : IAssetCacheProvider
{
    public void Register<T>(IAssetCacheCodec<T> codec) where T : class { }

    public bool TryGetCodec<T>([NotNullWhen(true)] out IAssetCacheCodec<T>? codec) where T : class
    {
        codec = null;
        return false;
    }

    public Task<T?> TryLoadAsync<T>(AssetCacheKey key, CancellationToken token = default) where T : class => Task.FromResult<T?>(null);
    public Task WriteAsync<T>(AssetCacheKey key, T asset, CancellationToken token = default) where T : class => Task.CompletedTask;
    public Task GcAsync(IReadOnlyCollection<AssetCacheKey> aliveKeys, CancellationToken token = default) => Task.CompletedTask;
}

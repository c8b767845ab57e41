using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.AssetSystem;

/// <summary>What the store has to know of a codec.</summary>
public interface IAssetCacheCodec
{
    Type AssetType { get; }

    /// <summary>Raise it when entries change their form: the old ones then miss, and are deleted.</summary>
    int Version { get; }

    /// <summary>With its dot.</summary>
    string FileExtension { get; }
}

/// <summary>Turns one class of record into an entry of the cache, and an entry into a stub of that class.</summary>
public interface IAssetCacheCodec<T> : IAssetCacheCodec where T : class
{
    /// <summary>No key for a file that is missing or empty.</summary>
    Task<AssetCacheKey> ComputeKeyAsync(IPackageFile file, CancellationToken token = default);
    bool CanCache(T asset);

    /// <summary>Null, with a line in the log, if it fails.</summary>
    byte[]? Serialize(T asset);

    /// <inheritdoc cref="Serialize"/>
    T? Deserialize(byte[] bytes);
}

/// <summary>Keeps the entries. It never fails: what cannot be read is a miss, and what cannot be written a line in the log.</summary>
public interface IAssetCacheProvider
{
    void Register<T>(IAssetCacheCodec<T> codec) where T : class;
    bool TryGetCodec<T>([NotNullWhen(true)] out IAssetCacheCodec<T>? codec) where T : class;
    Task<T?> TryLoadAsync<T>(AssetCacheKey key, CancellationToken token = default) where T : class;

    /// <summary>Does not need the record any more when it returns its task.</summary>
    Task WriteAsync<T>(AssetCacheKey key, T asset, CancellationToken token = default) where T : class;

    /// <summary>Deletes all entries but these.</summary>
    Task GcAsync(IReadOnlyCollection<AssetCacheKey> aliveKeys, CancellationToken token = default);
}

/// <summary>Stands in until the cache has started.</summary>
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

namespace Vantrel.Core.AssetSystem;

/// <summary>Where a resource comes from that is loaded on demand: a bundle, or a file of the player's.</summary>
public interface IDynamicResourceSource<T> where T : EngineObject
{
    /// <summary>Null if there is nothing.</summary>
    Task<IDynamicResourceLease<T>?> LoadAsync();
}

/// <summary>Disposed of when the resource is no longer needed.</summary>
public interface IDynamicResourceLease<out T> : IDisposable where T : EngineObject
{
    T Asset { get; }
}

/// <summary>What lists say about a resource that has not been loaded.</summary>
public abstract class DynamicResourceDescription;

/// <summary>
/// One of many things a player can choose from, like a camouflage: its description is always there, the thing itself only
/// while somebody needs it.
/// </summary>
public sealed class DynamicResourceProxy<T, U> where T : EngineObject where U : DynamicResourceDescription
{
    private readonly IDynamicResourceSource<T>? _source;
    private readonly U _description;
    private T? _resource;
    private IDynamicResourceLease<T>? _lease;
    private Task<T?>? _loading;

    /// <summary>Raised by every release, so that a load from before knows that nobody waits for it.</summary>
    private int _generation;

    public DynamicResourceProxy(IDynamicResourceSource<T> source, U description)
    {
        _source = source;
        _description = description;
    }

    /// <summary>For the main asset of a bundle.</summary>
    public DynamicResourceProxy(string loadAssetName, U description) : this(new BundleResourceSource<T>(loadAssetName), description) { }

    /// <summary>For something that is there anyway and stays.</summary>
    public DynamicResourceProxy(T referResource, U description)
    {
        _resource = referResource;
        _description = description;
    }

    public U GetDescription() => _description;
    public bool HasLoaded() => _resource is not null;

    /// <summary>All who ask at the same time share one load. After a failure the next one tries again.</summary>
    public Task<T?> AsyncLoadAsset()
    {
        if (_resource is not null || _source is null)
            return Task.FromResult(_resource);
        if (_loading is null or { IsCompleted: true })
            _loading = LoadAsync(_source, _generation);
        return _loading;
    }

    /// <summary>Gives the resource back. A load that still runs is given back when it ends.</summary>
    public void Release()
    {
        if (_source is null)
            return;

        _generation++;
        _loading = null;
        _resource = null;
        _lease?.Dispose();
        _lease = null;
    }

    private async Task<T?> LoadAsync(IDynamicResourceSource<T> source, int generation)
    {
        IDynamicResourceLease<T>? lease = await source.LoadAsync();
        if (generation != _generation)
        {
            lease?.Dispose();
            return null;
        }

        _lease = lease;
        return _resource = lease?.Asset;
    }
}

namespace Vantrel.Core.AssetSystem;

/// <summary>The source of a resource that is loaded on demand: a bundle, or a file of the player.</summary>
public interface IDynamicResourceSource<T> where T : EngineObject
{
    /// <summary>Loads the resource. Null if that fails.</summary>
    Task<IDynamicResourceLease<T>?> LoadAsync();
}

/// <summary>Keeps a resource loaded until it is disposed of.</summary>
public interface IDynamicResourceLease<out T> : IDisposable where T : EngineObject
{
    T Asset { get; }
}

/// <summary>Describes a resource in lists, without loading it.</summary>
public abstract class DynamicResourceDescription;

/// <summary>
/// A resource that a player can choose from a list, such as a camouflage. The description is always in memory, the resource itself usually
/// only while it is needed.
/// </summary>
public sealed class DynamicResourceProxy<T, U> where T : EngineObject where U : DynamicResourceDescription
{
    private readonly IDynamicResourceSource<T>? _source;
    private readonly U _description;
    private T? _resource;
    private IDynamicResourceLease<T>? _lease;
    private Task<T?>? _loading;

    /// <summary>Generation counter, raised by every release: a load that began earlier is outdated.</summary>
    private int _generation;

    public DynamicResourceProxy(IDynamicResourceSource<T> source, U description)
    {
        _source = source;
        _description = description;
    }

    /// <summary>Creates a proxy for the main asset of a bundle.</summary>
    public DynamicResourceProxy(string loadAssetName, U description) : this(new BundleResourceSource<T>(loadAssetName), description) { }

    /// <summary>Creates a proxy for a resource that is loaded already, and never released.</summary>
    public DynamicResourceProxy(T referResource, U description)
    {
        _resource = referResource;
        _description = description;
    }

    public U GetDescription() => _description;
    public bool HasLoaded() => _resource is not null;

    /// <summary>Loads the resource if necessary. Concurrent callers share one load; after a failure the next caller tries again.</summary>
    public Task<T?> AsyncLoadAsset()
    {
        if (_resource is not null || _source is null)
            return Task.FromResult(_resource);
        if (_loading is null or { IsCompleted: true })
            _loading = LoadAsync(_source, _generation);
        return _loading;
    }

    /// <summary>Releases the resource. A load still in progress is released when it completes.</summary>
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

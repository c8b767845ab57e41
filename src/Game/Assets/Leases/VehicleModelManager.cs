namespace Vantrel.Core.AssetSystem;

/// <summary>Caches the models of vehicles, at most until the next map. If memory runs short, unused ones are dropped sooner.</summary>
public sealed class VehicleModelManager : RefCountedCacheManager<VehicleModelManager, IAssetHandle<SceneObject>>
{
    private const int MaxRounds = 8;

    private readonly Dictionary<string, Task> _inFlight = [];

    protected override float UnloadDelay => (MemoryPressureManager.IsValid ? MemoryPressureManager.Instance.Level : MemoryPressureLevel.Normal) switch
    {
        MemoryPressureLevel.Elevated => 60,
        MemoryPressureLevel.High => 20,
        MemoryPressureLevel.Critical => 5,
        _ => float.MaxValue
    };

    /// <summary>
    /// Acquires a model: <c>lease.Data.Asset</c> is the template. A caller that makes a copy passes the lease to its
    /// <see cref="VehicleModelRef"/>, others dispose of it. Null if it cannot be loaded; the log has the reason.
    /// </summary>
    /// <param name="highPriority">For the player's own vehicle.</param>
    public async Task<CacheLease<IAssetHandle<SceneObject>>?> AcquireAsync(string bundleName, bool highPriority)
    {
        if (TryAcquire(bundleName) is { } known)
            return known;

        // Retry: a load may fail for a passing reason, and the cache may be cleared before this caller continues.
        for (int round = 0; round < MaxRounds; round++)
        {
            if (!_inFlight.TryGetValue(bundleName, out Task? loading) && (loading = LoadAsync(bundleName, highPriority)) is { IsCompleted: false })
                _inFlight.Add(bundleName, loading);
            await loading;
            if (TryAcquire(bundleName) is { } loaded)
                return loaded;
        }

        ResourceLog.Error($"VehicleModelManager.AcquireAsync gave up on {bundleName} after {MaxRounds} attempts");
        return null;
    }

    /// <summary>Whether the model is loaded, or still loading.</summary>
    public override bool IsResident(string key) => base.IsResident(key) || _inFlight.ContainsKey(key);

    protected override void Unload(IAssetHandle<SceneObject> data)
    {
        data.Dispose();
        if (MemoryPressureManager.IsValid)
            MemoryPressureManager.Instance.RequestUnusedAssetSweep();
    }

    private async Task LoadAsync(string bundleName, bool highPriority)
    {
        try
        {
            IAssetHandle<SceneObject>? model = await AssetSys.Scheduler!.LoadAssetAsync<SceneObject>(bundleName, new LoadOptions
            {
                Priority = highPriority ? LoadPriority.High : LoadPriority.Normal,
                RetentionOverride = Retention.Immediate,
                BypassFrameBudget = highPriority
            });
            if (model is null)
                ResourceLog.Error($"Failed to load vehicle model bundle {bundleName}");
            else
                Add(bundleName, model);
        }
        finally
        {
            _inFlight.Remove(bundleName);
        }
    }
}

/// <summary>Attached to a copy of a vehicle's model. Disposes of the lease when the copy is destroyed.</summary>
public sealed class VehicleModelRef : SceneComponent
{
    // The object's token is cancelled when the copy is destroyed, even if it was never active.
    public void Init(CacheLease<IAssetHandle<SceneObject>> lease) => Object.Token.Register(lease.Dispose);
}

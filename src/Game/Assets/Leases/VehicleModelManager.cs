namespace Vantrel.Core.AssetSystem;

/// <summary>
/// The models that vehicles are copied from, each loaded once. They stay for the next battle as long as there is memory
/// enough.
/// </summary>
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
    /// Lends a model: <c>lease.Data.Asset</c> is the template. Whoever makes a copy hands the lease to its
    /// <see cref="VehicleModelRef"/>, everybody else disposes of it. Null if it cannot be loaded; the log says why.
    /// </summary>
    /// <param name="highPriority">For the player's own vehicle.</param>
    public async Task<CacheLease<IAssetHandle<SceneObject>>?> AcquireAsync(string bundleName, bool highPriority)
    {
        if (TryAcquire(bundleName) is { } known)
            return known;

        // A load may fail for a passing reason, and what it brought may be cleared before the waiting goes on.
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

    /// <summary>Also true for a model that is on its way.</summary>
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

/// <summary>Sits on a copy of a vehicle's model, and gives the model back when the copy goes.</summary>
public sealed class VehicleModelRef : SceneComponent
{
    // The token hears of it even if the copy was never active.
    public void Init(CacheLease<IAssetHandle<SceneObject>> lease) => Object.Token.Register(lease.Dispose);
}

using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>All available effects, by their names.</summary>
/// <param name="instanceRoot">Parent of the idle instances.</param>
public sealed class SpawnCatalog(Transform instanceRoot)
{
    private readonly Dictionary<string, SpawnPool> _pools = [];

    public int Count => _pools.Count;
    public IReadOnlyCollection<SpawnPool> Pools => _pools.Values;

    /// <summary>Adds an effect that needs no pack.</summary>
    public void RegisterBuiltIn(SpawnRes res)
    {
        if (res.spawnObject is null)
        {
            GameLog.Error(LogModule.System, $"Failed to add spawn res {res.spawnName} ({res.comment}) due to null spawn object");
            return;
        }

        var pool = new SpawnPool(null, new SpawnResMeta(res.spawnName, res.instanceCount, res.lifeTime), instanceRoot);
        if (_pools.TryAdd(res.spawnName, pool))
            pool.Resolve(res.spawnObject);
        else
            GameLog.Info(LogModule.System, $"Duplicate key naming! {res.spawnName}");
    }

    /// <summary>Adds the effects of a pack, which is loaded when one of them is needed.</summary>
    public void RegisterPack(DynamicResourceProxy<PoolResource, PoolResourceDescription> pack)
    {
        foreach (SpawnResMeta meta in pack.GetDescription().spawns)
        {
            if (string.IsNullOrEmpty(meta.spawnName))
                continue;

            if (!_pools.TryGetValue(meta.spawnName, out SpawnPool? known))
                _pools.Add(meta.spawnName, new SpawnPool(pack, meta, instanceRoot));
            else if (known.Owner != pack)
                known.AddFallback(pack, meta);
        }
    }

    public bool TryGet(string key, [NotNullWhen(true)] out SpawnPool? pool) => _pools.TryGetValue(key, out pool);
    public bool Contains(string key) => _pools.ContainsKey(key);

    /// <summary>Passes an effect to the next pack that has it. Without one, the effect is removed.</summary>
    public bool AdvanceOwner(SpawnPool pool)
    {
        if (pool.AdvanceOwner())
            return true;

        _pools.Remove(pool.Key);
        return false;
    }

    public void Clear()
    {
        foreach (SpawnPool pool in _pools.Values)
            pool.DestroyInstances();
        _pools.Clear();
    }
}

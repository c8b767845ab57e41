/*
 * Moves effect packs in and out of memory for the pools in the catalog. A request loads the pack
 * that owns the pool; the result gives templates to that pack's pools and asks the pump for spare
 * instances. Keys that the pack did not provide pass to their next owner, which is requested in
 * turn. Releasing runs the other way: instances and templates go first, then the pack. Reset has
 * to run while the catalog still holds its pools, because they are found through it.
 */
using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

using PoolPack = DynamicResourceProxy<PoolResource, PoolResourceDescription>;

/// <summary>Loads packs of effects when one of their effects is needed, and unloads them again.</summary>
public sealed class PoolResourceResidency(SpawnCatalog catalog, SpawnPrewarmPump pump)
{
    private readonly HashSet<PoolPack> _resident = [];
    /// <summary>
    /// A pack stays in here from its request until its load ends or a reset, so repeated requests
    /// start one load.
    /// </summary>
    private readonly HashSet<PoolPack> _loading = [];
    private readonly HashSet<PoolPack> _busy = [];
    private readonly HashSet<PoolPack> _releasing = [];

    /// <summary>Incremented by each reset, so that older loads are dropped.</summary>
    private int _generation;

    public int ResidentPackCount => _resident.Count;

    /// <summary>Starts loading the effect's pack, if necessary.</summary>
    public void Request(SpawnPool pool)
    {
        if (!pool.IsResolved && pool.Owner is { } pack && _loading.Add(pack))
            LoadAsync(pack, _generation).Forget($"Loading the effects of {pack.GetDescription().displayName}");
    }

    /// <summary>Unloads packs without visible effects that have not been used for this long.</summary>
    public void ReleaseIdle(float idleSeconds)
    {
        _busy.Clear();
        _releasing.Clear();
        float now = GameTime.Now;
        foreach (SpawnPool pool in catalog.Pools)
        {
            if (!pool.IsResolved || pool.Owner is not { } pack)
                continue;

            // One visible or recently used effect keeps its whole pack. With a limit of 30, a pack
            // whose effects were last used 40 and 10 seconds ago lands in both sets, and the
            // subtraction below spares it.
            bool isIdle = pool.ActiveCount == 0 && now - pool.LastUseTime >= idleSeconds;
            (isIdle ? _releasing : _busy).Add(pack);
        }

        _releasing.ExceptWith(_busy);
        ReleasePacks();
    }

    public void ReleaseAll()
    {
        _releasing.Clear();
        _releasing.UnionWith(_resident);
        ReleasePacks();
    }

    public void Reset()
    {
        _generation++;
        // Unfinished loads are not in _resident, so ReleaseAll would miss their packs.
        foreach (PoolPack pack in _loading)
            pack.Release();
        _loading.Clear();
        ReleaseAll();
    }

    private async Task LoadAsync(PoolPack pack, int generation)
    {
        try
        {
            PoolResource? effects = await pack.AsyncLoadAsset();
            if (generation != _generation)
                return;

            if (effects is null)
            {
                GameLog.Error(LogModule.System, $"Failed to load VFX pack {pack.GetDescription().displayName}");
                AdvanceStrandedKeys(pack, "its pack failed to load");
                return;
            }

            _resident.Add(pack);
            foreach (SpawnRes effect in effects.spawnReses)
                ApplySpawnRes(pack, effect);
            AdvanceStrandedKeys(pack, "its pack does not carry the key");
        }
        finally
        {
            // After a reset the entry may belong to a newer load of the same pack, which an older
            // load must not remove.
            if (generation == _generation)
                _loading.Remove(pack);
        }
    }

    private void ApplySpawnRes(PoolPack pack, SpawnRes res)
    {
        // A pack may carry a key that another pack owns; only the owner may supply the template.
        if (!catalog.TryGet(res.spawnName, out SpawnPool? pool) || pool.Owner != pack || pool.IsResolved)
            return;

        if (res.spawnObject is null)
        {
            GameLog.Error(LogModule.System, $"Failed to add spawn res {res.spawnName} ({res.comment}) due to null spawn object");
            AdvanceOwner(pool, "its pack has no prefab for the key");
            return;
        }

        // The pump discards unresolved pools, so the template has to be set before it reaches this
        // one.
        pool.Resolve(res.spawnObject);
        pump.Request(pool, res.instanceCount);
    }

    /// <summary>Hands the effects that a pack has failed to provide to the next pack that has them.</summary>
    private void AdvanceStrandedKeys(PoolPack pack, string reason)
    {
        // Works on a copy, since AdvanceOwner may remove the pool from the catalog during the
        // loop.
        foreach (SpawnPool pool in catalog.Pools.Where(pool => pool.Owner == pack && !pool.IsResolved).ToArray())
            AdvanceOwner(pool, reason);
    }

    private void AdvanceOwner(SpawnPool pool, string reason)
    {
        if (catalog.AdvanceOwner(pool))
        {
            GameLog.Error(LogModule.System, $"Spawn key {pool.Key} moved to pack {pool.Owner!.GetDescription().displayName}: {reason}");
            // Starts nothing if the next pack is already loading; that load finds the key under
            // its new owner when it finishes.
            Request(pool);
        }
        else
        {
            GameLog.Error(LogModule.System, $"Dropped spawn key {pool.Key}: {reason} and no other pack advertises it");
        }
    }

    private void ReleasePacks()
    {
        if (_releasing.Count == 0)
            return;

        // Clearing the template also makes the next spawn of the effect request its pack again.
        foreach (SpawnPool pool in catalog.Pools)
        {
            if (pool.IsResolved && pool.Owner is { } owner && _releasing.Contains(owner))
                pool.Unresolve();
        }

        foreach (PoolPack pack in _releasing)
        {
            pack.Release();
            GameLog.Info(LogModule.System, $"Released VFX pack {pack.GetDescription().displayName}");
        }

        _resident.ExceptWith(_releasing);
        _releasing.Clear();
    }
}

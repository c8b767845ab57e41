using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

using PoolPack = DynamicResourceProxy<PoolResource, PoolResourceDescription>;

/// <summary>The instances of one effect: the visible ones, and the idle ones that will be reused.</summary>
public sealed class SpawnPool(PoolPack? owner, SpawnResMeta meta, Transform root)
{
    /// <summary>New instances are made far below the map.</summary>
    public static readonly Vector3 HiddenPosition = new(0, -1000, 0);

    private readonly Queue<Fallback> _fallbacks = new();
    private readonly HashSet<SceneObject> _active = [];
    private readonly Queue<SceneObject> _idle = new();
    private readonly Dictionary<SceneObject, float> _recycleTimeMap = [];
    private readonly Dictionary<SceneObject, long> _spawnOrderMap = [];
    private long _spawnOrderCounter;

    /// <summary>The name by which callers request the effect.</summary>
    public string Key { get; } = meta.spawnName;
    public SpawnResMeta Meta { get; private set; } = meta;

    /// <summary>The pack that the effect comes from; null for a built-in effect.</summary>
    public PoolPack? Owner { get; private set; } = owner;

    /// <summary>The template of the instances; null while the pack is not loaded.</summary>
    public SceneObject? Prefab { get; private set; }
    public float LastUseTime { get; private set; } = GameTime.Now;

    /// <summary>Number of instances queued for creation in advance.</summary>
    public int PendingCreateCount { get; set; }
    public bool IsQueuedForPrewarm { get; set; }

    public bool IsResolved => Prefab is not null;
    public int ActiveCount => _active.Count;
    public int IdleCount => _idle.Count;
    public int FallbackCount => _fallbacks.Count;

    /// <summary>Sets the template. It is deactivated, so that its copies start inactive.</summary>
    public void Resolve(SceneObject template)
    {
        template.Active = false;
        Prefab = template;
        LastUseTime = GameTime.Now;
    }

    public void Unresolve()
    {
        DestroyInstances();
        Prefab = null;
    }

    /// <summary>Adds another pack with the same effect, which is used if this one fails.</summary>
    public void AddFallback(PoolPack owner, SpawnResMeta meta) => _fallbacks.Enqueue(new Fallback(owner, meta));

    /// <summary>Hands the effect to the next pack. False if there is none.</summary>
    public bool AdvanceOwner()
    {
        if (!_fallbacks.TryDequeue(out Fallback next))
            return false;

        (Owner, Meta) = (next.Owner, next.Meta);
        return true;
    }

    /// <param name="position">In the world.</param>
    /// <param name="eulerDegrees">In the world.</param>
    /// <param name="maxActiveCount">Maximum number of active instances, if the oldest may be removed.</param>
    /// <param name="recycleOldest">Whether the oldest may be removed.</param>
    public SceneObject Spawn(Vector3 position, Vector3 eulerDegrees, int maxActiveCount, bool recycleOldest)
    {
        LastUseTime = GameTime.Now;
        if (_idle.Count == 0)
            AddInstance(Scene.Instantiate(Prefab!, HiddenPosition, Quaternion.Identity));

        SceneObject instance = _idle.Dequeue();
        instance.Transform.SetPose(position, Turn.Euler(eulerDegrees));
        instance.Active = true;
        instance.Get<PoolItemComponent>()!.OnCreate();
        _active.Add(instance);
        _spawnOrderMap[instance] = ++_spawnOrderCounter;
        if (Meta.lifeTime != 0)
            _recycleTimeMap[instance] = GameTime.Now + Meta.lifeTime;
        if (recycleOldest && _active.Count > maxActiveCount)
            RecycleOldest();
        return instance;
    }

    /// <summary>Takes an instance back into the pool. Ignores one that is not active.</summary>
    public void Recycle(SceneObject? instance)
    {
        if (instance is null || !_active.Remove(instance))
            return;

        _recycleTimeMap.Remove(instance);
        _spawnOrderMap.Remove(instance);

        // The instance may have been removed together with the object that it was attached to.
        if (!instance.Exists())
            return;

        instance.Get<PoolItemComponent>()?.OnRecycle();
        instance.Active = false;
        instance.Transform.SetParent(root);
        _idle.Enqueue(instance);
    }

    public void RecycleOldest()
    {
        if (_spawnOrderMap.Count > 0)
            Recycle(_spawnOrderMap.MinBy(static spawned => spawned.Value).Key);
    }

    /// <summary>Takes the instances back whose lifetime has ended.</summary>
    /// <param name="now">Game time up to which lifetimes have ended.</param>
    /// <param name="scratch">A list for temporary use, which several pools share.</param>
    public void RecycleExpired(float now, List<SceneObject> scratch)
    {
        if (Meta.lifeTime == 0 || _recycleTimeMap.Count == 0)
            return;

        scratch.Clear();
        foreach ((SceneObject instance, float end) in _recycleTimeMap)
        {
            if (end <= now)
                scratch.Add(instance);
        }

        foreach (SceneObject instance in scratch)
            Recycle(instance);
    }

    /// <summary>Removes the present particles of all active instances, without stopping the emission.</summary>
    public void ClearParticles()
    {
        foreach (SceneObject instance in _active)
        {
            if (instance.Exists())
                instance.Get<PoolItemComponent>()!.ClearParticles();
        }
    }

    public void AddInstance(SceneObject instance)
    {
        (instance.Get<PoolItemComponent>() ?? instance.Add<PoolItemComponent>()).Init();
        instance.Transform.SetParent(root);
        instance.Active = false;
        _idle.Enqueue(instance);
    }

    /// <summary>Creates idle instances in advance, as many in each frame as its time budget allows.</summary>
    public async Task CreateInstancesAsync(int count)
    {
        SceneObject? template = Prefab;
        for (int i = 0; i < count; i++)
        {
            await FrameBudget.ThrottleAsync(root.Object.Token);

            // The effect has been released, or taken over by another pack.
            if (template is null || Prefab != template)
                return;
            AddInstance(Scene.Instantiate(template, HiddenPosition, Quaternion.Identity));
        }
    }

    public void DestroyInstances()
    {
        foreach (SceneObject instance in _active)
            SceneNodeManager.ObjectDestroy(instance);
        foreach (SceneObject instance in _idle)
            SceneNodeManager.ObjectDestroy(instance);
        _active.Clear();
        _idle.Clear();
        _recycleTimeMap.Clear();
        _spawnOrderMap.Clear();
        PendingCreateCount = 0;
    }

    private readonly record struct Fallback(PoolPack Owner, SpawnResMeta Meta);
}

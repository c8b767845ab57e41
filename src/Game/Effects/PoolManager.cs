using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>
/// Shows effects: muzzle flashes, hits, smoke, fire. Callers get a pooled instance by its name, and return it by the same
/// name, unless it has a lifetime of its own.
/// </summary>
public sealed class PoolManager : SceneListener
{
    /// <summary>Effect packs that have been unused for this long may be unloaded when memory runs short.</summary>
    public const float PressureIdleSeconds = 30;

    private const string Template = "poolmanager.utiltiy";

    private static readonly HashSet<string> ReportedSpawnErrors = [];
    private static readonly HashSet<string> PendingWarmKeys = [];
    private static PoolManager? _instance;

    /// <summary>The game in which the manager is being created right now.</summary>
    private static SceneHost? _creatingIn;

    /// <summary>The game in which effects were requested while there was no manager.</summary>
    private static SceneHost? _warmedIn;

    /// <summary>The game in which the manager was created. If it is missing there, it has been destroyed.</summary>
    private static SceneHost? _createdIn;
    private static bool _reportedDestroyed;

    /// <summary>Effects that are always there, whatever packs are installed.</summary>
    public List<PoolResource> defaultPoolResources = [];

    private readonly List<SceneObject> _expiredScratch = [];
    private SpawnCatalog _catalog = null!;
    private SpawnPrewarmPump _pump = null!;
    private PoolResourceResidency _residency = null!;

    public static PoolManager? Instance => _instance is { IsGone: false } living ? living : null;

    /// <summary>Maximum number of visible instances of an effect whose oldest one may be removed. Set by the graphics settings.</summary>
    public static int MaxInstanceCount { get; set; } = 15;

    public static bool IsPrewarmPending => Instance?._pump.IsRunning ?? false;
    public static SpawnCatalog? Catalog => Instance?._catalog;
    public static int ResidentPackCount => Instance?._residency.ResidentPackCount ?? 0;

    public bool isInitialized { get; private set; }

    /// <summary>Creates the manager, unless it exists.</summary>
    public static void Initialize()
    {
        if (_creatingIn == SceneHost.Current || Instance is not null)
            return;

        _creatingIn = SceneHost.Current;
        SimpleResourceManager.Instance.InstantiatePersistent(Template, static holder =>
        {
            _creatingIn = null;
            if (holder is null)
                return;

            holder.KeepAcrossScenes();
            holder.Get<PoolManager>()!.Init();
        });
    }

    /// <summary>False if effects cannot be shown. Logs once if the manager has been destroyed.</summary>
    public static bool IsAlive()
    {
        if (Instance is not null)
            return true;

        if (_createdIn == SceneHost.Current && !_reportedDestroyed)
        {
            _reportedDestroyed = true;
            GameLog.Error(LogModule.System, "PoolManager was destroyed and never re-created — every pooled spawn is dropped from here on");
        }

        return false;
    }

    public static bool HasObject(string key) => IsAlive() && _instance!._catalog.Contains(key);

    /// <summary>Shows an effect. Null if there is none of this name, if its pack is still being loaded, or if the manager does not exist.</summary>
    /// <param name="key">The name of the effect.</param>
    /// <param name="position">In the world.</param>
    /// <param name="eulerAngles">In the world, in degrees.</param>
    /// <param name="recycleOldest">Whether to remove the oldest instance at the limit.</param>
    public static SceneObject? CreateObject(string key, Vector3 position, Vector3 eulerAngles = default, bool recycleOldest = true)
    {
        if (string.IsNullOrEmpty(key) || !IsAlive() || !_instance!._catalog.TryGet(key, out SpawnPool? pool))
            return null;

        if (!pool.IsResolved)
        {
            _instance._residency.Request(pool);
            return null;
        }

        SceneObject instance = pool.Spawn(position, eulerAngles, MaxInstanceCount, recycleOldest);
        _instance._pump.RequestTopUp(pool);
        return instance;
    }

    /// <summary>Shows the first of several effects that exists.</summary>
    /// <param name="key">Name of the effect to show if none of <paramref name="overrideKeys"/> exists.</param>
    /// <param name="overrideKeys">In order of preference; may be empty.</param>
    /// <param name="position">In the world.</param>
    /// <param name="eulerAngles">In the world, in degrees.</param>
    /// <param name="usedKey">The name of the effect that was chosen. The instance is returned by it.</param>
    /// <param name="recycleOldest">Whether to remove the oldest instance at the limit. It may belong to a shell that still flies.</param>
    public static SceneObject? CreateObject(
        string key, IReadOnlyList<string> overrideKeys, Vector3 position, Vector3 eulerAngles, out string usedKey, bool recycleOldest = true)
    {
        usedKey = overrideKeys.FirstOrDefault(HasObject) ?? key;
        return CreateObject(usedKey, position, eulerAngles, recycleOldest);
    }

    /// <summary>Returns an effect to its pool. Does nothing if the pools have been removed first, as may happen at the end of the game.</summary>
    public static void RecycleObject(string key, SceneObject? instance)
    {
        if (instance is not null && Instance is not null && _instance!._catalog.TryGet(key, out SpawnPool? pool))
            pool.Recycle(instance);
    }

    /// <summary>Removes flashes, smoke and dust after a jump in a replay.</summary>
    public static void ClearEffects()
    {
        if (!IsAlive())
            return;

        foreach (SpawnPool pool in _instance!._catalog.Pools)
        {
            pool.RecycleExpired(float.PositiveInfinity, _instance._expiredScratch);
            pool.ClearParticles();
        }
    }

    /// <summary>Starts to load an effect that will be needed soon.</summary>
    public static void Warm(string? key)
    {
        if (string.IsNullOrEmpty(key))
            return;

        if (!IsAlive())
        {
            // Requests of an earlier game in this process are dropped.
            if (_warmedIn != SceneHost.Current)
                PendingWarmKeys.Clear();
            _warmedIn = SceneHost.Current;
            PendingWarmKeys.Add(key);
        }
        else if (_instance!._catalog.TryGet(key, out SpawnPool? pool))
            _instance._residency.Request(pool);
    }

    public static void Warm(IReadOnlyList<string>? keys)
    {
        foreach (string key in keys ?? [])
            Warm(key);
    }

    /// <summary>Destroys all instances and unloads all packs. They are loaded again when they are needed.</summary>
    public static void ClearPools()
    {
        if (!IsAlive())
            return;

        _instance!._residency.Reset();
        _instance._pump.Reset();
        _instance._catalog.Clear();
        _instance.RegisterCatalog();
    }

    /// <summary>Whether an effect fails for the first time, so that each failing effect is reported once.</summary>
    public static bool ShouldReportSpawnError(string key) => ReportedSpawnErrors.Add(key);

    /// <summary>Registers the built-in effects, and those of the chosen pack and the default packs.</summary>
    public void Init()
    {
        _instance = this;
        _createdIn = SceneHost.Current;
        _reportedDestroyed = false;
        ReportedSpawnErrors.Clear();
        RegisterCatalog();
        if (_warmedIn == SceneHost.Current)
            Warm([.. PendingWarmKeys]);
        PendingWarmKeys.Clear();
    }

    protected override void OnCreated()
    {
        _catalog = new SpawnCatalog(Transform);
        _pump = new SpawnPrewarmPump();
        _residency = new PoolResourceResidency(_catalog, _pump);
        Listen(QuarterTickManager.Instance.OnTickEvent, OnTick);
        Listen<MemoryPressureLevelChangedEvent>(OnMemoryPressureChanged);
    }

    private void RegisterCatalog()
    {
        foreach (SpawnRes effect in defaultPoolResources.SelectMany(static pack => pack.spawnReses))
            _catalog.RegisterBuiltIn(effect);

        // The chosen pack comes first; the default packs provide the effects that it lacks.
        ExternalPoolResourceManager packs = ExternalPoolResourceManager.Instance;
        foreach (DynamicResourceProxy<PoolResource, PoolResourceDescription> pack in packs.GetCurrentPools())
            _catalog.RegisterPack(pack);
        foreach (DynamicResourceProxy<PoolResource, PoolResourceDescription> pack in packs.GetDefaultPools())
            _catalog.RegisterPack(pack);
        isInitialized = true;
    }

    private void OnTick(float interval)
    {
        foreach (SpawnPool pool in _catalog.Pools)
            pool.RecycleExpired(GameTime.Now, _expiredScratch);
    }

    private void OnMemoryPressureChanged(MemoryPressureLevelChangedEvent change)
    {
        if (change.level >= MemoryPressureLevel.High && change.level > change.previous)
            _residency.ReleaseIdle(PressureIdleSeconds);
    }
}

using Window = Vantrel.Core.GameMainInternalDamageReplayUIComponent;

namespace Vantrel.Core;

/// <summary>A copy of a unit's plates and modules, for damage replays.</summary>
public sealed class DamageReplayCache : IRecyable
{
    /// <summary>The copies of plates and modules, in the order of the unit's own lists.</summary>
    public readonly List<DamageReplayInternalModule> hitBoxes = [], internalModules = [];

    /// <summary>The state in which each module was last highlighted, by the module's index.</summary>
    public readonly Dictionary<long, InternalModuleState> outlineModuleState = [];

    public SceneObject root = null!;
    public BaseInitSystem initSystem = null!;
    public float lastPlayTime;
    public bool isLocalPlayerKnockDown, hasHitBoxAppearance;

    /// <summary>Counts reuses, so that tasks that wait for a copy notice when it serves another unit.</summary>
    [field: KeepOnRecycle("A copy that waits must see that this is another life.")]
    public int Generation { get; private set; }

    public void OnRecycled()
    {
        hitBoxes.Clear();
        internalModules.Clear();
        outlineModuleState.Clear();
        (root, initSystem, lastPlayTime, isLocalPlayerKnockDown, hasHitBoxAppearance) = (null!, null!, 0, false, false);
        Generation++;
    }
}

/// <summary>Keeps a copy of each unit in recent replays, and sets its materials.</summary>
public sealed class DamageReplayCacheManager : IDisposable
{
    private const float SweepSeconds = 1, KeepSeconds = 10;

    private static readonly ShaderProperty START_TIME = ShaderProperty.Id("_StartTime"), BASE_COLOR = ShaderProperty.Id("_BaseColor"), FADE_DURATION = ShaderProperty.Id("_FadeDuration");

    private readonly Dictionary<BaseInitSystem, DamageReplayCache> _activeCaches = [];
    private float _cleanupTimer;

    public IReadOnlyCollection<DamageReplayCache> Caches => _activeCaches.Values;

    private static DamageReplayAssetManager Assets => DamageReplayAssetManager.Instance;

    /// <summary>Returns the copy of a unit, in the unit's current pose. Builds a new copy if necessary.</summary>
    public DamageReplayCache GetOrCreateCache(BaseInitSystem unit, IReadOnlyList<InternalModule> modules, IReadOnlyList<HitBox> hitBoxes, bool isLocalPlayerKnockDown)
    {
        if (_activeCaches.TryGetValue(unit, out DamageReplayCache? cache) && (cache.internalModules.Count != modules.Count || cache.hitBoxes.Count != hitBoxes.Count))
        {
            ReleaseCache(cache);
            cache = null;
        }

        cache ??= _activeCaches[unit] = Build(unit, modules, hitBoxes);
        cache.isLocalPlayerKnockDown |= isLocalPlayerKnockDown;
        cache.lastPlayTime = DamageReplayClock.Now;
        cache.root.Active = true;
        FollowUnit(cache);
        return cache;
    }

    /// <summary>Places the modules. Those that the shot has damaged are highlighted when the replay reaches them.</summary>
    /// <returns>Number of crewmen, and of those out of action.</returns>
    public static (int Crew, int DestroyedCrew) UpdateModuleStates(
        DamageReplayCache cache, InternalModuleDamageInfo record, IReadOnlyList<InternalModule> modules, CancellationToken token)
    {
        int crew = 0, destroyedCrew = 0;
        for (int i = 0; i < modules.Count; i++)
        {
            (InternalModule module, DamageReplayInternalModule copy) = (modules[i], cache.internalModules[i]);
            if (!record.damageStateDict.TryGetValue((int)module.GetIndex(), out InternalModuleState state))
                state = module.Component?.GetModuleState() ?? InternalModuleState.Good;
            if (module.IsCrew)
                (crew, destroyedCrew) = (crew + 1, destroyedCrew + (state == InternalModuleState.Destroyed ? 1 : 0));

            int index = record.damagedModuleID.IndexOf((int)module.GetIndex());
            float delay = index < 0 ? Window.FOLLOW_BULLET_TIME :
                record.kernelDistance > 0 ? Window.FOLLOW_BULLET_TIME + Window.TimeAtKernelDistance(record, record.GetKernelModuleDistance(index + 1)) : 0;

            SyncFromOriginal(copy, module);
            ApplyMaterial(copy, Assets.internalModuleXRayMat, DamageReplayClock.Now + delay / 1000);
            copy.meshRenderer.Overrides.Set(BASE_COLOR, ColorOf(index < 0 ? state : InternalModuleState.Good));
            if (index >= 0)
                AsyncLoadOutlineMaterial(delay, cache, copy, state, token).Forget("Lighting a damaged module");
        }

        return (crew, destroyedCrew);
    }

    /// <param name="resetAppearance">
    /// Whether to show the plates in full again, for a shell that approaches. Otherwise they keep their look, and new ones are faded.
    /// </param>
    public static void UpdateHitBoxPositions(DamageReplayCache cache, IReadOnlyList<HitBox> hitBoxes, bool resetAppearance)
    {
        Material? material = resetAppearance ? Assets.hitBoxXRayMat : Assets.hitBoxFadeXRayMat;
        for (int i = 0; i < hitBoxes.Count; i++)
        {
            SyncFromOriginal(cache.hitBoxes[i], hitBoxes[i]);
            if (resetAppearance || !cache.hasHitBoxAppearance)
                ApplyMaterial(cache.hitBoxes[i], material, DamageReplayClock.Now - (material?.GetFloat(FADE_DURATION) ?? 0));
        }

        cache.hasHitBoxAppearance = true;
    }

    /// <summary>Called at the hit: fades the plates, and shows the modules behind them.</summary>
    public static void ApplyFadeMaterials(DamageReplayCache cache)
    {
        ShowModules(cache);
        foreach (DamageReplayInternalModule plate in cache.hitBoxes)
            ApplyMaterial(plate, Assets.hitBoxFadeXRayMat, DamageReplayClock.Now);
        cache.hasHitBoxAppearance = true;
    }

    public static void ShowModules(DamageReplayCache cache, bool isShown = true)
    {
        foreach (DamageReplayInternalModule copy in cache.internalModules)
            copy.Object.Active = isShown;
    }

    public void HideAllCaches()
    {
        foreach (DamageReplayCache cache in _activeCaches.Values)
            cache.root.Active = false;
    }

    public void OnUpdate(float dt)
    {
        _cleanupTimer += dt;
        bool isSweep = _cleanupTimer > SweepSeconds;
        if (isSweep)
            _cleanupTimer = 0;

        foreach (DamageReplayCache cache in _activeCaches.Values)
        {
            // The player's own copy stays on the wreck, where the killcam looks for it.
            if (cache is { isLocalPlayerKnockDown: true, initSystem.IsGone: false, root.Active: true })
                FollowUnit(cache);
            else if (isSweep && DamageReplayClock.Now - cache.lastPlayTime > KeepSeconds)
                ReleaseCache(cache);
        }
    }

    public void ReleaseCache(DamageReplayCache cache)
    {
        _activeCaches.Remove(cache.initSystem);
        if (DamageReplayAssetManager.IsValid)
        {
            foreach (DamageReplayInternalModule copy in cache.hitBoxes.Concat(cache.internalModules))
                Assets.ReleasePooledMesh(copy);
            Assets.ReleaseRoot(cache.root);
        }

        RecycleClassManager.Return(cache);
    }

    public void Dispose()
    {
        foreach (DamageReplayCache cache in _activeCaches.Values)
            ReleaseCache(cache);
    }

    private static DamageReplayCache Build(BaseInitSystem unit, IReadOnlyList<InternalModule> modules, IReadOnlyList<HitBox> hitBoxes)
    {
        DamageReplayCache cache = RecycleClassManager.Get<DamageReplayCache>();
        (cache.root, cache.initSystem) = (Assets.GetRoot(), unit);
        cache.internalModules.AddRange(modules.Select(module => Adopt(Assets.GetDamageReplayInternalModule(module), module)));
        cache.hitBoxes.AddRange(hitBoxes.Select(plate => Adopt(Assets.GetPooledMesh(null, layer: -1), plate)));
        ShowModules(cache, isShown: false);
        return cache;

        DamageReplayInternalModule Adopt(DamageReplayInternalModule copy, BaseArmorMono piece)
        {
            copy.Transform.SetParent(cache.root.Transform, keepWorldPose: false);
            copy.Transform.LocalScale = piece.Transform.Scale;
            return copy;
        }
    }

    private static void FollowUnit(DamageReplayCache cache)
    {
        Transform middle = cache.initSystem.GetBotPoint() ?? cache.initSystem.Body!;
        cache.root.Transform.SetPose(middle.Position, middle.Rotation);
    }

    /// <summary>Copies the pose and the current mesh: a rack shows only the shells that are left.</summary>
    private static void SyncFromOriginal(DamageReplayInternalModule copy, BaseArmorMono piece)
    {
        copy.Transform.SetPose(piece.Transform.Position, piece.Transform.Rotation);
        copy.meshRenderer.Mesh = piece.Object.Get<MeshRenderer>()?.Mesh;
    }

    private static void ApplyMaterial(DamageReplayInternalModule copy, Material? material, float startTime)
    {
        if (copy.meshRenderer.Material != material)
            copy.meshRenderer.Material = material;
        copy.meshRenderer.Overrides.Set(START_TIME, startTime);
    }

    /// <summary>Undamaged modules are faint, so that damaged ones can be seen behind them.</summary>
    private static Color ColorOf(InternalModuleState state) => InternalModule.GetModuleStateColor(state) with { A = state == InternalModuleState.Good ? 0.3f : 0.8f };

    /// <summary>Highlights a damaged module after a delay in milliseconds. If two shots damage it at once, the worse state is shown.</summary>
    private static async Task AsyncLoadOutlineMaterial(float delayTime, DamageReplayCache cache, DamageReplayInternalModule copy, InternalModuleState state, CancellationToken token)
    {
        (int life, long index) = (cache.Generation, copy.GetIndex());
        if (cache.outlineModuleState.TryGetValue(index, out InternalModuleState shown) && shown >= state)
            cache.outlineModuleState.Remove(index);

        await DamageReplayClock.Delay(delayTime / 1000, token);
        if (cache.Generation != life || cache.outlineModuleState.TryGetValue(index, out shown) && shown >= state)
            return;

        cache.outlineModuleState[index] = state;
        copy.meshRenderer.Material = Assets.internalModuleOutlineXRayMat;
        copy.meshRenderer.Overrides.Set(BASE_COLOR, ColorOf(state));
    }
}

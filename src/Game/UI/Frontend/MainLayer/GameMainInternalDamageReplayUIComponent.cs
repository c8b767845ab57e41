using Avalonia.Controls;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>
/// Hit replay: a small window that repeats hits in slow motion, with an X-ray view of the armour. One replay at a time controls the
/// camera; further hits on the same unit are shown without moving it.
/// </summary>
public sealed class GameMainInternalDamageReplayUIComponent : GameMainUIComponent, IUpdatable
{
    /// <summary>In milliseconds: duration of the shell's way inside the vehicle, and time that the window stays after the last fragment.</summary>
    public const int SCALE_FRAG_TIME = 2000, REPLAY_TAIL_TIME = 1000;

    /// <summary>Latest time after the hit at which a fragment can start, as a multiple of <see cref="SCALE_FRAG_TIME"/>.</summary>
    public const float SCALE_MAX_DISTANCE_SCALE = 1.25f;

    private const string CameraTemplate = "internalreplaycamera.prefab", DefaultVerdict = "DamageReplay";

    /// <summary>Maximum number of lines in the list, which must not be higher than the image. An explosion may damage half of all modules.</summary>
    private const int MaxRows = 9;

    /// <summary>Share of white added to the colours: pure red is unreadable on dark glass.</summary>
    private const float TintToWhite = 0.4f;

    private DamageReplayCameraController _camera = null!;
    private DamageReplayVFXController _vfx = null!;
    private UIPoolComponent _displayTextPool = null!, _dotPool = null!;
    private readonly Lifetime _replays = new();

    /// <summary>Content of the list: damaged modules of one unit, by name, from one or more hits.</summary>
    private readonly Dictionary<string, InternalModuleState> _damaged = [];
    private BaseInitSystem? _damagedUnit;

    /// <summary>ID of the last replay that took the camera. Earlier replays no longer control the camera.</summary>
    private int _replayGeneration;

    public static GameMainInternalDamageReplayUIComponent? Instance { get; private set; }
    public static PropValue<bool> IsReplaying { get; } = new(false);

    /// <summary>Whether the window is visible. The battle's message feed makes room for it.</summary>
    public static PropValue<bool> IsShown { get; } = new(false);

    /// <summary>Time from the start of the replay to the hit, in milliseconds.</summary>
    public static int FOLLOW_BULLET_TIME => GarageManager.IsValid && GarageManager.Instance.inGarage.Get() ? 1400 : 900;

    public static float REPLAY_TOTAL_TIME => FOLLOW_BULLET_TIME + SCALE_FRAG_TIME * SCALE_MAX_DISTANCE_SCALE + REPLAY_TAIL_TIME;

    public DamageReplayCacheManager CacheManager { get; } = new();

    private static MiscSetting Settings => CommonDataManager.Instance.GetMiscSetting();
    private static ELevelMoreMoreOption Level => CommonDataManager.Instance.GetBaseGraphic().EffectiveModuleDamageReplay;

    /// <summary>Time after the hit at which the replayed shell has covered a distance, in milliseconds.</summary>
    public static float TimeAtKernelDistance(InternalModuleDamageInfo record, float distance) =>
        record.kernelDistance > 0 ? Math.Clamp(distance / record.kernelDistance, 0, SCALE_MAX_DISTANCE_SCALE) * SCALE_FRAG_TIME : 0;

    public override void OnActivate()
    {
        Instance = this;
        DamageReplayClock.Reset();
        _replays.Begin();
        _camera = new DamageReplayCameraController();
        _dotPool = new UIPoolComponent(view.replayDotTemplate, isReparent: false);
        _displayTextPool = new UIPoolComponent(view.replayTemplate);
        _vfx = new DamageReplayVFXController(_dotPool);
        SetUpCameraAsync(_camera).Forget("The camera of damage replays");
    }

    public override void AddListeners()
    {
        Listen<InternalDamageReplayEvent>(HandleInternalDamageReplay);
        Listen(IsReplaying, OnIsReplayingChanged);
        Listen(DamageReplayWindowVisibility.IsHidden, (_, _) => RefreshWindow());
        Listen(() => Scene.Loaded += OnSceneLoaded, () => Scene.Loaded -= OnSceneLoaded);
        Listen(ArmorInspectService.IsActive, OnInspectingChanged);
    }

    public void Update(float dt)
    {
        dt = DamageReplayClock.Advance();
        CacheManager.OnUpdate(dt);
        _vfx.Tick();
        if (!IsReplaying.Get())
            return;

        _camera.OnUpdate(dt);
        IsReplaying.Set(!_camera.IsExpired);
    }

    public override void OnDeactivate()
    {
        Instance = null;
        StopAll();
        _camera.Dispose();
        _vfx.Dispose();
        _dotPool.Dispose();
        _displayTextPool.Dispose();
        base.OnDeactivate();
    }

    private static string VerdictKey(ModuleKnockdownType verdict) => verdict switch
    {
        ModuleKnockdownType.crew_number => "DamageCrewKnockDown",
        ModuleKnockdownType.ammo_shell => "DamageShellExploded",
        ModuleKnockdownType.main_part => "DamageVehicleDestroyed",
        ModuleKnockdownType.main_structure => "main_structure",
        _ => DefaultVerdict
    };

    private async Task SetUpCameraAsync(DamageReplayCameraController controller)
    {
        SceneObject? template = await SimpleResourceManager.Instance.LoadAssetAsync<SceneObject>(CameraTemplate);
        await Frame.Until(() => controller.IsDisposed || StaticResourcesReferences.Instance?.replayCameraModuleRT is not null);
        if (template is null || controller.IsDisposed)
            return;

        SceneObject rig = Scene.Instantiate(template);
        rig.KeepAcrossScenes();
        (Camera camera, CertainFrameCameraRTComponent frames) = (rig.Get<Camera>()!, rig.Get<CertainFrameCameraRTComponent>()!);
        camera.Target = StaticResourcesReferences.Instance!.replayCameraModuleRT;
        (camera.CullingMask, frames.Enabled) = (LayerMask.Of(SceneLayers.InternalReplay), false);
        frames.OnTick += () =>
        {
            view.replayCameraModuleRT.Source = camera.Target;
            view.replayCameraModuleRT.Refresh();
        };
        controller.SetCamera(camera, frames);
        _vfx.SetCamera(camera, frames);
    }

    private void OnIsReplayingChanged(bool before, bool isReplaying)
    {
        RefreshWindow();
        if (isReplaying)
        {
            // Show no image until the camera has rendered: its texture still contains the end of the last replay.
            view.replayCameraModuleRT.Source = null;
            return;
        }

        CacheManager.HideAllCaches();
        _damagedUnit = null;
    }

    private void RefreshWindow()
    {
        view.internalReplay.Classes.Set("in-battle", !GarageManager.IsValid || !GarageManager.Instance.inGarage.Get());
        IsShown.Set(view.internalReplay.IsVisible = IsReplaying.Get() && !DamageReplayWindowVisibility.IsHidden.Get());
    }

    /// <summary>Clears the cached copies of units and modules, whose meshes are unloaded with the old map.</summary>
    private void OnSceneLoaded(string scene) => Restart();

    /// <summary>Stops the replays of test shots when the armour view closes.</summary>
    private void OnInspectingChanged(bool before, bool isInspecting)
    {
        if (!isInspecting)
            Restart();
    }

    /// <summary>Stops all replays and forgets their hits.</summary>
    public void Restart()
    {
        StopAll();
        _replays.Begin();
    }

    private void StopAll()
    {
        _replays.End();
        _vfx.CancelBursts();
        _camera.Stop();
        CacheManager.Dispose();
        IsReplaying.Set(false);
    }

    private void HandleInternalDamageReplay(InternalDamageReplayEvent hit)
    {
        // Test shots in the armour view do not depend on the setting for battles.
        bool isWanted = Settings.isModuleReplay.ToBool() || ArmorInspectService.IsActive.Get();
        if (!isWanted || !hit.ConcernsPlayer || hit.DamageInfo is not { hitOwner.IsGone: false } record)
            return;

        if (record is { shellPoints.Count: 0, kernelMovePoints.Count: 0, overpressureRadius: <= 0, damageStateDict.Count: 0 } && !hit.IsLocalPlayerKnockDown)
            return;

        // Ignore a knockout without a shell, unless the killcam is on: it uses the copy of the player's modules that is made below.
        if (hit.IsLocalPlayerKnockDown && !BulletUIDUtil.IsBullet(record.bulletUid) && !Settings.isDeathReplay.ToBool())
            return;

        _vfx.SetQualityLevel(Level);
        if (!IsReplaying.Get())
            _camera.SetCameraQuality();
        IsReplaying.Set(true);
        AsyncCreateReplayAnimation(record, hit.IsLocalPlayerKnockDown, _replays.Token).Forget("A damage replay");
    }

    private async Task AsyncCreateReplayAnimation(InternalModuleDamageInfo sourceInfo, bool isLocalPlayerKnockDown, CancellationToken token)
    {
        InternalModuleDamageInfo record = sourceInfo.Clone();
        try
        {
            BaseInitSystem unit = record.hitOwner!;
            IReadOnlyList<InternalModule> modules = unit.ModuleManager?.InternalModules ?? [];
            BulletData? shell = DamageReplayVFXController.ResolveBulletData(record.fireOwner, record.bulletUid);
            bool isShot = BulletUIDUtil.IsBullet(record.bulletUid), isMain = isShot && _camera.ShouldCutTo(unit.Id, DamageReplayShotFocus.IsHighlight(record));

            DamageReplayCache cache = CacheManager.GetOrCreateCache(unit, modules, unit.GetHitBoxes(), isLocalPlayerKnockDown);
            (Transform root, int life) = (cache.root.Transform, cache.Generation);
            Vector3 normal = !isShot ? default : root.DirectionToLocal(ShellHole.NormalOfPlate(record.hitPoint, record.bulletDir));
            record.MoveInto(root);
            _camera.ResetTimer();

            // A fire must not overwrite the replay of the shell that caused it.
            if (!isShot && !isLocalPlayerKnockDown && _camera.Stage != EDamageReplayStage.None)
                return;

            Action<Vector3>? follow = isMain ? TakeCamera(record, shell, root, modules, token) : null;

            (int crew, int destroyedCrew) = DamageReplayCacheManager.UpdateModuleStates(cache, record, modules, token);
            DamageReplayCacheManager.UpdateHitBoxPositions(cache, unit.GetHitBoxes(), resetAppearance: isMain);
            if (isMain || isLocalPlayerKnockDown)
                DamageReplayCacheManager.ShowModules(cache, isShown: !isMain);

            if (isMain || unit != _damagedUnit)
            {
                _damagedUnit = unit;
                _damaged.Clear();
                view.damageType.Text = LocalizationManager.Get(DefaultVerdict);
            }

            if (VerdictKey(record.knockdownType) is var verdict and not DefaultVerdict)
                view.damageType.Text = LocalizationManager.Get(verdict);
            view.crewCount.Text = $"{crew - destroyedCrew} / {crew}";
            ((Control)view.crewCount.Parent!).IsVisible = crew > 0;
            ListModules(record, modules);

            float blastTime = TimeAtKernelDistance(record, record.overpressureDistance);
            _vfx.AsyncCreateOverPressure(root, record.overpressurePoint, record.overpressureRadius, blastTime, token).Forget("The blast of a replay");

            bool isHighlighting = Level >= ELevelMoreMoreOption.middle && Settings.isHitPointHighlight.ToBool();
            if (isShot)
                await PlayApproachAsync(record, root, follow, token);
            if (cache.Generation != life)
                return;

            if (!isShot)
            {
                _vfx.CreateShellDot(root, record.hitPoint, 40, 0.75f, isScalable: true);
            }
            else if (isHighlighting)
            {
                _vfx.CreateShellDot(root, record.hitPoint, 8, 2, isScalable: false);
                _vfx.CreateHoleEffect(root, shell, record.hitPoint, record.bulletDir, normal);
            }

            if (isMain)
                DamageReplayCacheManager.ApplyFadeMaterials(cache);
            _vfx.CreateFragmentBurst(record, root, isHighlighting);
        }
        finally
        {
            RecycleClassManager.Return(record);
        }
    }

    /// <summary>Lets the replay of this shot control the camera. Returns the callback for the shell's position.</summary>
    private Action<Vector3> TakeCamera(InternalModuleDamageInfo record, BulletData? shell, Transform root, IReadOnlyList<InternalModule> modules, CancellationToken token)
    {
        int generation = ++_replayGeneration;
        _camera.SetImpactStrength(shell is null ? 1 : 0.6f + 0.9f * DamageReplayVFXController.WeightOf(shell));
        _camera.SetStage(EDamageReplayStage.FollowBullet);
        _camera.SelectShot(record.hitOwner!.Id, DamageReplayShotFocus.Build(record, root, modules));
        _camera.BeginFollowBullet(root, record.hitPoint - DamageReplayVFXController.ApproachLength * record.bulletDir, record.bulletDir, FOLLOW_BULLET_TIME);
        RunCameraStagesAsync(generation, token).Forget("The camera of a replay");
        return shellPosition =>
        {
            if (generation == _replayGeneration)
                _camera.UpdateFollowLocalPos(shellPosition);
        };
    }

    private async Task RunCameraStagesAsync(int generation, CancellationToken token)
    {
        await DamageReplayClock.Delay(FOLLOW_BULLET_TIME / 1000f, token);
        if (generation != _replayGeneration)
            return;

        _camera.SetStage(EDamageReplayStage.ScaleFrag);
        await DamageReplayClock.Delay(SCALE_FRAG_TIME / 1000f, token);
        if (generation == _replayGeneration)
            _camera.SetStage(EDamageReplayStage.None);
    }

    /// <summary>Plays the approach up to the hit. If no model of the shell is available, a streak is drawn instead.</summary>
    private async Task PlayApproachAsync(InternalModuleDamageInfo record, Transform root, Action<Vector3>? follow, CancellationToken token)
    {
        float seconds = FOLLOW_BULLET_TIME / 1000f, began = DamageReplayClock.Now;
        if (_vfx.TryCreateKernel(record, root, follow, token))
        {
            await DamageReplayClock.Delay(seconds, token);
            return;
        }

        Vector3 start = record.hitPoint - DamageReplayVFXController.ApproachLength * record.bulletDir;
        _vfx.CreateTracerBurst(root, start, record.hitPoint, seconds);
        while (DamageReplayClock.Now - began < seconds)
        {
            follow?.Invoke(Vector3.Lerp(start, record.hitPoint, (DamageReplayClock.Now - began) / seconds));
            await Frame.Next(token);
        }
    }

    /// <summary>Lists damaged modules, worst first. Modules with the same name share a line, as a vehicle has several racks and tanks.</summary>
    private void ListModules(InternalModuleDamageInfo record, IReadOnlyList<InternalModule> modules)
    {
        foreach (InternalModule module in modules)
        {
            string name = module.GetDisplayName();
            if (record.damageStateDict.TryGetValue((int)module.GetIndex(), out InternalModuleState state) && (!_damaged.TryGetValue(name, out InternalModuleState worst) || state > worst))
                _damaged[name] = state;
        }

        _displayTextPool.Clear();
        if (!Settings.isModuleDamagedDetails.ToBool())
            return;

        foreach ((string name, InternalModuleState state) in _damaged.OrderByDescending(static one => one.Value).Take(MaxRows))
        {
            var row = (TextBlock)_displayTextPool.Get();
            (row.Text, row.Foreground) = (name, HudColors.Brush(Color.Lerp(InternalModule.GetModuleStateColor(state), Color.White, TintToWhite)));
        }
    }
}

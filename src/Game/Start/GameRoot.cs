/*
 * Builds the set of managers that the game needs after the start screen, all on one object that
 * survives scene changes. OnCreated marks the object as kept, starts the analytics request without
 * waiting, and then AttachManagers adds the managers in a fixed order, with the loose
 * configuration registered part of the way through. It relies on managers that GamePreLoadRoot
 * attached earlier, such as ConfigManager and DBManager. Other code can add steps to
 * OnPostEntryGame, which PostEntryGame runs together and awaits as one task.
 */
using Vantrel.Core.Replay;

namespace Vantrel.Core;

/// <summary>A step that must complete before the main screen is shown.</summary>
public delegate Task PostEntryGame();

/// <summary>
/// Starts the managers of content, battle and presentation. It is normally created with the scene "Entry", and lives until the game ends:
/// maps change, managers stay.
/// </summary>
public sealed partial class GameRoot : IManager<GameRoot>
{
    /// <summary>
    /// Calling the delegate directly would return only the last subscriber's task. PostEntryGame
    /// therefore goes through the invocation list, starts the steps in the order of subscription
    /// and waits for all their tasks: steps of 1 and 3 seconds that wait asynchronously take about
    /// 3, not 4. Steps must not depend on each other's completion. With no subscriber the task is
    /// complete at once.
    /// </summary>
    public static event PostEntryGame? OnPostEntryGame;

    /// <summary>Whether the game is ending. Code that cleans up may then skip its work.</summary>
    public static bool IsQuitting { get; private set; }

    /// <summary>
    /// Puts the component on the root's own object, so it shares the root's lifetime.
    /// AddSingletonContainer gives it a separate object instead.
    /// </summary>
    public T AttachComponent<T>() where T : SceneComponent, new() => Object.Add<T>();

    /// <summary>Creates a component on its own object, which is kept across scenes.</summary>
    public T AddSingletonContainer<T>() where T : SceneComponent, new()
    {
        // The object takes its name from the component's type.
        SceneObject container = Scene.Create(typeof(T).Name);
        container.KeepAcrossScenes();
        return container.Add<T>();
    }

    /// <summary>Runs the registered steps before the main screen.</summary>
    public static Task PostEntryGame() =>
        Task.WhenAll(OnPostEntryGame?.GetInvocationList().Cast<PostEntryGame>().Select(step => step()) ?? []);

    protected override void OnCreated()
    {
        base.OnCreated();
        // The flag is static and outlives a game. Without this reset, a second game in the same
        // process would start as if it were ending.
        IsQuitting = false;
        // Comes before the managers are attached, so they are on a kept object from the beginning.
        Object.KeepAcrossScenes();
        // Needs DBManager, which GamePreLoadRoot attaches before it enters the game. The answer is
        // not awaited, so a slow server does not hold up the managers below.
        DBManager.Instance.AsyncTryInitAnalytics().Forget("Asking what the server collects");
        AttachManagers();
    }

    protected override void OnApplicationWillQuit()
    {
        base.OnApplicationWillQuit();
        // Set before the caches are cleared, so code that this clearing reaches already sees that
        // the game is ending.
        IsQuitting = true;

        // These caches reference the whole world of this game, and would keep it in memory for the next game of the process.
        VehicleTextDataManager.ClearAssets();
    }

    /// <summary>Registers configuration records outside packages. They cannot replace the game's own.</summary>
    private static void AddLooseConfiguration()
    {
        AssetBundleManager.RegisterBuiltInPackagesWithConfig();
        // GamePreLoadRoot sets this flag for entry points other than the players' own.
        // CreateDirectory makes the folder if it is missing and otherwise returns the existing
        // one, so AddFolder gets a folder that exists.
        if (GameDataManager.isEditor)
            ConfigManager.Instance.AddFolder(Directory.CreateDirectory(Path.Combine(GameEnvStartUp.BuildFolder, "Config")));
        ConfigManager.Instance.AddFolder(AssetBundleManager.GetModDir());
        // One reload after the folders have been added covers both of them.
        ConfigManager.Instance.Reload(isFullReload: false);
    }

    /// <summary>Attaches the managers. Some access others when they start, so the order matters.</summary>
    private void AttachManagers()
    {
        AttachComponent<StringManager>();
        AttachComponent<ModErrorMgr>();
        AttachComponent<AssetBundleManager>();
        AttachComponent<LuaBridgeManager>();
        // Stands after AssetBundleManager, whose packages and mod folder it uses, and before the
        // managers below, so that they start with the loose records registered.
        AddLooseConfiguration();
        AttachComponent<AssetPoolManager>();
        AttachComponent<BundlePoolManager>();

        ScreenTables.AddUITypeMapping();
        AttachComponent<ConfManager>();
        AttachComponent<BanManager>();
        AttachComponent<MouseLockManager>();
        AttachComponent<MeshManager>();
        // The static members of this class are in use earlier: GamePreLoadRoot sets its flags, and
        // AddLooseConfiguration reads isEditor. Only the component itself begins here.
        AttachComponent<GameDataManager>();
        AttachComponent<ModCacheManager>();
        AttachComponent<DIYMapDataManager>();
        AttachComponent<UserDIYMapDataManager>();
        AttachComponent<MapDataManager>();
        AttachComponent<MiniMapGenManager>();
        // On a platform without support the manager is not attached, so code that uses its
        // instance must check IsSupport first.
        if (RvlResourceManager.IsSupport)
            AttachComponent<RvlResourceManager>();
        else
            GameLog.Info(LogModule.System, "Current platform do not support rvl resources");
        AttachComponent<SceneItemUISystem>();
        AttachComponent<VehicleInfoManager>();
        AttachComponent<TechTreeManager>();
        AttachComponent<TimeScaleManager>();
        AttachComponent<DIYDataManager>();
        AttachComponent<DIYDataPackageManager>();
        AttachComponent<UserDIYDataManager>();
        AttachComponent<BulletManager>();
        AttachComponent<GameIconManager>();
        AttachComponent<EquipmentBuffManager>();
        AttachComponent<CamouflageManager>();
        AttachComponent<VehicleCustomTextureManager>();
        AttachComponent<UserSightDataManager>();
        AttachComponent<GunMarkManager>();
        AttachComponent<VehicleDecalDataManager>();
        AttachComponent<DamageStickManager>();
        AttachComponent<ExternalPoolResourceManager>();
        AttachComponent<MaskTextureManager>();
        AttachComponent<CrewManager>();
        AttachComponent<CrewVoiceManager>();
        AttachComponent<TrailerComponentManager>();
        // Attached after BulletManager, whose log handler it registers and removes. Its commands
        // are not added here but in its OnFirstFrame.
        AttachComponent<ConsoleCommandManager>();
        AttachComponent<CharacterManager>();
        AttachComponent<VehicleInteriorManager>();
        AttachComponent<MemoryPressureManager>();
        AttachComponent<VehicleModelManager>();
        AttachComponent<ThumbnailCacheManager>();
        AttachComponent<PointManager>();
        AttachComponent<CaptureZoneManager>();
        AttachComponent<SceneQualityManager>();
        // This is not attached like its neighbours: the class makes sure of its own instance. It
        // keeps its place before the weather managers.
        RPNVolumeSystem.Ensure();
        AttachComponent<WeatherSystem>();
        AttachComponent<DynamicWeatherManager>();
        AttachComponent<AdaptiveQualityManager>();
        AttachComponent<TarnholdCamManager>();
        AttachComponent<BattlePlayerManager>();
        AttachComponent<ScreenManager>();
        AttachComponent<GarageManager>();
        AttachComponent<OceanManager>();
        AttachComponent<WaterSystem>();
        AttachComponent<BuildingCollapseManager>();
        AttachComponent<VehiclePerformanceManager>();
        AttachComponent<HitBoxMaterialManager>();
        AttachComponent<ShaderMaterialManager>();
        AttachComponent<GltfManager>();
        AttachComponent<DIYCombineMeshManager>();
        // Read once in this method, so a later change of the value does not attach the manager
        // from here.
        if (GameDataManager.IsDEGraphic)
            AttachComponent<AimOutlineManager>();
        AttachComponent<PlatformAchievementService>();
        AttachComponent<AvatarTitleManager>();
        AttachComponent<BuiltInVehicleQueueManager>();
        AttachComponent<RevengeManager>();
        AttachComponent<FlagManager>();
        AttachComponent<DamageReplayAssetManager>();
        AttachComponent<ScreenshotModeManager>();
        AttachComponent<SoundBankManager>();
        AttachComponent<SndxManager>();
        AttachComponent<SndxEventPool>();
        AttachComponent<SndxCompatibleManager>();
        AttachComponent<GameModeManager>();
        AttachComponent<GameModeMiscManager>();
        AttachComponent<ReplayRecordManager>();
        AttachComponent<JobScheduleRunner>();
        AttachComponent<JobCompleteRunner>();
        AttachComponent<TrackControllerSystem>();
        AttachComponent<PathBatchSystem>();
        AttachComponent<BotAvoidanceSystem>();
        AttachComponent<BotTargetManager>();
        AttachComponent<GroundSquadManager>();
        AttachComponent<TransformGizmoManager>();
        AttachComponent<GridManager>();
        AttachComponent<CompatibleInputManager>();
        AttachComponent<GamePadMotorManager>();
        AttachComponent<SmokeAreaManager>();
        AttachComponent<ChaffCloudManager>();

        // The editor has its own message manager.
        if (!PopMessageManager.IsValid)
            AttachComponent<PopMessageManager>();
        // Comes last, when the managers above and a message manager are in place for the screens
        // that it opens.
        ScreenTables.OpenMainLayers();
    }
}

namespace Vantrel.Core;

/// <summary>
/// Runs the one current game mode: starts it, loads its battlefield and screens, updates its clocks,
/// announces the result and clears everything away at the end. Nothing else may start or end a mode.
/// </summary>
public sealed partial class GameModeManager : IManager<GameModeManager>
{
    private BaseGameMode? _baseGameMode;
    private bool _hasReward = true;
    private bool _isBattleEnvReady;
    private bool _hasStepped;

    /// <summary>True if any mode runs.</summary>
    public static bool HasActiveGameMode => IsValid && Instance._baseGameMode is not null;

    /// <summary>True if a mode runs that is no editor.</summary>
    public static bool HasActiveBattle => HasActiveGameMode && !Instance._baseGameMode!.IsContentEditor;

    /// <summary>True if the battle is decided, or if no mode runs.</summary>
    public bool IsBattleResulted { get; private set; } = true;

    /// <summary>The mode's clock in seconds, or the game's own without a mode.</summary>
    public static float GetGameTime() => HasActiveGameMode ? Instance._baseGameMode!.GetGameTime() : GameTime.Now;

    public BaseGameMode? GetGameMode() => _baseGameMode;

    /// <summary>The current mode as the given class. Throws if it is another one.</summary>
    public T? GetGameMode<T>() where T : BaseGameMode => (T?)_baseGameMode;

    public bool TryGetGameMode<T>([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out T? mode) where T : class
    {
        mode = _baseGameMode as T;
        return mode is not null;
    }

    public bool IsReplayPlaybackMode() => _baseGameMode?.IsReplayPlaybackMode() ?? false;

    public bool HasBattleReward() => _hasReward;

    /// <summary>Enters a mode. The previous mode has to be left first.</summary>
    public void StartGameMode(BaseGameMode? mode)
    {
        GarageManager.Instance.LeaveGarage();
        MouseLockManager.UseNewLockFlag = true;
        if (mode is null)
            return;

        // Remove the rewards of earlier battles, which have been paid out.
        BattleRewardData.battleRewardQueue.Clear();
        BaseInitSystem.ResetIds();
        GameDataManager.OfflineMode.Set(mode.IsOfflineMode());
        _baseGameMode = mode;
        _hasReward = mode.HasBattleReward();
        IsBattleResulted = false;
        ViewSessionService.Reset();
        mode.OnStartNode();
        // The mode may have ended itself because it cannot be played.
        if (_baseGameMode != mode)
            return;
        if (_isBattleEnvReady)
            mode.StartPlugins();
        mode.AddListeners();
    }

    /// <summary>Loads a map for the mode.</summary>
    /// <param name="mapData">Null for a random map.</param>
    /// <param name="callback">Called when the battlefield is loaded. If that fails, the player is told so and the mode ends.</param>
    public void LoadBattleScene(MapData? mapData, Action? callback) =>
        LoadBattleSceneAsync(mapData ?? MapDataManager.Instance.GetRandomEnabledMap(MapData.Mode.InfiniteMode), callback).Forget("Loading the battlefield");

    /// <summary>Prepares the loaded map for the mode.</summary>
    public void SetupBattleEnv()
    {
        _isBattleEnvReady = true;
        _baseGameMode?.StartPlugins();
        DynamicWeatherManager weather = DynamicWeatherManager.Instance;
        // Player-built maps keep the sky that their author chose.
        if (weather is { IsSupported: true, Config.enabled: true } && !MapDataManager.Instance.IsDIYMap && _baseGameMode?.IsEnableDynamicWeather() == true)
            weather.Apply().Forget("Starting the weather");
        PoolManager.Initialize();
    }

    /// <summary>Announces the result. Every unit leaves the field.</summary>
    public void ShowVictoryOrDefault(bool isVictory)
    {
        IsBattleResulted = true;
        PointManager.Instance.CancelSpawnRequests();
        PossessionService.Unpossess(EUnpossessReason.BattleEnd);
        SaveLastResult();

        VtrEventManager.DispatchEvent(new ModeShowVictoryOrDefeatEvent
        {
            IsVictory = isVictory,
            Kills = BattleRewardData.battleRewardQueue.Sum(static life => life.destroyCount),
            Damage = BattleRewardData.battleRewardQueue.Sum(static life => life.damage),
            BlockedDamage = BattleRewardData.battleRewardQueue.Sum(static life => life.blockDamage)
        });
    }

    /// <summary>Leaves the mode, whatever its state.</summary>
    public void ExitGameMode()
    {
        TimeScaleManager.Instance.ResetTimeScale();
        IsBattleResulted = true;

        // Also ends the setup of a battle that never began.
        _isBattleEnvReady = false;
        ViewSessionService.Reset();
        if (_baseGameMode is { } mode)
            LeaveMode(mode);
        else
            GameLog.Info(LogModule.Resource, "Game mode is already ended");

        MouseLockManager.UseNewLockFlag = false;
        GameDataManager.OfflineMode.Set(true);
    }

    /// <summary>Freezes a unit, guns included, or releases it.</summary>
    public void ToggleVehicleLockState(bool isLock, BaseInitSystem? vehicle)
    {
        (vehicle as FlightInitSystem)?.SetLocked(isLock);
        (vehicle as FPS.ArmyInitSystem)?.Container?.playerData.CanControl = !isLock;
        if (vehicle is not VehicleInitSystem { vehicleComponents: { } parts })
            return;

        foreach (BaseVehicleInputWrapper input in parts.multiInputWrapper?.GetInputWrappers() ?? [])
            input.controller.vehicleInput!.canControl = !isLock;
        foreach (TankFire gun in parts.tankfireList)
            gun.canControl = !isLock;
        foreach (TurretController turret in parts.turretControllerList)
            turret.isLocked = isLock;
    }

    /// <summary>These two methods are called around a test drive. They do nothing, since cheats need no permission in this game.</summary>
    public void EnableCheat() { }
    public void DisableCheat() { }

    /// <summary>Stops time in offline modes. Does nothing in a battle on a server, which cannot be paused.</summary>
    public void PauseGame()
    {
        if (!GameDataManager.OfflineMode.Get())
            return;

        TimeScaleManager.Instance.PauseGame();
        AdManager.ShowInterstitial();
    }

    public void ContinueGame()
    {
        if (GameDataManager.OfflineMode.Get())
            TimeScaleManager.Instance.ResumeGame();
    }

    protected override void OnFirstFrame()
    {
        Listen(QuarterTickManager.Instance.OnTickEvent, OnTick);
        Listen<ModeRequestExitModeEvent>(OnExitRequested);
        Listen<ModeShowVictoryOrDefeatEvent>(HandleShowVictoryOrDefeatEvent);
        SceneHost.Current.Service<DisplayService>().Display.MayClose = MayCloseWindow;
        SceneHost host = SceneHost.Current;
        Listen(() => host.AboutToQuit += SaveDraft, () => host.AboutToQuit -= SaveDraft);
    }

    /// <summary>Called when the game ends. Removes the running mode's listeners, since the objects that it listens to may outlive it.</summary>
    protected override void OnApplicationWillQuit()
    {
        PossessionService.ResetState();
        _baseGameMode?.RemoveListeners();
        base.OnApplicationWillQuit();
    }

    protected override void OnPhysicsStep(float step)
    {
        _hasStepped = true;
        _baseGameMode?.OnFixedUpdated();
    }

    protected override void OnFrame(float dt)
    {
        _baseGameMode?.OnFrameUpdated();

        // The system does not count gamepad input or watching as activity, so keep the screen awake. Not while the game
        // is paused, asks a question, shows the result or runs slowly in the background: the player may have gone.
        IDisplay display = SceneHost.Current.Service<DisplayService>().Display;
        display.KeepAwake = HasActiveBattle && !IsBattleResulted && !GameDialog.IsAsking && GameTime.Scale > 0 && (display.Focused || display.FullSpeedInBackground);

        AutosaveDraft();
        if (_isQuitWanted && !GameDialog.IsAsking)
            AskToQuit();
    }

    protected override void OnLateFrame(float dt)
    {
        if (_baseGameMode is null)
            return;

        _baseGameMode.OnLateFrameUpdated();
        if (!AssetBundleManager.IsLoadingScene)
            GarbageCollectionPacer.CollectIncrement(isLong: _hasStepped);
        _hasStepped = false;
    }

    private void OnTick(float interval) => _baseGameMode?.OnLogicUpdated(interval);

    /// <summary>Screens in which the player prepares the next life. They would cover the result and take its clicks.</summary>
    private static readonly UDocUIEnum[] NextLifeScreens =
        [UDocUIEnum.VEHICLE_PICK_PANEL, UDocUIEnum.AMMUNITION_PANEL, UDocUIEnum.CREW_PANEL, UDocUIEnum.ARMY_WEAPON_PANEL, UDocUIEnum.HISTORICAL_GAME_MODE];

    private static void HandleShowVictoryOrDefeatEvent(ModeShowVictoryOrDefeatEvent result)
    {
        BaseInitSystem.CleanAllVehicles();
        Array.ForEach(NextLifeScreens, UDocUIManager.Instance.RemoveUI);
    }

    private async Task LoadBattleSceneAsync(MapData? mapData, Action? callback)
    {
        BaseGameMode? mode = _baseGameMode;
        mode?.StopPlugins();
        bool isLoaded = await AssetBundleManager.AsyncLoadScene(mapData);
        if (!isLoaded && mode is not null && mode == _baseGameMode && mode.FindOtherMap() is { } other)
            isLoaded = await AssetBundleManager.AsyncLoadScene(other);
        if (mode != _baseGameMode)
            return;

        if (isLoaded && TryBegin(callback))
            return;

        GameDialog.Tell(LocalizationManager.Get("MapLoadFailed"));
        ExitGameMode();
    }

    /// <summary>
    /// Lets the mode begin on the loaded map. False if that fails, for example because the map lacks what the
    /// mode needs. The mode must then end, or the player would be left without a vehicle or a menu.
    /// </summary>
    private bool TryBegin(Action? callback)
    {
        try
        {
            GameDataManager.OfflineMode.Set(true);
            SetupBattleEnv();
            callback?.Invoke();
            return true;
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.GameMode, $"The battle on {MapDataManager.Instance.GetMapName()} cannot begin: {e}");
            return false;
        }
    }

    private void LeaveMode(BaseGameMode mode)
    {
        _baseGameMode = null;
        PointManager.Instance.CancelSpawnRequests();

        // Stop observing before the mode ends: this restores earlier settings, which the mode may then change.
        OB.OBService.Instance?.StopOB();
        SaveLastResult();
        PossessionService.ResetState();
        LocalPlayerController.Shutdown();
        ContinueGame();
        CloseBattleUI();
        CustomOptionUIAPI.ToggleUI(false);
        Array.ForEach(NextLifeScreens, UDocUIManager.Instance.RemoveUI);
        KeepWork(mode);
        _discardedMode = null;
        mode.OnExitMode();
        mode.RemoveListeners();
        CleanBattlePlayers();
        MapDataManager.Instance.LoadBattleRewardMap(null);
        VtrEventManager.FastDispatchEvent<ModeExitedEvent>();
    }
}

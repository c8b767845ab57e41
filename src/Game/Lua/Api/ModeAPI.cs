using Vantrel.Core.Replay;

namespace Vantrel.Core;

/// <summary>What scripted game modes need: the map, the participants, the score and the screens of a battle.</summary>
[LuaApi]
public static class ModeAPI
{
    /// <summary>Loads the map of the battle.</summary>
    /// <param name="mapData">The map; null for a random one.</param>
    /// <param name="callback">Called when the map is ready. If it cannot be loaded, the player is told so and the mode ends.</param>
    public static void LoadBattleScene(MapData? mapData, Delegate.OnBattleSceneLoadedDelegate? callback) =>
        GameModeManager.Instance.LoadBattleScene(mapData, callback is null ? null : AsStart(callback.Invoke));

    /// <summary>Opens the screens of a battle.</summary>
    /// <param name="callback">Called when the screens are open.</param>
    public static void LoadBattleUI(Delegate.OnBattleUILoadedDelegate? callback) =>
        GameModeManager.Instance.LoadBattleUI(callback is null ? null : AsStart(callback.Invoke));

    /// <summary>Leaves the current mode. If that would lose work, the player is asked first.</summary>
    public static void ExitMode() => VtrEventManager.FastDispatchEvent<ModeRequestExitModeEvent>();

    /// <summary>The table of the mode that runs now, if a script has made it.</summary>
    public static LuaTable? GetModeInstance()
    {
        if (GameModeManager.Instance.GetGameMode() is GameMode.LuaGameMode mode)
            return mode.GetLuaClassInstance();

        GameLog.Error(LogModule.System, "Can not get lua class instance from a none lua game mode");
        return null;
    }

    /// <summary>Adds a participant to the battle.</summary>
    public static void AddBattlePlayer(AbstractBattlePlayer player) => GameModeManager.Instance.AddBattlePlayer(player);

    /// <summary>Removes the participant with this uid from the battle, together with its unit unless that is a wreck.</summary>
    public static void RemoveBattlePlayer(int uid) => GameModeManager.Instance.RemoveBattlePlayer(uid);

    /// <summary>Stops a unit where it is, or lets it go again.</summary>
    public static void ToggleVehicleLockState(bool isLock, BaseInitSystem? vehicle) => GameModeManager.Instance.ToggleVehicleLockState(isLock, vehicle);

    /// <summary>Lets the player choose a vehicle for the battle, unless the selection is already open.</summary>
    /// <param name="isForcePick">Whether the player must choose a vehicle to go on.</param>
    public static void ShowPickVehicleUI(bool isForcePick) => GameModeManager.ShowPickVehicleUI(isForcePick);

    /// <summary>Lets the player choose one of these vehicles.</summary>
    /// <param name="isForcePick">Whether the player must choose a vehicle to go on.</param>
    public static void ShowPickVehicleUIWithList(bool isForcePick, List<VehicleInfo>? vehicleList) =>
        GameModeManager.ShowPickVehicleUIWithList(isForcePick, vehicleList);

    /// <summary>Lets the player choose a vehicle. The callback is not called if the player leaves without a choice.</summary>
    public static void ShowVehiclePicker(string titleKey, Action<VehicleInfo> onPicked) => OpenPicker(ctrl =>
    {
        ctrl.VehiclePicker.RequiresPlayable = GameModeManager.HasActiveBattle;
        ctrl.ShowOnlyVehiclePicker(titleKey, new ClientUserVehicleQueue(), maxVehicles: 1, ClosePicker);
        ctrl.VehiclePicker.OnVehicleSelected = vehicle =>
        {
            ClosePicker();
            onPicked(vehicle);
        };
    });

    /// <summary>
    /// Lets the player change the vehicles of a queue. If the player leaves without confirming, the queue stays unchanged and the callback
    /// is not called.
    /// </summary>
    public static void ShowVehicleQueuePicker(string titleKey, ClientUserVehicleQueue queue, int maxVehicles, Action<ClientUserVehicleQueue> onDone) =>
        OpenPicker(ctrl => ctrl.ShowOnlyVehiclePicker(titleKey, queue, maxVehicles, () =>
        {
            ClosePicker();
            onDone(queue);
        }));

    /// <summary>Calls the listener when the player has picked a vehicle in the battle. The event is valid only during the call.</summary>
    public static void RegisterPickVehicleCallBack(EventDispatcherDelegate<VehiclePickEvent> listener) => ScriptEventSubscriptions.Subscribe(listener);

    /// <summary>Stops listening.</summary>
    public static void UnRegisterPickVehicleCallBack(EventDispatcherDelegate<VehiclePickEvent> listener) => ScriptEventSubscriptions.Unsubscribe(listener);

    /// <summary>Calls the listener when a unit enters or leaves a point of the map. The game's own modes never raise this event.</summary>
    public static void RegisterCaptureEvent(EventDispatcherDelegate<CaptureEvent> listener) => ScriptEventSubscriptions.Subscribe(listener);

    /// <summary>Stops listening.</summary>
    public static void UnRegisterCaptureEvent(EventDispatcherDelegate<CaptureEvent> listener) => ScriptEventSubscriptions.Unsubscribe(listener);

    /// <summary>Ends the battle with a victory or a defeat. Further calls do nothing.</summary>
    public static void ShowVictoryOrDefeat(bool isVictory)
    {
        if (!GameModeManager.Instance.IsBattleResulted)
            GameModeManager.Instance.ShowVictoryOrDefault(isVictory);
    }

    /// <summary>Shows the score of both sides, and sets the totals at which their bars are full.</summary>
    public static void UpdateScore(int friendTeamScore, int enemyTeamScore, int totalFriendTeamScore, int totalEnemyTeamScore) =>
        GameModeManager.UpdateScore(friendTeamScore, enemyTeamScore, totalFriendTeamScore, totalEnemyTeamScore);

    /// <summary>Shows or hides the score.</summary>
    public static void ToggleScore(bool isShownScore) => GameModeManager.ToggleScore(isShownScore);

    /// <summary>Counts down on the screen, then calls back. Title and description are text keys.</summary>
    public static void EnableCountDown(int seconds, string titleKey, string descriptionKey, Action? callback) =>
        GameModeManager.EnableCountDown(seconds, titleKey, descriptionKey, callback);

    /// <summary>Adds a button to the menu of the battle. The screens must be open: see LoadBattleUI.</summary>
    /// <param name="optionName">Text key of the label. RemoveCustomMenuOption finds the button by it.</param>
    /// <param name="callback">Called at each click.</param>
    public static void AddCustomMenuOption(string optionName, Action? callback)
    {
        string mod = LuaOwner.Current?.Mod ?? "";
        VtrEventManager.DispatchEvent(new ModeAddCustomMenuOptionEvent { Mod = mod, OptionName = optionName, Callback = callback });
        LuaOwner.RegisterCleanup((nameof(AddCustomMenuOption), optionName), () => RemoveMenuOption(mod, optionName));
    }

    /// <summary>Removes a button from the menu of the battle.</summary>
    public static void RemoveCustomMenuOption(string optionName)
    {
        LuaOwner.RemoveCleanup((nameof(AddCustomMenuOption), optionName));
        RemoveMenuOption(LuaOwner.Current?.Mod ?? "", optionName);
    }

    /// <summary>Records the battle from now on, if the player wants recordings.</summary>
    public static void StartRecord() => GameModeManager.Instance.GetGameMode()?.GetPlugin<GameMode.ReplayRecordPlugin>()?.StartRecord();

    /// <summary>Ends the recording, unless it has only just begun. The next one gets a file of its own.</summary>
    public static void EndRecord()
    {
        // Let a very short recording go on, since the number of files is limited.
        const uint shortestMs = 60_000;
        if (ReplayRecordManager.IsValid && ReplayRecordManager.Instance.ClockMs >= shortestMs)
            GameModeManager.Instance.GetGameMode()?.EndBattleRecording();
    }

    /// <summary>Scripts call this before a test drive. It has no effect, since cheats need no permission in this game.</summary>
    public static void EnableCheat() => GameModeManager.Instance.EnableCheat();

    /// <summary>Scripts call this after a test drive. It has no effect, like EnableCheat.</summary>
    public static void DisableCheat() => GameModeManager.Instance.DisableCheat();

    /// <summary>
    /// Wraps a callback that runs when the map or the screens are ready. The callback is part of the script's start: if it fails, the mode
    /// ends, so that the player is not stuck in a battle that never begins.
    /// </summary>
    private static Action AsStart(Action callback) => GameModeManager.Instance.GetGameMode() is not GameMode.LuaGameMode mode ? callback : () =>
    {
        callback();
        mode.CheckStart();
    };

    private static void RemoveMenuOption(string mod, string optionName) =>
        VtrEventManager.DispatchEvent(new ModeRemoveCustomMenuOptionEvent { Mod = mod, OptionName = optionName });

    private static void OpenPicker(Action<BattleConfigCtrl> fill) =>
        UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, ctrl =>
        {
            ctrl.OnExitClicked = ClosePicker;
            fill(ctrl);
        });

    private static void ClosePicker() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
}

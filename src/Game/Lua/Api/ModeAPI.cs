using Vantrel.Core.Replay;

namespace Vantrel.Core;

/// <summary>What game modes tell the rest of the game.</summary>
[LuaApi]
public static class ModeAPI
{
    /// <summary>Loads the map of the battle.</summary>
    /// <param name="mapData">Without one, any map that the player has not switched off.</param>
    /// <param name="callback">Called when everything stands. If the map cannot be loaded, the player is told so and the mode ends.</param>
    public static void LoadBattleScene(MapData? mapData, Delegate.OnBattleSceneLoadedDelegate? callback) =>
        GameModeManager.Instance.LoadBattleScene(mapData, callback is null ? null : AsStart(callback.Invoke));

    /// <summary>Opens the screens of a battle.</summary>
    /// <param name="callback">Called when they are there.</param>
    public static void LoadBattleUI(Delegate.OnBattleUILoadedDelegate? callback) =>
        GameModeManager.Instance.LoadBattleUI(callback is null ? null : AsStart(callback.Invoke));

    /// <summary>Leaves the current mode.</summary>
    public static void ExitMode() => VtrEventManager.FastDispatchEvent<ModeRequestExitModeEvent>();

    /// <summary>The table of the mode that runs now, if a script has made it.</summary>
    public static LuaTable? GetModeInstance()
    {
        if (GameModeManager.Instance.GetGameMode() is GameMode.LuaGameMode mode)
            return mode.GetLuaClassInstance();

        GameLog.Error(LogModule.System, "Can not get lua class instance from a none lua game mode");
        return null;
    }

    /// <summary>Takes a participant into the battle.</summary>
    public static void AddBattlePlayer(AbstractBattlePlayer player) => GameModeManager.Instance.AddBattlePlayer(player);

    /// <summary>Takes the participant with this uid out of the battle, with any unit that still lives.</summary>
    public static void RemoveBattlePlayer(int uid) => GameModeManager.Instance.RemoveBattlePlayer(uid);

    /// <summary>Stops a unit where it is, or lets it go again.</summary>
    public static void ToggleVehicleLockState(bool isLock, BaseInitSystem? vehicle) => GameModeManager.Instance.ToggleVehicleLockState(isLock, vehicle);

    /// <summary>Asks the player for any vehicle, unless that is being asked already.</summary>
    /// <param name="isForcePick">The player cannot go on without a choice.</param>
    public static void ShowPickVehicleUI(bool isForcePick) => GameModeManager.ShowPickVehicleUI(isForcePick);

    /// <summary>Asks the player for one of these vehicles.</summary>
    /// <param name="isForcePick">The player cannot go on without a choice.</param>
    public static void ShowPickVehicleUIWithList(bool isForcePick, List<VehicleInfo>? vehicleList) =>
        GameModeManager.ShowPickVehicleUIWithList(isForcePick, vehicleList);

    /// <summary>Asks the player for one vehicle out of all. Nothing is called if the player leaves without one.</summary>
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

    /// <summary>Lets the player change which vehicles a queue holds. Who leaves without confirming changes nothing, and nothing is called.</summary>
    public static void ShowVehicleQueuePicker(string titleKey, ClientUserVehicleQueue queue, int maxVehicles, Action<ClientUserVehicleQueue> onDone) =>
        OpenPicker(ctrl => ctrl.ShowOnlyVehiclePicker(titleKey, queue, maxVehicles, () =>
        {
            ClosePicker();
            onDone(queue);
        }));

    /// <summary>Hears which vehicle the player picks in the battle. The event holds only during the call.</summary>
    public static void RegisterPickVehicleCallBack(EventDispatcherDelegate<VehiclePickEvent> listener) => ScriptEventSubscriptions.Subscribe(listener);

    /// <summary>Stops listening.</summary>
    public static void UnRegisterPickVehicleCallBack(EventDispatcherDelegate<VehiclePickEvent> listener) => ScriptEventSubscriptions.Unsubscribe(listener);

    /// <summary>For modes that let somebody enter or leave a place of the map; none of the game's own does. The event holds only during the call.</summary>
    public static void RegisterCaptureEvent(EventDispatcherDelegate<CaptureEvent> listener) => ScriptEventSubscriptions.Subscribe(listener);

    /// <summary>Stops listening.</summary>
    public static void UnRegisterCaptureEvent(EventDispatcherDelegate<CaptureEvent> listener) => ScriptEventSubscriptions.Unsubscribe(listener);

    /// <summary>Ends the battle, once.</summary>
    public static void ShowVictoryOrDefeat(bool isVictory)
    {
        if (!GameModeManager.Instance.IsBattleResulted)
            GameModeManager.Instance.ShowVictoryOrDefault(isVictory);
    }

    /// <summary>Writes the score, and how much would fill each side's bar.</summary>
    public static void UpdateScore(int friendTeamScore, int enemyTeamScore, int totalFriendTeamScore, int totalEnemyTeamScore) =>
        GameModeManager.UpdateScore(friendTeamScore, enemyTeamScore, totalFriendTeamScore, totalEnemyTeamScore);

    /// <summary>Shows or hides the score.</summary>
    public static void ToggleScore(bool isShownScore) => GameModeManager.ToggleScore(isShownScore);

    /// <summary>Counts down on the screen, then calls back. Title and description are text keys.</summary>
    public static void EnableCountDown(int seconds, string titleKey, string descriptionKey, Action? callback) =>
        GameModeManager.EnableCountDown(seconds, titleKey, descriptionKey, callback);

    /// <summary>Adds a button to the menu of the battle. Its screens have to be there.</summary>
    /// <param name="optionName">A text key, and the button's name.</param>
    /// <param name="callback">Called at each click.</param>
    public static void AddCustomMenuOption(string optionName, Action? callback)
    {
        string mod = LuaOwner.Current?.Mod ?? "";
        VtrEventManager.DispatchEvent(new ModeAddCustomMenuOptionEvent { Mod = mod, OptionName = optionName, Callback = callback });
        LuaOwner.RegisterCleanup((nameof(AddCustomMenuOption), optionName), () => RemoveMenuOption(mod, optionName));
    }

    /// <summary>Takes a button out of the menu of the battle.</summary>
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
        // Do not keep very short recordings: the number of files is limited, and each new one replaces an old one.
        const uint shortestMs = 60_000;
        if (ReplayRecordManager.IsValid && ReplayRecordManager.Instance.ClockMs >= shortestMs)
            GameModeManager.Instance.GetGameMode()?.EndBattleRecording();
    }

    /// <summary>Scripts call this before a test drive. Cheats need no permission in this game, so it changes nothing.</summary>
    public static void EnableCheat() => GameModeManager.Instance.EnableCheat();

    /// <summary>Scripts call this after a test drive. It changes nothing either.</summary>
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

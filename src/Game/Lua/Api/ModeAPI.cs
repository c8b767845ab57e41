namespace Vantrel.Core;

/// <summary>What game modes tell the rest of the game.</summary>
public static class ModeAPI
{
    /// <inheritdoc cref="GameModeManager.LoadBattleScene"/>
    public static void LoadBattleScene(MapData? mapData, Action? callback) => GameModeManager.Instance.LoadBattleScene(mapData, callback);

    /// <inheritdoc cref="GameModeManager.LoadBattleUI"/>
    public static void LoadBattleUI(Action? callback) => GameModeManager.Instance.LoadBattleUI(callback);

    /// <summary>Leaves the current mode.</summary>
    public static void ExitMode() => VtrEventManager.FastDispatchEvent<ModeRequestExitModeEvent>();

    public static void AddBattlePlayer(AbstractBattlePlayer player) => GameModeManager.Instance.AddBattlePlayer(player);
    public static void RemoveBattlePlayer(int uid) => GameModeManager.Instance.RemoveBattlePlayer(uid);

    /// <summary>Stops a unit where it is, or lets it go again.</summary>
    public static void ToggleVehicleLockState(bool isLock, BaseInitSystem? vehicle) => GameModeManager.Instance.ToggleVehicleLockState(isLock, vehicle);

    /// <summary>Asks the player for any vehicle, unless that is being asked already.</summary>
    /// <param name="isForcePick">The player cannot go on without a choice.</param>
    public static void ShowPickVehicleUI(bool isForcePick)
    {
        if (!UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_PICK_PANEL))
            ShowPickVehicleUIWithList(isForcePick, null);
    }

    /// <summary>Asks the player for one of these vehicles.</summary>
    /// <param name="isForcePick">The player cannot go on without a choice.</param>
    public static void ShowPickVehicleUIWithList(bool isForcePick, List<VehicleInfo>? vehicleList) =>
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.VEHICLE_PICK_PANEL, screen => ((IVehiclePickScreen)screen).Show(isForcePick, vehicleList));

    /// <summary>Asks the player for one vehicle out of all. Nothing is called if the player leaves without one.</summary>
    public static void ShowVehiclePicker(string titleKey, Action<VehicleInfo> onPicked) => OpenPicker(ctrl =>
    {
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

    /// <summary>Hears which vehicle the player picks in the battle.</summary>
    public static void RegisterPickVehicleCallBack(EventDispatcherDelegate<VehiclePickEvent> listener) => VtrEventManager.AddListener(listener);
    public static void UnRegisterPickVehicleCallBack(EventDispatcherDelegate<VehiclePickEvent> listener) => VtrEventManager.RemoveListener(listener);

    /// <summary>Ends the battle.</summary>
    public static void ShowVictoryOrDefeat(bool isVictory) => GameModeManager.Instance.ShowVictoryOrDefault(isVictory);

    public static void UpdateScore(int friendTeamScore, int enemyTeamScore, int totalFriendTeamScore, int totalEnemyTeamScore)
    {
        GameModeUpdateGameScoreEvent score = RecyclableVtrEvent.Get<GameModeUpdateGameScoreEvent>();
        score.FriendTeamScore = friendTeamScore;
        score.EnemyTeamScore = enemyTeamScore;
        score.TotalFriendTeamScore = totalFriendTeamScore;
        score.TotalEnemyTeamScore = totalEnemyTeamScore;
        VtrEventManager.DispatchEvent(score);
    }

    public static void ToggleScore(bool isShownScore)
    {
        ModeToggleScoreEvent toggle = RecyclableVtrEvent.Get<ModeToggleScoreEvent>();
        toggle.IsShownScore = isShownScore;
        VtrEventManager.DispatchEvent(toggle);
    }

    /// <summary>Counts down on the screen, then calls back. Title and description are text keys.</summary>
    public static void EnableCountDown(int seconds, string titleKey, string descriptionKey, Action? callback)
    {
        ModeCountDownEvent countDown = RecyclableVtrEvent.Get<ModeCountDownEvent>();
        countDown.CountDown = seconds;
        countDown.CountDownTitle = titleKey;
        countDown.CountDownDescription = descriptionKey;
        countDown.Callback = callback;
        VtrEventManager.DispatchEvent(countDown);
    }

    private static void OpenPicker(Action<BattleConfigCtrl> fill) =>
        UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, ctrl =>
        {
            ctrl.OnExitClicked = ClosePicker;
            fill(ctrl);
        });

    private static void ClosePicker() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
}

namespace Vantrel.Core;

// Vehicles from queues: one queue for both sides, or one for each.
public abstract partial class SkirmishBaseGameMode
{
    /// <summary>The region of the form that depends on how vehicles are chosen.</summary>
    protected const string VehicleDetailRegion = "vehicle-detail";

    protected VehicleStrategyType _strategyType;
    protected bool _sameQueueForBothTeams = true;

    /// <summary>Friendly bots use the player's queue unless the mode gives them one of their own.</summary>
    protected ClientUserVehicleQueue? _playerQueue, _friendQueue, _enemyQueue;

    private string FriendQueueLabel => _sameQueueForBothTeams ? "VehicleQueue" : "FriendVehicleQueue";

    /// <summary>The range of ranks for soldiers' weapons. Queues have no ranks, so battles with queues use the default range.</summary>
    public override (int Min, int Max) GetArmyWeaponRankRange() =>
        _strategyType == VehicleStrategyType.Queue ? DefaultArmyWeaponRankRange : (_friendMinRank, _friendMaxRank);

    /// <summary>The weapons available to soldiers. A battle with queues uses those that the player's queue lists, if any.</summary>
    public override List<FPS.WeaponInfo> GetAvailableWeapons() => _strategyType == VehicleStrategyType.Queue && _playerQueue?.weaponGuids is { Count: > 0 } named
        ? VehicleInfoManager.Instance.ResolveWeaponGuids(named)
        : base.GetAvailableWeapons();

    /// <summary>Base name of the profile groups that store the chosen queues.</summary>
    protected abstract string GetQueueStorageGroup();

    protected void BuildQueueOptions(BattleConfigCtrl ctrl)
    {
        BuildFriendEnemyQueuePickers(ctrl, VehicleDetailRegion, _playerQueue, queue => _playerQueue = queue, _enemyQueue, queue => _enemyQueue = queue);
        AddNumberBox(ctrl);
    }

    /// <summary>The error of the queues that <see cref="BuildFriendEnemyQueuePickers"/> shows; null if there is none.</summary>
    protected string? FindQueueObstacle(ClientUserVehicleQueue? friendQueue) =>
        FindQueueObstacle(FriendQueueLabel, friendQueue, ChosenMap) ?? (_sameQueueForBothTeams ? null : FindQueueObstacle("EnemyVehicleQueue", _enemyQueue, ChosenMap));

    /// <param name="regionKey">Region of the form that is rebuilt when the enemy gets or loses a queue of its own.</param>
    protected void BuildFriendEnemyQueuePickers(BattleConfigCtrl ctrl, string regionKey, ClientUserVehicleQueue? friendQueue, Action<ClientUserVehicleQueue?> onFriendSelected,
        ClientUserVehicleQueue? enemyQueue, Action<ClientUserVehicleQueue?> onEnemySelected)
    {
        ctrl.AddToggle("SameQueueForBothTeams", _sameQueueForBothTeams, isSame =>
        {
            _sameQueueForBothTeams = isSame;
            ctrl.InvalidateRegion(regionKey);
        });
        AddQueueRow(ctrl, FriendQueueLabel, friendQueue, onFriendSelected);
        if (!_sameQueueForBothTeams)
            AddQueueRow(ctrl, "EnemyVehicleQueue", enemyQueue, onEnemySelected);
    }

    /// <summary>The settings that presets store for queues.</summary>
    protected static BattlePresetHelper.ConfigKey[] GetQueueKeys(string queueGroup) =>
    [
        BattlePresetHelper.ConfigKey.Str(queueGroup, "QueueGuid", ""),
        BattlePresetHelper.ConfigKey.Str(queueGroup, "FriendQueueGuid", ""),
        BattlePresetHelper.ConfigKey.Str(queueGroup, "EnemyQueueGuid", ""),
        BattlePresetHelper.ConfigKey.Num(queueGroup, "SameQueueForBothTeams", 1)
    ];

    private void ReadQueues()
    {
        string group = _presetHelper!.ResolveGroup(GetQueueStorageGroup());
        _sameQueueForBothTeams = StorageAPI.GetNumberValue(group, "SameQueueForBothTeams", 1) > 0;
        _playerQueue = VehicleQueueUtil.Read(group, "QueueGuid");
        _friendQueue = VehicleQueueUtil.Read(group, "FriendQueueGuid");
        _enemyQueue = VehicleQueueUtil.Read(group, "EnemyQueueGuid");
    }

    private void WriteQueues()
    {
        string group = _presetHelper!.ResolveGroup(GetQueueStorageGroup());
        StorageAPI.SetNumberValue(group, "SameQueueForBothTeams", _sameQueueForBothTeams ? 1 : 0);
        VehicleQueueUtil.Write(group, "QueueGuid", _playerQueue);
        VehicleQueueUtil.Write(group, "FriendQueueGuid", _friendQueue);
        VehicleQueueUtil.Write(group, "EnemyQueueGuid", _enemyQueue);
    }

    private void PrepareQueueVehicles()
    {
        ClientUserVehicleQueue? friends = _friendQueue ?? _playerQueue;
        _mainPlayerList = VehicleQueueUtil.VehiclesOf(_playerQueue);
        (_friendTankVehicleList, _friendFlightVehicleList) = Split(friends);
        (_enemyTankVehicleList, _enemyFlightVehicleList) = Split(_sameQueueForBothTeams ? friends : _enemyQueue ?? friends);

        // If a queue has only tanks or only aircraft, all bots of the side use these, whatever numbers the player has set.
        static (List<VehicleInfo> Tanks, List<VehicleInfo> Aircraft) Split(ClientUserVehicleQueue? queue)
        {
            List<VehicleInfo> all = VehicleQueueUtil.VehiclesOf(queue), aircraft = all.FindAll(static vehicle => vehicle.type == VehicleInfo.Type.Aviation);
            return aircraft.Count == 0 || aircraft.Count == all.Count ? (all, all) : ([.. all.Except(aircraft)], aircraft);
        }
    }
}

/*
 * Loads, edits, checks and stores the settings of a battle: side, numbers of bots, ranks and
 * limits on vehicle types. GetCommonConfigStorage fills the fields from the group that the preset
 * helper resolves, the Build methods put them in a form whose controls write straight back to the
 * fields, and SetCommonConfigStorage stores them. Loading has to come before saving, because it
 * takes the two snapshots of the ranks that saving relies on. GetStartError and GetStartHint judge
 * the current fields against the chosen map.
 */
namespace Vantrel.Core;

// Settings that the player chooses before the battle. They are stored in the active preset.
public abstract partial class SkirmishBaseGameMode
{
    private const int MaxTanks = 20, MaxAircraft = 20;
    private const int MaxVehicleTypes = 50;

    protected string _team = TeamChoice.Default;
    /// <summary>
    /// GetCommonConfigKeys and GetCommonConfigStorage repeat these defaults, as they do those of
    /// the ranks and type limits, so a change has to be made in all three places.
    /// </summary>
    protected int _friendTankNum = 5, _enemyTankNum = 5;
    protected int _friendFlightNum, _enemyFlightNum;
    protected int _friendMinRank = VehicleInfoManager.DefaultMinRank, _friendMaxRank = VehicleInfoManager.DefaultMaxRank;
    protected int _enemyMinRank = VehicleInfoManager.DefaultMinRank, _enemyMaxRank = VehicleInfoManager.DefaultMaxRank;

    /// <summary>Maximum number of different vehicles for the bots of a side. Each one costs memory.</summary>
    protected int _maxGroundVehicleTypes = 10, _maxAviationVehicleTypes = 5;

    /// <summary>Whether bots may drive artillery.</summary>
    protected bool _isArtillery;

    /// <summary>Ranks as stored in the profile, and as moved for this battle to suit the garage's vehicle.</summary>
    private (int, int, int, int) _savedRanks, _movedRanks;

    /// <summary>
    /// Treats the four ranks as one value, so that they can be copied and compared together.
    /// Setting it neither limits nor orders them; MoveRanksTo calls NormalizeRankRange afterwards
    /// for that.
    /// </summary>
    private (int FriendMin, int FriendMax, int EnemyMin, int EnemyMax) Ranks
    {
        get => (_friendMinRank, _friendMaxRank, _enemyMinRank, _enemyMaxRank);
        set => (_friendMinRank, _friendMaxRank, _enemyMinRank, _enemyMaxRank) = value;
    }

    /// <summary>The map selected in the form, if any.</summary>
    protected abstract MapData? ChosenMap { get; }

    /// <summary>Base name of the profile groups that store the mode's settings.</summary>
    protected abstract string GetStorageGroup();

    /// <summary>The settings of this class as keys of a preset, with their defaults.</summary>
    protected static BattlePresetHelper.ConfigKey[] GetCommonConfigKeys(string group, string queueGroup) =>
    [
        BattlePresetHelper.ConfigKey.Str(group, "Team", TeamChoice.Default),
        BattlePresetHelper.ConfigKey.Num(group, "StrategyType", 0),
        BattlePresetHelper.ConfigKey.Num(group, "FriendTankNum", 5),
        BattlePresetHelper.ConfigKey.Num(group, "EnemyTankNum", 5),
        BattlePresetHelper.ConfigKey.Num(group, "FriendFlightNum", 0),
        BattlePresetHelper.ConfigKey.Num(group, "EnemyFlightNum", 0),
        BattlePresetHelper.ConfigKey.Num(group, "FriendMinRank", VehicleInfoManager.DefaultMinRank),
        BattlePresetHelper.ConfigKey.Num(group, "FriendMaxRank", VehicleInfoManager.DefaultMaxRank),
        BattlePresetHelper.ConfigKey.Num(group, "EnemyMinRank", VehicleInfoManager.DefaultMinRank),
        BattlePresetHelper.ConfigKey.Num(group, "EnemyMaxRank", VehicleInfoManager.DefaultMaxRank),
        BattlePresetHelper.ConfigKey.Num(group, "IsArtillery", 0),
        BattlePresetHelper.ConfigKey.Num(group, "MaxGroundVehicleTypes", 10),
        BattlePresetHelper.ConfigKey.Num(group, "MaxAviationVehicleTypes", 5),
        .. GetQueueKeys(queueGroup)
    ];

    protected virtual void GetCommonConfigStorage()
    {
        string group = _presetHelper!.ResolveGroup(GetStorageGroup());
        _team = StorageAPI.GetStringValue(group, "Team", TeamChoice.Default);
        // The cast accepts numbers that the enum does not define. The code of this class compares
        // only with Queue, so other values act like Rank.
        _strategyType = (VehicleStrategyType)Read("StrategyType", 0);
        _isArtillery = StorageAPI.GetNumberValue(group, "IsArtillery", 0) > 0;
        _friendTankNum = Read("FriendTankNum", 5);
        _enemyTankNum = Read("EnemyTankNum", 5);
        _friendFlightNum = Read("FriendFlightNum", 0);
        _enemyFlightNum = Read("EnemyFlightNum", 0);
        _friendMinRank = Read("FriendMinRank", VehicleInfoManager.DefaultMinRank);
        _friendMaxRank = Read("FriendMaxRank", VehicleInfoManager.DefaultMaxRank);
        _enemyMinRank = Read("EnemyMinRank", VehicleInfoManager.DefaultMinRank);
        _enemyMaxRank = Read("EnemyMaxRank", VehicleInfoManager.DefaultMaxRank);
        _maxGroundVehicleTypes = Read("MaxGroundVehicleTypes", 10);
        _maxAviationVehicleTypes = Read("MaxAviationVehicleTypes", 5);
        // Has to come before MoveRanksTo, because Math.Clamp throws there if a minimum is above
        // its maximum.
        NormalizeRankRange(ref _friendMinRank, ref _friendMaxRank);
        NormalizeRankRange(ref _enemyMinRank, ref _enemyMaxRank);

        // Ranks in a preset were saved on purpose, so they are not moved.
        _savedRanks = Ranks;
        // With no vehicle selected, or with a soldier, the pattern does not match and the stored
        // ranks stay.
        if (!IsPresetEnabled && PlayerGameData.SelectedVehicleInfo is { type: not VehicleInfo.Type.Army } vehicle)
            MoveRanksTo(vehicle.GetRank());
        // Taken after the move, so that saving can tell whether the ranks have changed since.
        // Without a move, both snapshots are equal.
        _movedRanks = Ranks;
        ReadQueues();

        int Read(string key, int defaultValue) => (int)StorageAPI.GetNumberValue(group, key, defaultValue);
    }

    /// <summary>
    /// If the ranks still equal those moved at loading, the ranks from before the move are stored,
    /// so the garage's vehicle alone does not change the profile. One changed rank is enough to
    /// store all four as they stand: if 3 to 5 was moved to 5 to 7 and the player raises the
    /// maximum to 8, then 5 to 8 is stored, along with the moved ranks of the enemy.
    /// </summary>
    protected virtual void SetCommonConfigStorage()
    {
        string group = _presetHelper!.ResolveGroup(GetStorageGroup());
        StorageAPI.SetStringValue(group, "Team", _team);
        StorageAPI.SetNumberValue(group, "StrategyType", (int)_strategyType);
        StorageAPI.SetNumberValue(group, "IsArtillery", _isArtillery ? 1 : 0);
        StorageAPI.SetNumberValue(group, "FriendTankNum", _friendTankNum);
        StorageAPI.SetNumberValue(group, "EnemyTankNum", _enemyTankNum);
        StorageAPI.SetNumberValue(group, "FriendFlightNum", _friendFlightNum);
        StorageAPI.SetNumberValue(group, "EnemyFlightNum", _enemyFlightNum);
        (int friendMin, int friendMax, int enemyMin, int enemyMax) = Ranks == _movedRanks ? _savedRanks : Ranks;
        StorageAPI.SetNumberValue(group, "FriendMinRank", friendMin);
        StorageAPI.SetNumberValue(group, "FriendMaxRank", friendMax);
        StorageAPI.SetNumberValue(group, "EnemyMinRank", enemyMin);
        StorageAPI.SetNumberValue(group, "EnemyMaxRank", enemyMax);
        StorageAPI.SetNumberValue(group, "MaxGroundVehicleTypes", _maxGroundVehicleTypes);
        StorageAPI.SetNumberValue(group, "MaxAviationVehicleTypes", _maxAviationVehicleTypes);
        WriteQueues();
        // Comes last, so that the save also covers the queues.
        StorageAPI.SaveStorage();
    }

    protected override string? GetStartError()
    {
        // The map comes first, since the checks below look for vehicles that fit it.
        if (ChosenMap is not { } map)
            return LocalizationManager.Get("NoMapForMode");
        // This also checks the enemy's queue if the sides do not share one.
        if (_strategyType == VehicleStrategyType.Queue)
            return FindQueueObstacle(_playerQueue);

        // Do not count soldiers, who have no rank: the player's side also needs a vehicle.
        bool hasPlayer = VehicleInfoManager.Instance.GetFilteredVehicles(_friendMinRank, _friendMaxRank, map).Exists(static vehicle => vehicle.type != VehicleInfo.Type.Army);
        // A side passes if one kind of bot that it asks for has a vehicle. With 5 tanks and 3
        // aircraft but no aircraft to be found, the battle can start, and those 3 bots only appear
        // in the team list.
        return !hasPlayer || !HasBots(_friendTankNum, _friendFlightNum, _friendMinRank, _friendMaxRank) ? Explain("Teammate", "NoVehicleFits")
            : !HasBots(_enemyTankNum, _enemyFlightNum, _enemyMinRank, _enemyMaxRank) ? Explain("Enemy", "NoVehicleFits")
            : null;

        // A side with no bots needs no vehicles for them.
        bool HasBots(int tanks, int aircraft, int minRank, int maxRank) => tanks + aircraft == 0 ||
            tanks > 0 && FindBots(minRank, maxRank, VehicleInfo.Type.Ground, map).Count > 0 || aircraft > 0 && FindBots(minRank, maxRank, VehicleInfo.Type.Aviation, map).Count > 0;
    }

    /// <summary>
    /// The vehicles are looked up in the same two ways as _mainPlayerList when the battle is
    /// prepared. Keep them alike, or the hint will not match what the player can drive.
    /// </summary>
    protected override string? GetStartHint() => _strategyType == VehicleStrategyType.Queue
        ? FindGarageHint(ChosenMap, VehicleQueueUtil.VehiclesOf(_playerQueue, ChosenMap), "VehicleNotInQueue")
        : FindGarageHint(ChosenMap, VehicleInfoManager.Instance.GetFilteredVehicles(_friendMinRank, _friendMaxRank, ChosenMap));

    /// <summary>Adds the settings that decide which vehicles take part.</summary>
    protected void BuildVehicleDetail(BattleConfigCtrl ctrl)
    {
        // Both branches add the number box, because SetupBots uses the numbers whichever way the
        // vehicles are chosen.
        if (_strategyType == VehicleStrategyType.Queue)
            BuildQueueOptions(ctrl);
        else
            BuildRankOptions(ctrl);
    }

    protected void BuildRankOptions(BattleConfigCtrl ctrl)
    {
        AddNumberBox(ctrl);

        ctrl.AddBox("Filter");
        // Each limit reads the field of the opposite rank when it is called, so it follows that
        // slider's current value. With a maximum of 6, a minimum of 8 becomes 6.
        AddRank("FriendMinRank", _friendMinRank, value => _friendMinRank = value, rank => MathF.Min(rank, _friendMaxRank));
        AddRank("FriendMaxRank", _friendMaxRank, value => _friendMaxRank = value, rank => MathF.Max(rank, _friendMinRank));
        AddRank("EnemyMinRank", _enemyMinRank, value => _enemyMinRank = value, rank => MathF.Min(rank, _enemyMaxRank));
        AddRank("EnemyMaxRank", _enemyMaxRank, value => _enemyMaxRank = value, rank => MathF.Max(rank, _enemyMinRank));
        ctrl.AddToggle("IsArtillery", _isArtillery, isOn => _isArtillery = isOn);

        ctrl.AddBox("VehicleTypeLimits");
        ctrl.AddText("VehicleTypeLimitPrompt");
        // These limits apply to battles by rank only, and memory pressure can lower them further.
        // At the High level, a budget of 5 shared by two sides gives (5 + 1) / 2 = 3 types, even
        // if 10 are set here.
        AddNumber("MaxGroundVehicleTypes", _maxGroundVehicleTypes, 1, MaxVehicleTypes, value => _maxGroundVehicleTypes = value);
        AddNumber("MaxAviationVehicleTypes", _maxAviationVehicleTypes, 1, MaxVehicleTypes, value => _maxAviationVehicleTypes = value);

        void AddNumber(string label, int value, int min, int max, Action<int> change, Func<float, float>? clamp = null) =>
            ctrl.AddSlider(label, value, min, max, wholeNumbers: true, changed => change((int)changed), clamp);

        void AddRank(string label, int value, Action<int> change, Func<float, float> clamp) =>
            AddNumber(label, value, VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank, change, clamp);
    }

    /// <summary>Limits both ranks to those that exist, and puts them in order.</summary>
    protected static void NormalizeRankRange(ref int min, ref int max)
    {
        // Values in the wrong order are swapped rather than made equal, so 7 and 4 become 4 and 7
        // if both ranks exist.
        min = Math.Clamp(min, VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank);
        max = Math.Clamp(max, VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank);
        if (max < min)
            (min, max) = (max, min);
    }

    /// <summary>Shifts the ranks of both sides, so that those of the player's side include this rank.</summary>
    private void MoveRanksTo(int rank)
    {
        // The step is the signed distance from the player's range to the rank, and zero inside it.
        // For a range of 3 to 5, rank 7 gives 2 and so 5 to 7, rank 1 gives -2 and so 1 to 3. The
        // enemy's ranks move by the same step, which keeps the difference between the sides.
        int step = rank - Math.Clamp(rank, _friendMinRank, _friendMaxRank);
        Ranks = (_friendMinRank + step, _friendMaxRank + step, _enemyMinRank + step, _enemyMaxRank + step);
        // The step can push a range past the ranks that exist, most likely the enemy's. Such a
        // range is cut off at the limit and becomes narrower.
        NormalizeRankRange(ref _friendMinRank, ref _friendMaxRank);
        NormalizeRankRange(ref _enemyMinRank, ref _enemyMaxRank);
        // Only moved ranges are widened; with no step, the player's stored minimum stays. This
        // needs the limited ranks from above, and it can only lower a minimum, so the vehicle's
        // rank remains in the range.
        if (step != 0)
            (_friendMinRank, _enemyMinRank) = (BotVehiclePicker.LowerMinRankForTanks(_friendMinRank, _friendMaxRank), BotVehiclePicker.LowerMinRankForTanks(_enemyMinRank, _enemyMaxRank));
    }

    private void AddNumberBox(BattleConfigCtrl ctrl)
    {
        ctrl.AddBox("Number");
        // Zero is allowed and means that the side has no bots of this kind.
        ctrl.AddSlider("FriendTankNum", _friendTankNum, 0, MaxTanks, wholeNumbers: true, value => _friendTankNum = (int)value);
        ctrl.AddSlider("EnemyTankNum", _enemyTankNum, 0, MaxTanks, wholeNumbers: true, value => _enemyTankNum = (int)value);
        ctrl.AddSlider("FriendFlightNum", _friendFlightNum, 0, MaxAircraft, wholeNumbers: true, value => _friendFlightNum = (int)value);
        ctrl.AddSlider("EnemyFlightNum", _enemyFlightNum, 0, MaxAircraft, wholeNumbers: true, value => _enemyFlightNum = (int)value);
    }
}

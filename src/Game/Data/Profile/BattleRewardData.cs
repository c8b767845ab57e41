namespace Vantrel.Core;

/// <summary>The rewards for one life, or for a run of waves. The constructor also stores them in the player's profile.</summary>
public sealed class BattleRewardData
{
    /// <summary>Of type long, since hits reported by another game may exceed the range of the player's money.</summary>
    private const long CoinsPerDamage = 150, CoinsPerVehicle = 2500;
    private const float DamagePerExp = 15, ExpPerVehicle = 125;
    private const float FriendshipPerVehicle = 0.5f, SecondsPerFriendship = 20;

    /// <summary>Soldiers earn this many times as many coins for the same result, since they do less damage than vehicles.</summary>
    private const int SoldierFactor = 8;
    private const int CoinsForWaves = 50000;

    public int repairCost;
    public int totalBulletCost;

    /// <summary>Coins before and after the costs of repairs and ammunition.</summary>
    public int rawCoin;
    public int coin;
    public int exp;

    /// <summary>The increase in the commander's friendship, before his own factor.</summary>
    public float friendShip;
    public int destroyCount;
    public int damage;
    public int hitCount;
    public int blockDamage;
    public string vehicleGuid = "";
    public string resultInfo;
    public BattleResult battleResult;
    public BattleTemporarilyResult temporarilyResult;

    public BattleRewardData(BattleResult battleResult, BattleTemporarilyResult temporarilyResult)
    {
        this.battleResult = battleResult;
        this.temporarilyResult = temporarilyResult;
        battleResult.OnBattleEnd();
        resultInfo = LocalizationManager.Get("ModeComplete");
        AchievementManager.Instance.AddCommonBattleResult(battleResult);
        ApplyCommonResult(battleResult);
        if (!temporarilyResult.isCalculateRewards)
            return;

        VehicleInfo? vehicle = VehicleInfoManager.Instance.GetVehicleInfoByGuid(vehicleGuid, checkKey: true);
        Calculate(vehicle);
        Save(vehicle);
    }

    /// <summary>The prize for a whole run of waves. It is only money, since lives are rewarded separately.</summary>
    public BattleRewardData(WaveDefenceMissionResult run, BattleTemporarilyResult temporarilyResult)
    {
        battleResult = run;
        this.temporarilyResult = temporarilyResult;
        rawCoin = coin = run.isWin ? CoinsForWaves : 0;
        ApplyCommonResult(run);
        resultInfo = LocalizationManager.Get(run.isWin ? "ModeWin" : "ModeLost");
        AchievementManager.Instance.ApplyBattleCoins(coin);
    }

    /// <summary>Rewards that the reward screen has not shown yet, the oldest first.</summary>
    public static Queue<BattleRewardData> battleRewardQueue { get; } = new();

    /// <summary>Updates the income on the reward screen. The game itself never raises this event.</summary>
    public StableEvent onRewardAuthed { get; } = new();

    public void ApplyCommonResult(BattleResult result)
    {
        damage = BattleResult.Total(result.damageList);
        destroyCount = result.destroyVehicleList.Count;
        hitCount = result.damageList.Count;
        blockDamage = BattleResult.Total(result.blockDamageList);
        vehicleGuid = result.vehicleGuid;
    }

    private void Calculate(VehicleInfo? vehicle)
    {
        repairCost = vehicle?.GetRepairCost(isMultiplayer: false) ?? 0;
        totalBulletCost = battleResult.GetTotalBulletCost();
        long earned = damage * CoinsPerDamage + destroyCount * CoinsPerVehicle;
        rawCoin = (int)Math.Min(vehicle?.type == VehicleInfo.Type.Army ? earned * SoldierFactor : earned, int.MaxValue);
        coin = rawCoin - repairCost - totalBulletCost;
        exp = Round(damage / DamagePerExp + destroyCount * ExpPerVehicle);
        friendShip = destroyCount * FriendshipPerVehicle + battleResult.usedSeconds / SecondsPerFriendship;
    }

    private void Save(VehicleInfo? vehicle)
    {
        AchievementManager achievements = AchievementManager.Instance;
        if (achievements.TryGetCommander(vehicleGuid, out string crewGuid))
            achievements.AddCommanderFriendship(crewGuid, friendShip);
        achievements.ApplyBattleCoins(coin);
        achievements.AddVehicleExp(exp, vehicleGuid);
        Report(crewGuid);
        if (temporarilyResult.mapData is not { } map)
            return;

        DBManager.Instance.TrackEvent("battle_result", new Dictionary<string, object>
        {
            ["vehicle_name"] = vehicle?.GetVehicleName() ?? vehicleGuid,
            ["used_seconds"] = battleResult.usedSeconds,
            ["damages"] = damage,
            ["destroyed_vehicles"] = destroyCount,
            ["map"] = map.GetMapName()
        });
    }

    /// <summary>Reports the result to the account server, if the player is signed in.</summary>
    private void Report(string crewGuid)
    {
        if (!AccountManager.IsHttpLoginSucceed)
            return;

        AccountManager.Instance.ReportBattle(new ReportBattleRequest
        {
            vehicleGuid = vehicleGuid,
            displayName = temporarilyResult.vehicleInfo?.GetDisplayName() ?? "",
            crewGuid = crewGuid,
            kills = destroyCount,
            damage = damage,
            blockedDamage = blockDamage,
            hitCount = hitCount,
            coin = coin,
            exp = exp,
            friendShip = friendShip,
            durationMs = battleResult.usedSeconds * 1000L
        }).Forget("Reporting a battle");
    }

    private static int Round(float value) => (int)MathF.Round(value);
}

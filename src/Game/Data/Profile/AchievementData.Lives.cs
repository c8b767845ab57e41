namespace Vantrel.Core;

// What is kept for ever are sums. One more life makes the file no longer, so it can be read and written as fast after years.
public sealed partial class AchievementData
{
    private const int NewestLives = 100;

    /// <summary>Files of older games have every hit of every life, and no figures.</summary>
    private bool IsOfOlderGame => vehicleFigures.Count == 0;

    /// <summary>Players do get beyond two billion. They stay there, and are not taken for debtors.</summary>
    internal static int Sum(int has, int more) => (int)Math.Clamp((long)has + more, int.MinValue, int.MaxValue);

    internal void AddLife(BattleResult life)
    {
        Add(new VehicleFigures
        {
            vehicleGuid = life.vehicleGuid,
            lives = 1,
            usedSeconds = life.usedSeconds,
            damage = BattleResult.Total(life.damageList),
            hits = life.damageList.Count,
            blockedDamage = BattleResult.Total(life.blockDamageList),
            kills = life.destroyVehicleList.Count
        });
        battleResultData_v2.Add(life.SumUp());
        if (battleResultData_v2.Count > NewestLives)
            battleResultData_v2.RemoveAt(0);
    }

    /// <summary>
    /// Carries a file of an older game over. Beyond two million hits those games could read neither the file nor its spare copy: they put
    /// both aside, and the player began anew. He gets back what he had, and keeps what he has earned since.
    /// </summary>
    /// <param name="setAside">What was put aside and can be read now.</param>
    internal void CarryOver(Func<IEnumerable<AchievementData>> setAside)
    {
        if (!IsOfOlderGame)
            return;

        // If only the newest file was put aside, the game went on with the spare copy, and nothing is lost.
        (string, string)? begin = FirstLife;
        AchievementData? lost = setAside().Where(old => old.FirstLife is { } first && first != begin).MaxBy(static old => old.totalPlayTime);
        SumUpLives();
        if (lost is null)
            return;

        lost.SumUpLives();
        TakeBack(lost);
        GameLog.Info(LogModule.System, $"Progress of {lost.vehicleFigures.Sum(static vehicle => vehicle.lives)} lives, which an older game could not read any more, is back");
    }

    private (string Vehicle, string Start)? FirstLife => battleResultData_v2.Count > 0 ? (battleResultData_v2[0].vehicleGuid, battleResultData_v2[0].txtStartDate) : null;

    private void SumUpLives()
    {
        if (!IsOfOlderGame)
            return;

        List<BattleResult> lives = battleResultData_v2;
        battleResultData_v2 = [];
        lives.ForEach(AddLife);
    }

    private void Add(VehicleFigures figures)
    {
        if (vehicleFigures.Find(vehicle => vehicle.vehicleGuid == figures.vehicleGuid) is { } known)
            known.Add(figures);
        else
            vehicleFigures.Add(figures);
    }

    /// <summary>Of what the player has chosen the latest counts, unless that is as plain as on the first day.</summary>
    private void TakeBack(AchievementData lost)
    {
        (guid, version) = (lost.guid, lost.version);
        (coin, gold) = (Sum(lost.coin, Math.Max(0, coin - CoinsAtStart)), Sum(lost.gold, gold));
        lost.vehicleFigures.ForEach(Add);
        battleResultData_v2 = [.. lost.battleResultData_v2.Concat(battleResultData_v2).TakeLast(NewestLives)];
        vehicleExpList_v2 = [.. vehicleExpList_v2.Concat(lost.vehicleExpList_v2).GroupBy(static vehicle => vehicle.vehicleGuid, static vehicle => vehicle.exp)
            .Select(static vehicle => new VehicleExp { vehicleGuid = vehicle.Key, exp = vehicle.Aggregate(Sum) })];
        var equipped = equipmentStorageDataList_v2.Select(static piece => piece.mountedVehicleGuid).ToHashSet();
        equipmentStorageDataList_v2.AddRange(lost.equipmentStorageDataList_v2.Where(piece => !equipped.Contains(piece.mountedVehicleGuid)));

        camoDataList = Latest(camoDataList, lost.camoDataList, static camo => camo.vehicleName, static camo => RecordJson.Write(camo) == RecordJson.Write(new VehicleCamoData { vehicleName = camo.vehicleName }));
        vehicleDecalPlacementDataList_v4 = Latest(vehicleDecalPlacementDataList_v4, lost.vehicleDecalPlacementDataList_v4, static vehicle => vehicle.vehicleGuid, static vehicle => vehicle.slots.TrueForAll(static slot => slot.IsEmpty()));
        vehicleGunMarkDataList = Latest(vehicleGunMarkDataList, lost.vehicleGunMarkDataList, static vehicle => vehicle.vehicleGuid, static vehicle => vehicle.gunMarkDataGuid.Length == 0);
        vehicleCommanderDataList = Latest(vehicleCommanderDataList, lost.vehicleCommanderDataList, static vehicle => vehicle.vehicleGuid, static vehicle => vehicle.commanderCrewGuid.Length == 0);
        commanderStateList = Latest(commanderStateList, lost.commanderStateList, static state => state.crewGuid, state => lost.commanderStateList.Exists(old => old.crewGuid == state.crewGuid && old.friendship > state.friendship));
        matchQueues = Latest(matchQueues, lost.matchQueues, static queue => queue.guid, static queue => queue.vehicleGuids.Count == 0);

        isBiliFollower |= lost.isBiliFollower;
        isMPFollower |= lost.isMPFollower;
        totalPlayTime += lost.totalPlayTime;
        winCount += lost.winCount;
        maxWinStreak = Math.Max(maxWinStreak, lost.maxWinStreak);
        loginDays += lost.loginDays;
    }

    private static List<T> Latest<T>(List<T> now, List<T> lost, Func<T, string> key, Func<T, bool> isPlain) => [.. now.Concat(lost).OrderBy(isPlain).DistinctBy(key)];
}

namespace Vantrel.Core;

// Keeps only the newest lives, so that reading and writing the file does not get slower over the years. The totals are in the career.
public sealed partial class AchievementData
{
    private const int MaxRecentLives = 100;

    /// <summary>Adds with saturation: some players have two billion coins, and an overflow would turn them into a debt.</summary>
    internal static int Sum(int has, int more) => (int)Math.Clamp((long)has + more, int.MinValue, int.MaxValue);

    /// <summary>Drops all but the newest lives, and sums up the hits of each.</summary>
    internal void SumUpLives() => battleResultData_v2 = [.. battleResultData_v2.TakeLast(MaxRecentLives).Select(static life => life.SumUp())];

    /// <summary>
    /// Restores progress that older games have lost. Beyond two million hits they could read neither the file nor its backup: they set both
    /// aside, and the player started anew, maybe more than once. He gets his old progress back, and keeps what he has earned since.
    /// </summary>
    /// <param name="setAside">The records that were set aside and can be read now.</param>
    /// <returns>Whether there was anything to restore.</returns>
    internal bool RestoreFrom(IEnumerable<AchievementData> setAside)
    {
        int before = battleResultData_v2.Count;
        foreach (AchievementData lost in setAside.Where(static old => old.battleResultData_v2.Count > 0).OrderByDescending(static old => old.battleResultData_v2[^1].txtStartDate, StringComparer.Ordinal))
        {
            // Skip backups of progress that is restored already, and of a file that is still in use.
            if (!battleResultData_v2.Exists(lost.battleResultData_v2[0].IsSame))
                RestoreFrom(lost);
        }

        int lives = battleResultData_v2.Count - before;
        if (lives > 0)
            GameLog.Info(LogModule.System, $"Progress of {lives} lives, which an older game could not read any more, is back");
        return lives > 0;
    }

    /// <summary>
    /// Merges lost progress into this record. Where both have a choice for a vehicle, the latest counts, unless it still has its default.
    /// </summary>
    private void RestoreFrom(AchievementData lost)
    {
        (guid, version) = (lost.guid, lost.version);
        (coin, gold) = (Sum(lost.coin, Math.Max(0, coin - CoinsAtStart)), Sum(lost.gold, gold));
        battleResultData_v2 = [.. lost.battleResultData_v2, .. battleResultData_v2];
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

namespace Vantrel.Core;

/// <summary>Chooses vehicles for bots, with regard to the memory that their models need.</summary>
public static class BotVehiclePicker
{
    public const int ElevatedTypeBudget = 8, HighTypeBudget = 5, CriticalTypeBudget = 3;

    private static readonly List<VehicleInfo> CheapCandidates = [];

    public static MemoryPressureLevel GetLevel() => MemoryPressureManager.IsValid ? MemoryPressureManager.Instance.Level : MemoryPressureLevel.Normal;

    /// <summary>True if the vehicle's model is loaded or being loaded.</summary>
    public static bool IsCheap(VehicleInfo? vehicleInfo) =>
        vehicleInfo is not null && VehicleModelManager.IsValid && VehicleModelManager.Instance.IsResident(vehicleInfo.GetModelBundleName());

    /// <summary>Maximum number of different vehicles at this memory pressure.</summary>
    public static int GetTypeBudget(MemoryPressureLevel level) => level switch
    {
        MemoryPressureLevel.Elevated => ElevatedTypeBudget,
        MemoryPressureLevel.High => HighTypeBudget,
        MemoryPressureLevel.Critical => CriticalTypeBudget,
        _ => int.MaxValue
    };

    /// <summary>
    /// Ground vehicles for bots in this range of tiers, or the nearest tiers that have any. All are boats, or none is: boats and tanks
    /// can hardly reach each other.
    /// </summary>
    /// <param name="map">Null for the loaded one.</param>
    public static List<VehicleInfo> FindBots(int minRank, int maxRank, bool isAtSea, MapData? map = null) =>
        OfNearestTiers(VehicleInfoManager.Instance.GetFilteredBotVehicles(int.MinValue, int.MaxValue, allowArtillery: false, VehicleInfo.Type.Ground, map)
            .FindAll(vehicle => IsBoat(vehicle) == isAtSea), minRank, maxRank);

    /// <summary>The vehicles in this range of tiers, or in the nearest tiers that have any.</summary>
    public static List<VehicleInfo> OfNearestTiers(List<VehicleInfo> vehicles, int minRank, int maxRank)
    {
        int nearest = vehicles.Select(Distance).DefaultIfEmpty().Min();
        return vehicles.FindAll(vehicle => Distance(vehicle) == nearest);

        int Distance(VehicleInfo vehicle) => Math.Max(0, Math.Max(minRank - vehicle.GetRank(), vehicle.GetRank() - maxRank));
    }

    /// <summary>
    /// Lowers the minimum tier until most land vehicles in the range are not anti-aircraft ones, since some tiers have little else.
    /// </summary>
    public static int LowerMinRankForTanks(int min, int max)
    {
        VehicleInfo[] onLand = [.. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false).Where(vehicle =>
            vehicle.type == VehicleInfo.Type.Ground && vehicle.isBotDirveable && !vehicle.isArtillery && !IsBoat(vehicle) && vehicle.GetRank() <= max)];
        while (min > VehicleInfoManager.MinRank && onLand.Sum(vehicle => vehicle.GetRank() < min ? 0 : vehicle.isAA ? -1 : 1) <= 0)
            min--;
        return min;
    }

    /// <summary>Whether bots have vehicles for a fight at sea, or on land.</summary>
    /// <param name="map">Null for the loaded one.</param>
    public static bool HasBots(bool isAtSea, MapData? map = null) => FindBots(VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank, isAtSea, map).Count > 0;

    /// <summary>The given vehicles without boats. If there are only boats, returns them all.</summary>
    public static List<VehicleInfo> PreferLandVehicles(List<VehicleInfo> vehicles) =>
        vehicles.FindAll(static vehicle => !IsBoat(vehicle)) is { Count: > 0 } others ? others : vehicles;

    public static bool IsBoat(VehicleInfo vehicle) => vehicle.GetPreferSpawnPointType() == ESpawnPointType.OnWater;

    /// <param name="current">The bot's previous vehicle.</param>
    public static VehicleInfo? Pick(IReadOnlyList<VehicleInfo>? candidates, VehicleInfo? current)
    {
        if (candidates is null || candidates.Count == 0)
            return null;

        MemoryPressureLevel level = GetLevel();
        if (level == MemoryPressureLevel.Critical && IsCheap(current) && candidates.Contains(current!))
            return current;

        if (level != MemoryPressureLevel.Normal && VehicleModelManager.IsValid && VehicleModelManager.Instance.ResidentCount >= GetTypeBudget(level))
        {
            CheapCandidates.Clear();
            CheapCandidates.AddRange(candidates.Where(IsCheap));
            if (CheapCandidates.Count > 0)
                return Rand.Game.Pick(CheapCandidates);
        }

        return Rand.Game.Pick(candidates);
    }

    /// <summary>Limits a number of different vehicles, given how many sides share the memory.</summary>
    public static int ClampTypeBudget(int requested, int shareCount)
    {
        MemoryPressureLevel level = GetLevel();
        if (level == MemoryPressureLevel.Normal)
            return requested;

        int shares = Math.Max(1, shareCount);
        return Math.Min(requested, Math.Max(1, (GetTypeBudget(level) + shares - 1) / shares));
    }
}

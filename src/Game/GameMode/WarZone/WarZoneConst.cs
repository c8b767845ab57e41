namespace Vantrel.Core.GameMode;

/// <summary>Prices and rewards of a war zone. Tiers above the battle's average are worth more.</summary>
public static class WarZoneConst
{
    /// <summary>Minimum supply points at the start, and the points for each player in a zone that his side captures.</summary>
    public const int InitialSP = 450, CaptureSP = 150;

    public const int QueueMaxVehicles = 10;

    public static int CalcVehicleSPCost(VehicleInfo vehicle, int battleAvgRank)
    {
        int above = GetRankSurplus(vehicle.GetRank(), battleAvgRank);
        int price = vehicle.type == VehicleInfo.Type.Aviation ? 500 + 30 * above : 150 + 15 * above;
        return vehicle.isSPCostOverride ? IntMath.Round(vehicle.spCostCoefficient * price) : price;
    }

    public static int CalcKillSP(int targetRank, int battleAvgRank) => 150 + 20 * GetRankSurplus(targetRank, battleAvgRank);

    public static int CalcAssistSP(int targetRank, int battleAvgRank) => 75 + 10 * GetRankSurplus(targetRank, battleAvgRank);

    /// <summary>Tickets that a side loses with a vehicle.</summary>
    public static int CalcKillTicketCost(int targetRank, int battleAvgRank) => 5 + 2 * GetRankSurplus(targetRank, battleAvgRank);

    private static int GetRankSurplus(int rank, int battleAvgRank) => Math.Max(0, rank - battleAvgRank);
}

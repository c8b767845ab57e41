namespace Vantrel.Core.GameMode;

/// <summary>What things cost and bring in a war zone. Whatever ranks above the battle's average is worth more.</summary>
public static class WarZoneConst
{
    /// <summary>Supply points that everybody begins with, and that a zone brings each who stands in it when it falls.</summary>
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

    /// <summary>What the loss of a vehicle costs its side.</summary>
    public static int CalcKillTicketCost(int targetRank, int battleAvgRank) => 5 + 2 * GetRankSurplus(targetRank, battleAvgRank);

    private static int GetRankSurplus(int rank, int battleAvgRank) => Math.Max(0, rank - battleAvgRank);
}

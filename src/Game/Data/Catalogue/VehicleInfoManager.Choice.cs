namespace Vantrel.Core;

// Who may drive what.
public sealed partial class VehicleInfoManager
{
    /// <summary>What the player may drive within these tiers. Soldiers have none, but fight only without a server.</summary>
    public List<VehicleInfo> GetFilteredVehicles(int minRank, int maxRank) => GetAllDriveableVehicleList(ignoreModule: false)
        .FindAll(info => info.type == VehicleInfo.Type.Army ? GameDataManager.OfflineMode.Get() : IsWithin(info, minRank, maxRank));

    /// <summary>What bots may drive within these tiers. Vehicles that the player has banned stay away.</summary>
    public List<VehicleInfo> GetFilteredBotVehicles(int minRank, int maxRank, bool allowArtillery, VehicleInfo.Type vehicleType)
    {
        List<string> banned = CommonDataManager.Instance.GetBPVehicleList();
        return GetAllDriveableVehicleList(ignoreModule: false).FindAll(info => info.type == vehicleType && info.isBotDirveable &&
            IsWithin(info, minRank, maxRank) && (allowArtillery || !info.isArtillery) && !IsVehicleBanned(info, banned));
    }

    /// <summary>The list itself if it is short enough, or some of it.</summary>
    public static List<VehicleInfo> RandomPickVehicleFromList(List<VehicleInfo> vehicles, int maxVehicles) =>
        vehicles.Count <= maxVehicles ? vehicles : [.. vehicles.OrderBy(static _ => Rand.Game.Value()).Take(maxVehicles)];

    /// <summary>Whether a list of names or GUIDs has this vehicle.</summary>
    public static bool IsVehicleBanned(VehicleInfo info, List<string> banList) =>
        banList.Contains(info.GetLoadGUID()) || banList.Contains(info.GetVehicleName());

    private static bool IsWithin(VehicleInfo info, int minRank, int maxRank) => info.GetRank() >= minRank && info.GetRank() <= maxRank;
}

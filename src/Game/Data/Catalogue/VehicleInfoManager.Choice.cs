namespace Vantrel.Core;

// Decides which vehicles can fight on a map. Forms, rooms and matches ask before they load the map, battles before they offer a vehicle or give
// it to a bot. If no map is given, the loaded one is meant.
public sealed partial class VehicleInfoManager
{
    /// <summary>Whether the vehicle suits the map and the rules.</summary>
    public static bool CanFight(VehicleInfo info, MapData? map = null) => info is not FPS.WeaponInfo && SuitsRules(info) &&
        (map is null ? info.CanSpawnOnMap(MapDataManager.Instance.GetMapSupportVehicleTypes()) && PointManager.Instance.HasSpawnPoint(info.GetPreferSpawnPointType())
            : info.CanSpawnOnMap(map.GetMapSupportVehicleTypes()));

    /// <summary>Whether the vehicle can fight on the map in an online battle. Soldiers cannot.</summary>
    public static bool CanFightOnline(VehicleInfo info, MapData? map = null) => info.type != VehicleInfo.Type.Army && CanFight(info, map);

    public static bool SuitsRules(VehicleInfo info) => GetExclusionReason(info) is null;

    /// <summary>Text key of the reason that excludes the vehicle from all battles at present. Null if there is none.</summary>
    public static string? GetExclusionReason(VehicleInfo info) =>
        info is AbstractDIYVehicleInfo design && !design.HasInstalledAllItems() ? "BasicVehicleMapDownload"

        // If only modules take damage, shells could not destroy a vehicle without modules.
        : GameDataManager.IsPureModule && !info.IsSupportModuleMode() ? "IsModuleDisabled" : null;

    /// <summary>The vehicles of these ranks that the player may drive. Soldiers have no rank, and are offered only offline.</summary>
    public List<VehicleInfo> GetFilteredVehicles(int minRank, int maxRank, MapData? map = null) => GetFighters(map)
        .FindAll(info => info.type == VehicleInfo.Type.Army ? GameDataManager.OfflineMode.Get() : IsWithin(info, minRank, maxRank));

    /// <summary>The vehicles of these ranks that bots may drive, without those that the player has banned.</summary>
    public List<VehicleInfo> GetFilteredBotVehicles(int minRank, int maxRank, bool allowArtillery, VehicleInfo.Type vehicleType, MapData? map = null)
    {
        List<string> banned = CommonDataManager.Instance.GetBPVehicleList();
        return GetFighters(map).FindAll(info => info.type == vehicleType && info.isBotDirveable &&
            IsWithin(info, minRank, maxRank) && (allowArtillery || !info.isArtillery) && !IsVehicleBanned(info, banned));
    }

    /// <summary>The lowest and the highest tier of these vehicles. Soldiers have none; if there are only soldiers, the default tiers.</summary>
    public static (int Min, int Max) GetTiers(IEnumerable<VehicleInfo> vehicles)
    {
        int[] tiers = [.. vehicles.Where(static vehicle => vehicle.type != VehicleInfo.Type.Army).Select(static vehicle => vehicle.GetRank())];
        return tiers.Length > 0 ? (tiers.Min(), tiers.Max()) : (DefaultMinRank, DefaultMaxRank);
    }

    /// <summary>Returns the list itself if it is short enough, otherwise a random selection of its vehicles.</summary>
    public static List<VehicleInfo> RandomPickVehicleFromList(List<VehicleInfo> vehicles, int maxVehicles) =>
        vehicles.Count <= maxVehicles ? vehicles : [.. vehicles.OrderBy(static _ => Rand.Game.Value()).Take(maxVehicles)];

    /// <summary>
    /// Whether a list of GUIDs contains this vehicle. Old lists also contain names of the game's vehicles, which must not match a design of
    /// the same name.
    /// </summary>
    public static bool IsVehicleBanned(VehicleInfo info, List<string> banList) => banList.Exists(entry => IsEntryOf(info, entry));

    internal static void Unban(VehicleInfo info, List<string> banList) => banList.RemoveAll(entry => IsEntryOf(info, entry));

    private static bool IsEntryOf(VehicleInfo info, string entry) => entry == info.GetLoadGUID() || entry == info.GetChoiceKey();

    private static bool IsWithin(VehicleInfo info, int minRank, int maxRank) => info.GetRank() >= minRank && info.GetRank() <= maxRank;

    private List<VehicleInfo> GetFighters(MapData? map) => [.. (map is null ? GetAllDriveableVehicleList(ignoreModule: false) : Complete).Where(info => CanFight(info, map))];
}

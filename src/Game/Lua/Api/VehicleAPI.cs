namespace Vantrel.Core;

/// <summary>Vehicles to choose from, and what belongs to those in the scene.</summary>
[LuaApi]
public static class VehicleAPI
{
    /// <summary>
    /// The vehicles of these ranks that the player may drive. Soldiers have no rank, and are not listed in online battles.
    /// </summary>
    public static List<VehicleInfo> GetFilteredVehicles(int minRank, int maxRank) => VehicleInfoManager.Instance.GetFilteredVehicles(minRank, maxRank);

    /// <summary>The vehicles of these ranks that bots may drive, without those that the player has banned.</summary>
    public static List<VehicleInfo> GetFilteredBotVehicles(int minRank, int maxRank, bool allowArtillery, VehicleInfo.Type vehicleType) =>
        VehicleInfoManager.Instance.GetFilteredBotVehicles(minRank, maxRank, allowArtillery, vehicleType);

    /// <summary>At most this many vehicles of the list, picked at random.</summary>
    public static List<VehicleInfo> RandomPickVehicleFromList(List<VehicleInfo> vehicles, int maxVehicles) =>
        VehicleInfoManager.RandomPickVehicleFromList(vehicles, maxVehicles);

    /// <summary>Whether a list of names or GUIDs contains this vehicle.</summary>
    public static bool IsVehicleBanned(VehicleInfo info, List<string> banList) =>
        banList.Contains(info.GetLoadGUID()) || banList.Contains(info.GetVehicleName());

    /// <summary>Loads the picture of a vehicle, and gives it to the callback; none if that fails.</summary>
    public static void LoadVehicleThumbnail(VehicleInfo? vehicleInfo, Delegate.OnVehicleThumbnailLoadedDelegate? callback)
    {
        if (vehicleInfo is null)
            GameLog.Error(LogModule.Resource, "Failed to load thumbnail from a null vehicle info");
        else
            VehicleThumbnailLoader.Load(vehicleInfo, callback);
    }

    /// <summary>Finds the unit that a part of the scene belongs to.</summary>
    public static bool TryGetBaseInitSystemFromSceneNode(SceneObject sceneNode, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out BaseInitSystem? vehicle)
    {
        vehicle = sceneNode.GetAbove<BaseInitSystem>();
        return vehicle is not null;
    }

    /// <summary>Finds the unit that a collider belongs to, such as one that a trigger has reported.</summary>
    public static bool TryGetBaseInitSystemFromSceneNode(Collider collider, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out BaseInitSystem? vehicle) =>
        TryGetBaseInitSystemFromSceneNode(collider.Object, out vehicle);

    /// <summary>The armour of a unit, plate by plate.</summary>
    public static HitBox[] GetHitBoxes(BaseInitSystem vehicle) => [.. vehicle.GetHitBoxes()];
}

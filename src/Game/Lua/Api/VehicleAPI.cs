namespace Vantrel.Core;

/// <summary>Vehicles to choose from, and what belongs to those in the scene.</summary>
[LuaApi]
public static class VehicleAPI
{
    /// <summary>What the player may drive within these ranks. Soldiers have no rank, and are offered only without a server.</summary>
    public static List<VehicleInfo> GetFilteredVehicles(int minRank, int maxRank) => VehicleInfoManager.Instance.GetFilteredVehicles(minRank, maxRank);

    /// <summary>What bots may drive within these ranks. Vehicles that the player has banned stay away.</summary>
    public static List<VehicleInfo> GetFilteredBotVehicles(int minRank, int maxRank, bool allowArtillery, VehicleInfo.Type vehicleType) =>
        VehicleInfoManager.Instance.GetFilteredBotVehicles(minRank, maxRank, allowArtillery, vehicleType);

    /// <summary>The list itself if it is short enough, or some of it.</summary>
    public static List<VehicleInfo> RandomPickVehicleFromList(List<VehicleInfo> vehicles, int maxVehicles) =>
        VehicleInfoManager.RandomPickVehicleFromList(vehicles, maxVehicles);

    /// <summary>Whether a list of names or GUIDs has this vehicle.</summary>
    public static bool IsVehicleBanned(VehicleInfo info, List<string> banList) =>
        banList.Contains(info.GetLoadGUID()) || banList.Contains(info.GetVehicleName());

    /// <summary>Loads the picture of a vehicle, and gives it to the callback; none if it has no picture.</summary>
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

    /// <summary>Finds the unit that a collider belongs to, as triggers tell them.</summary>
    public static bool TryGetBaseInitSystemFromSceneNode(Collider collider, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out BaseInitSystem? vehicle) =>
        TryGetBaseInitSystemFromSceneNode(collider.Object, out vehicle);

    /// <summary>The armour of a unit, plate by plate.</summary>
    public static HitBox[] GetHitBoxes(BaseInitSystem vehicle) => [.. vehicle.GetHitBoxes()];
}

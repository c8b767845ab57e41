namespace Vantrel.Core;

/// <summary>Parks a vehicle in a garage, as scenery.</summary>
public sealed class GarageVehicleSpawnComponent : SceneComponent
{
    public string vehicleGuid = "";

    /// <summary>True for a random vehicle of <see cref="randomVehicleType"/> instead of the named one.</summary>
    public bool isRandomVehicle;
    public VehicleInfo.Type randomVehicleType;

    protected override void OnFirstFrame()
    {
        if (Choose() is { } vehicle)
            CreateVehicleUtility.CreateLocalBot(vehicle, Transform.Position, Transform.Rotation, TeamManager.Team.none, isKeepWreckage: true, isIdle: true);
    }

    private VehicleInfo? Choose()
    {
        if (!isRandomVehicle)
            return VehicleInfoManager.Instance.GetVehicleInfoByGuid(vehicleGuid, checkKey: true);

        List<VehicleInfo> candidates = VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false).FindAll(vehicle => vehicle.type == randomVehicleType);
        return candidates.Count == 0 ? null : Rand.Game.Pick(candidates);
    }
}

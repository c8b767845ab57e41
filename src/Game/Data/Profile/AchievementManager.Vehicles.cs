using System.Diagnostics.CodeAnalysis;
using Vantrel.Data;

namespace Vantrel.Core;

// The player's choices for vehicles. If you change one of these records, save it.
public sealed partial class AchievementManager
{
    /// <summary>The paint of a vehicle, plain if it was never chosen.</summary>
    public VehicleCamoData GetVehicleCamoData(string vehicleName) =>
        GetOrAdd(_file.Record.camoDataList, camo => camo.vehicleName == vehicleName, () => new VehicleCamoData { vehicleName = vehicleName }, () => IsVehicle(vehicleName));

    internal List<VehicleCamoData> GetAllCamoData() => _file.Record.camoDataList;

    public List<EquipmentStorageData> GetEquipmentStorageDataList() => _file.Record.equipmentStorageDataList_v2;

    public bool TryGetVehicleDecalPlacementData(string vehicleGuid, [NotNullWhen(true)] out VehicleDecalPlacementData? decals)
    {
        decals = _file.Record.vehicleDecalPlacementDataList_v4.Find(vehicle => vehicle.vehicleGuid == vehicleGuid);
        return decals is not null;
    }

    /// <summary>The decals of a vehicle: a new, empty record if it has none yet.</summary>
    public VehicleDecalPlacementData CreateVehicleDecalPlacementData(string vehicleGuid) =>
        GetOrAdd(_file.Record.vehicleDecalPlacementDataList_v4, vehicle => vehicle.vehicleGuid == vehicleGuid, () => new VehicleDecalPlacementData { vehicleGuid = vehicleGuid }, () => IsVehicle(vehicleGuid));

    public bool TryGetVehicleGunMarkData(string vehicleGuid, [NotNullWhen(true)] out VehicleGunMarkData? marks)
    {
        marks = _file.Record.vehicleGunMarkDataList.Find(vehicle => vehicle.vehicleGuid == vehicleGuid);
        return marks is not null;
    }

    public VehicleGunMarkData GetOrCreateVehicleGunMarkData(string vehicleGuid) =>
        GetOrAdd(_file.Record.vehicleGunMarkDataList, vehicle => vehicle.vehicleGuid == vehicleGuid, () => new VehicleGunMarkData { vehicleGuid = vehicleGuid }, () => IsVehicle(vehicleGuid));

    public void SaveVehicleData() => SaveStorage();
    public void SaveVehicleDecalPlacementData() => SaveStorage();

    /// <summary>The player's vehicle queues for battles against others.</summary>
    public List<ClientUserVehicleQueue> GetMatchQueues()
    {
        if (!GameDataManager.isSupervisedVersion && CommonDataManager.FillQueues(_file.Record.matchQueues, EPresetVehicleQueueType.Match))
            SaveStorage();
        return _file.Record.matchQueues;
    }

    /// <summary>
    /// Returns the player's record of a vehicle or a person, and creates a missing one. If a script has invented the name, the new record is
    /// not stored.
    /// </summary>
    private static T GetOrAdd<T>(List<T> all, Predicate<T> isWanted, Func<T> make, Func<bool> exists) where T : class
    {
        if (all.Find(isWanted) is { } known)
            return known;

        T made = make();
        if (LuaOwner.Current is null || exists())
            all.Add(made);
        return made;
    }

    /// <param name="key">A GUID or a name: both are used as keys.</param>
    private static bool IsVehicle(string key) => (VehicleInfoManager.Instance.GetVehicleInfoByGuid(key, checkKey: true) ?? VehicleInfoManager.Instance.GetVehicleInfoByName(key, checkKey: true)) is not null;
}

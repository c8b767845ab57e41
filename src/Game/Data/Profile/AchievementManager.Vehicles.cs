using System.Diagnostics.CodeAnalysis;
using Vantrel.Data;

namespace Vantrel.Core;

// What the player's vehicles wear and carry. Whoever changes one of these records saves.
public sealed partial class AchievementManager
{
    /// <summary>The paint of a vehicle, plain if it was never chosen.</summary>
    public VehicleCamoData GetVehicleCamoData(string vehicleName)
    {
        List<VehicleCamoData> all = _file.Record.camoDataList;
        VehicleCamoData? one = all.Find(camo => camo.vehicleName == vehicleName);
        if (one is null)
            all.Add(one = new VehicleCamoData { vehicleName = vehicleName });
        return one;
    }

    internal List<VehicleCamoData> GetAllCamoData() => _file.Record.camoDataList;

    public List<EquipmentStorageData> GetEquipmentStorageDataList() => _file.Record.equipmentStorageDataList_v2;

    public bool TryGetVehicleDecalPlacementData(string vehicleGuid, [NotNullWhen(true)] out VehicleDecalPlacementData? decals)
    {
        decals = _file.Record.vehicleDecalPlacementDataList_v4.Find(vehicle => vehicle.vehicleGuid == vehicleGuid);
        return decals is not null;
    }

    /// <summary>For a vehicle that has none yet.</summary>
    public VehicleDecalPlacementData CreateVehicleDecalPlacementData(string vehicleGuid)
    {
        var decals = new VehicleDecalPlacementData { vehicleGuid = vehicleGuid };
        _file.Record.vehicleDecalPlacementDataList_v4.Add(decals);
        return decals;
    }

    public bool TryGetVehicleGunMarkData(string vehicleGuid, [NotNullWhen(true)] out VehicleGunMarkData? marks)
    {
        marks = _file.Record.vehicleGunMarkDataList.Find(vehicle => vehicle.vehicleGuid == vehicleGuid);
        return marks is not null;
    }

    public VehicleGunMarkData GetOrCreateVehicleGunMarkData(string vehicleGuid)
    {
        if (!TryGetVehicleGunMarkData(vehicleGuid, out VehicleGunMarkData? marks))
            _file.Record.vehicleGunMarkDataList.Add(marks = new VehicleGunMarkData { vehicleGuid = vehicleGuid });
        return marks;
    }

    public void SaveVehicleData() => SaveStorage();
    public void SaveVehicleDecalPlacementData() => SaveStorage();

    /// <summary>The player's line-ups for battles against others.</summary>
    public List<ClientUserVehicleQueue> GetMatchQueues()
    {
        if (!GameDataManager.isSupervisedVersion && CommonDataManager.FillQueues(_file.Record.matchQueues, EPresetVehicleQueueType.Match))
            SaveStorage();
        return _file.Record.matchQueues;
    }
}

/*
 * Describes a named, ordered list of vehicles as a configuration record, marked for either Room or
 * Match.
 */
using Vantrel.Core;

namespace Vantrel.Data;

public enum EPresetVehicleQueueType { Room = 0, Match = 1 }

/// <summary>A row of vehicles with which players begin.</summary>
[StoredName("Vantrel.Data.PresetVehicleQueueConfig")]
[LuaApi]
public sealed class PresetVehicleQueueConfig : SerializedGameConfig
{
    public EPresetVehicleQueueType vehicleQueueType;
    public LocalizedName queueName = new();
    public List<PresetVehicleQueue> VehicleQueues = [];

    public override EConfigType GetConfigType() => EConfigType.PresetQueue;
    public override string GetSaveFolder() => "PresetVehicleQueue";
    /// <summary>
    /// The text depends on the player's language, so one record can return different names; don't
    /// use it as a stable key.
    /// </summary>
    public override string GetName() => queueName.GetDisplayName();
}

[LuaApi]
public sealed class PresetVehicleQueue
{
    public string vehicleName = "";
    public string vehicleGuid = "";
}

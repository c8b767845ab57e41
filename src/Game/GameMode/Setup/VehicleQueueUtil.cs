namespace Vantrel.Core;

/// <summary>How the vehicles of a battle are chosen.</summary>
public enum VehicleStrategyType { Rank = 0, Queue = 1 }

public static class VehicleQueueUtil
{
    /// <summary>Maximum number of vehicles in most queues for battles against bots.</summary>
    public const int MaxVehicles = 30;

    /// <summary>Finds a queue by its GUID. The player's own queues come before those from packages.</summary>
    public static ClientUserVehicleQueue? FindQueueByGuid(string? queueGuid) => string.IsNullOrEmpty(queueGuid)
        ? null
        : CommonDataManager.Instance.GetRoomPresetQueues()
            .Concat(CommonDataManager.Instance.GetWarZoneQueues())
            .Concat(BuiltInVehicleQueueManager.Instance.MatchVehicleQueue)
            .FirstOrDefault(queue => queue.guid == queueGuid);

    /// <summary>Reads the queue stored under a key of a mode's settings.</summary>
    public static ClientUserVehicleQueue? Read(string group, string key) => FindQueueByGuid(StorageAPI.GetStringValue(group, key, ""));

    /// <summary>Stores the choice of a queue. Null does not overwrite a queue whose package is only missing at present.</summary>
    public static void Write(string group, string key, ClientUserVehicleQueue? queue)
    {
        if (queue is not null || Read(group, key) is not null)
            StorageAPI.SetStringValue(group, key, queue?.guid ?? "");
    }

    /// <summary>The queue's vehicles that can fight on a map.</summary>
    /// <param name="map">Null for the loaded one.</param>
    public static List<VehicleInfo> VehiclesOf(ClientUserVehicleQueue? queue, MapData? map = null)
    {
        var vehicles = new List<VehicleInfo>();
        VehicleInfoManager.Instance.ResolveVehicleGuidsForMap(queue?.vehicleGuids, vehicles, map);
        return vehicles;
    }
}

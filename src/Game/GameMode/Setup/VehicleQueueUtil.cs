namespace Vantrel.Core;

/// <summary>How the vehicles of a battle are chosen.</summary>
public enum VehicleStrategyType { Rank = 0, Queue = 1 }

public static class VehicleQueueUtil
{
    /// <summary>So many vehicles a queue for a battle against bots may hold.</summary>
    public const int MaxVehicles = 30;

    /// <summary>The queue that a mode's settings name. The player's own come before those of packages.</summary>
    public static ClientUserVehicleQueue? FindQueueByGuid(string? queueGuid) => string.IsNullOrEmpty(queueGuid)
        ? null
        : CommonDataManager.Instance.GetRoomPresetQueues()
            .Concat(CommonDataManager.Instance.GetWarZoneQueues())
            .Concat(BuiltInVehicleQueueManager.Instance.MatchVehicleQueue)
            .FirstOrDefault(queue => queue.guid == queueGuid);

    /// <summary>The queue that a mode's settings keep under a key.</summary>
    public static ClientUserVehicleQueue? Read(string group, string key) => FindQueueByGuid(StorageAPI.GetStringValue(group, key, ""));

    /// <summary>Keeps a choice. Without one, the queue of a package that is missing today stays chosen.</summary>
    public static void Write(string group, string key, ClientUserVehicleQueue? queue)
    {
        if (queue is not null || Read(group, key) is not null)
            StorageAPI.SetStringValue(group, key, queue?.guid ?? "");
    }

    /// <summary>Those of its vehicles that could fight on a map.</summary>
    /// <param name="map">Null for the loaded one.</param>
    public static List<VehicleInfo> VehiclesOf(ClientUserVehicleQueue? queue, MapData? map = null)
    {
        var vehicles = new List<VehicleInfo>();
        VehicleInfoManager.Instance.ResolveVehicleGuidsForMap(queue?.vehicleGuids, vehicles, map);
        return vehicles;
    }
}

using Vantrel.Data;

namespace Vantrel.Core;

// The player's vehicle queues for rooms, offline battles and war zones. They begin as copies of the game's own queues.
public sealed partial class CommonDataManager
{
    public List<ClientUserVehicleQueue> GetRoomPresetQueues()
    {
        if (FillQueues(_file.Record.roomPresetQueues, EPresetVehicleQueueType.Room))
            SaveQueues("EnsureRoomPresetQueues");
        return _file.Record.roomPresetQueues;
    }

    public List<ClientUserVehicleQueue> GetWarZoneQueues()
    {
        if (FillQueues(_file.Record.warZoneQueues, EPresetVehicleQueueType.Match))
            SaveQueues("EnsureWarZoneQueues");
        return _file.Record.warZoneQueues;
    }

    /// <summary>
    /// Fills an empty list with the game's own queues, translates their names, and gives each queue a GUID. True if anything has changed.
    /// </summary>
    internal static bool FillQueues(List<ClientUserVehicleQueue> queues, EPresetVehicleQueueType type)
    {
        bool isChanged = false;
        if (queues.Count == 0)
        {
            foreach (PresetVehicleQueueConfig preset in ConfigManager.Instance.GetConfigList<PresetVehicleQueueConfig>(EConfigType.PresetQueue))
            {
                if (preset.vehicleQueueType == type)
                    queues.Add(QueueOf(preset));
            }

            isChanged = queues.Count > 0;
        }

        foreach (ClientUserVehicleQueue queue in queues.Where(static queue => queue.givenName.Length > 0 && queue.queueName == queue.givenName))
        {
            if (ConfigManager.Instance.GetConfig<PresetVehicleQueueConfig>(queue.guid)?.GetName() is not { } name || name == queue.givenName)
                continue;

            queue.queueName = queue.givenName = name;
            isChanged = true;
        }

        foreach (ClientUserVehicleQueue queue in queues.Where(queue => queue.guid.Length == 0))
        {
            queue.EnsureGuid();
            isChanged = true;
        }

        return isChanged;
    }

    private void SaveQueues(string step)
    {
        SaveStorage();
        GameLog.Info(LogModule.System, $"{step} is Dirty and saved");
    }

    private static ClientUserVehicleQueue QueueOf(PresetVehicleQueueConfig preset) => new()
    {
        guid = preset.guid,
        queueName = preset.GetName(),
        givenName = preset.GetName(),
        vehicleGuids = [.. preset.VehicleQueues.Select(vehicle => vehicle.vehicleGuid)]
    };
}

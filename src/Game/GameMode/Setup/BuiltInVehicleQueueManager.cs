/*
 * Turns vehicle queue data into read-only queues, kept in one list for matches and one for
 * lobbies. A dictionary remembers the queue made from each data object, so that removal and
 * renaming reach the same instance that the lists hold. Display names are fetched when a queue is
 * added, and again whenever a language is loaded.
 */
namespace Vantrel.Core;

/// <summary>The vehicle queues from packages.</summary>
public sealed class BuiltInVehicleQueueManager : IManager<BuiltInVehicleQueueManager>
{
    private readonly Dictionary<BuiltInVehicleQueueData, ClientUserVehicleQueue> _queueOf = [];

    public List<ClientUserVehicleQueue> MatchVehicleQueue { get; } = [];
    public List<ClientUserVehicleQueue> LobbyVehicleQueue { get; } = [];

    /// <summary>
    /// For an unknown queue type ListOf gives null, and the ?. then skips the whole argument, so
    /// the dictionary gets no entry either. RemoveVehicleQueueData relies on this.
    /// </summary>
    public void AddVehicleQueueData(BuiltInVehicleQueueData data) => ListOf(data)?.Add(_queueOf[data] = new ClientUserVehicleQueue
    {
        guid = data.guid,
        isReadOnly = true,
        queueName = data.queueName.GetDisplayName(),
        vehicleGuids = [.. data.vehicleGuids.Select(static vehicle => vehicle.vehicleGuid)]
    });

    /// <summary>Removes a queue when its package is removed or replaced by a newer version.</summary>
    public void RemoveVehicleQueueData(BuiltInVehicleQueueData data)
    {
        if (_queueOf.Remove(data, out ClientUserVehicleQueue? queue))
            ListOf(data)!.Remove(queue);
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        Listen(LocalizationManager.onLangLoaded, Rename);
    }

    private void Rename()
    {
        foreach ((BuiltInVehicleQueueData data, ClientUserVehicleQueue queue) in _queueOf)
            queue.queueName = data.queueName.GetDisplayName();
    }

    private List<ClientUserVehicleQueue>? ListOf(BuiltInVehicleQueueData data) => data.vehicleQueueType switch
    {
        UserVehicleQueueType.Match => MatchVehicleQueue,
        UserVehicleQueueType.Lobby => LobbyVehicleQueue,
        _ => null
    };
}

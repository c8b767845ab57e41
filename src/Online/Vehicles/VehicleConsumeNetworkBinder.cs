/*
 * Links a vehicle's smoke and extinguisher items with the network in both directions. ApplyState
 * writes a received state into an item, and HandleStateChanged sends an item's state when it is
 * used under local control. Both look items up in _itemsByType, which Bind fills and Dispose
 * empties, so ApplyState does nothing while no vehicle is bound.
 */
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Reports how much smoke and how many extinguishers a vehicle has left.</summary>
public sealed class VehicleConsumeNetworkBinder(AbstractClientBattleVehicleEntity entity) : Listener, IDisposable
{
    private readonly Dictionary<EVehicleConsumeType, VehicleConsumeItem> _itemsByType = [];

    public void Bind(VehicleInitSystem vehicle, VehicleConsumeState? smoke, VehicleConsumeState? extinguisher)
    {
        Dispose();
        if (vehicle.vehicleComponents.baseVehiclePawn is not { } pawn)
            return;

        Listen(vehicle.OnVehicleDestroyed, Dispose);
        BindItem(EVehicleConsumeType.EVehicleConsumeTypeSmoke, pawn.SmokeConsumeItem, smoke);
        BindItem(EVehicleConsumeType.EVehicleConsumeTypeFireExtinguisher, pawn.FireExtinguisherItem, extinguisher);
    }

    public void ApplyState(EVehicleConsumeType type, VehicleConsumeState? state)
    {
        if (state is not null && _itemsByType.TryGetValue(type, out VehicleConsumeItem? item))
            item.RefreshProperty(state.Count, state.UsedTime);
    }

    public void Dispose()
    {
        StopAllListening();
        _itemsByType.Clear();
    }

    private void BindItem(EVehicleConsumeType type, VehicleConsumeItem item, VehicleConsumeState? state)
    {
        // Add throws on a duplicate type, so Bind has to clear the map first. ApplyState needs the
        // entry to find the item, and listening starts last so that the restored state is not
        // reported.
        _itemsByType.Add(type, item);
        ApplyState(type, state);
        Listen(item.OnConsumeEmit, HandleStateChanged);
    }

    private void HandleStateChanged(VehicleConsumeItem item)
    {
        if (!entity.IsLocalControl())
            return;

        // The event passes only the item, so its type is found by searching the map backwards.
        EVehicleConsumeType type = _itemsByType.First(bound => bound.Value == item).Key;
        SendBattleMessageHelper.CmdControllerVehicleConsume(entity.GetVehicleId(), type, new VehicleConsumeState { Count = item.GetCount(), UsedTime = item.GetLastUsedTime() });
    }
}

/*
 * Links the launchers of one vehicle to battle messages. Bind numbers them, subscribes to their
 * events and fills the table that all message handling shares. HandleReplenished and
 * HandleIntercepted turn local events into messages, while ApplyState and ApplyIntercept look up
 * the launcher by its index and ignore an unknown one, as before Bind or after Dispose.
 */
using Network.Battle;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// Synchronizes the launchers of a vehicle's active protection system. The client that controls the projectile reports interceptions:
/// only that client knows the exact path.
/// </summary>
public sealed class ApsNetworkBinder(AbstractClientBattleVehicleEntity entity) : Listener, IDisposable
{
    /// <summary>Key: the launcher's index on its vehicle.</summary>
    private readonly Dictionary<uint, VehicleApsAttachmentComponent> _componentsByIndex = [];

    public void Bind(VehicleInitSystem vehicle, List<APSConsumeState> states)
    {
        // Makes a repeated Bind possible: with old entries left, Add would throw on a duplicate
        // index.
        Dispose();
        Listen(vehicle.OnVehicleDestroyed, Dispose);
        foreach ((int index, VehicleApsAttachment launcher) in vehicle.vehicleComponents.GetAttachments<VehicleApsAttachment>().Index())
        {
            // A skipped launcher still uses up its number: if only the second of three has no
            // component, the keys are 0 and 2.
            if (launcher.Component is not { } component)
                continue;

            component.SetApsIndex(index);
            _componentsByIndex.Add((uint)index, component);
            Listen(component.OnIntercepted, HandleIntercepted);
            Listen(component.GetConsumeItem().OnReplenishEmit, HandleReplenished);
            // The last matching record wins. It is applied before SendState, so that the report
            // below contains the restored charges.
            if (states.FindLast(state => state.ApsIndex == index) is { } known)
                ApplyState(known);
            if (entity.IsLocalControl())
                SendState(component);
        }
    }

    public void ApplyState(APSConsumeState state)
    {
        if (_componentsByIndex.TryGetValue(state.ApsIndex, out VehicleApsAttachmentComponent? component))
            component.GetConsumeItem().RefreshProperty(state.AmmoRemaining, state.LastFireTime);
    }

    /// <summary>Shows an interception that another client has reported.</summary>
    public void ApplyIntercept(uint apsIndex, long bulletUid, Vector3 point, bool isSuccessful)
    {
        if (_componentsByIndex.TryGetValue(apsIndex, out VehicleApsAttachmentComponent? component))
            component.ApplyInterceptEffect(bulletUid, point, isSuccessful);
    }

    public void Dispose()
    {
        StopAllListening();
        _componentsByIndex.Clear();
    }

    private void HandleReplenished(VehicleConsumeItem item)
    {
        // The event passes only the item, so its launcher is searched for, to get the index for
        // the message.
        if (entity.IsLocalControl() && _componentsByIndex.Values.FirstOrDefault(component => component.GetConsumeItem() == item) is { } component)
            SendState(component);
    }

    private void HandleIntercepted(APSInterceptInfo info)
    {
        // Control of the attacker counts here, not control of the defending entity. An unknown
        // attacker gives null, and nothing is sent.
        if (BattleService.G?.VehicleEntityManager.GetVehicleEntityFromVehicleId((uint)info.attackerVehicleIndex)?.IsLocalControl() == true)
            SendBattleMessageHelper.CmdPlayerAPSIntercept(entity.GetVehicleId(), (uint)info.apsIndex, info.bulletUid, info.interceptPoint, info.interceptDirection, info.isSuccessful);
    }

    /// <summary>
    /// Sends the two values that ApplyState passes on, as totals and not as changes.
    /// </summary>
    private void SendState(VehicleApsAttachmentComponent component)
    {
        VehicleConsumeItem charges = component.GetConsumeItem();
        SendBattleMessageHelper.CmdPlayerAPSState(entity.GetVehicleId(), new APSConsumeState
        {
            ApsIndex = (uint)component.GetApsIndex(),
            AmmoRemaining = charges.GetCount(),
            LastFireTime = charges.GetLastUsedTime()
        });
    }
}

/*
 * Sends one vehicle's radar changes to the server as battle commands. Bind restores a snapshot if
 * there is one, subscribes to the radar's events and reports the current state once. From then on
 * the handlers convert each event's values and send them, but only while the entity is under local
 * control. Dispose ends the subscriptions; it also runs when the vehicle is destroyed and at the
 * start of each Bind.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using FlightRadarState = Network.Battle.FlightRadarState;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Reports the state of a vehicle's radar, its target, and released chaff.</summary>
public sealed class RadarNetworkBinder(AbstractClientBattleVehicleEntity entity) : Listener, IDisposable
{
    public void Bind(BaseInitSystem vehicle, BaseRadarSystem radar, FlightRadarState? snapshot)
    {
        // Without this, binding a second time would leave the handlers subscribed twice and send
        // each change twice.
        Dispose();
        Listen(vehicle.OnVehicleDestroyed, Dispose);
        // Restoring comes before the radar's events are listened to, so changes made by it are not
        // sent back as new ones.
        if (snapshot is not null)
            Restore(radar, snapshot);

        Listen(radar.OnRadarStateChanged, HandleStateChanged);
        Listen(radar.OnRadarLockChanged, HandleLockChanged);
        Listen(radar.OnRadarEmission, HandleEmission);
        Listen(radar.OnChaffDeployed, HandleChaffDeployed);
        HandleStateChanged(entity.GetVehicleId(), radar.WorkMode, radar.SignalMode, radar.ChaffRemaining);
    }

    public void Dispose() => StopAllListening();

    private static void Restore(BaseRadarSystem radar, FlightRadarState snapshot)
    {
        radar.RestoreNetworkState(snapshot.WorkMode.ToQuelt(), snapshot.SignalMode.ToQuelt(), snapshot.ChaffRemaining);
        // The lock is restored only if the snapshot carries a target id and that id leads to an
        // existing vehicle. Otherwise the radar's lock is left as it is.
        if (snapshot.ShouldSerializeLockedTargetVehicleId() &&
            BattleService.G?.VehicleEntityManager.GetVehicleEntityFromVehicleId(snapshot.LockedTargetVehicleId)?.Vehicle is { } target)
        {
            radar.SetRemoteLockState(isLocked: true, target);
        }
    }

    private void HandleStateChanged(uint vehicleId, ERadarWorkMode workMode, ERadarSignalMode signalMode, int chaffRemaining)
    {
        // Control is checked at each event rather than in Bind, so a change of control takes
        // effect without binding again.
        if (entity.IsLocalControl())
            SendBattleMessageHelper.CmdPlayerRadarState(vehicleId, workMode.ToBattle(), signalMode.ToBattle(), chaffRemaining);
    }

    private void HandleLockChanged(uint vehicleId, bool isLocked, uint targetVehicleId)
    {
        if (entity.IsLocalControl())
            SendBattleMessageHelper.CmdPlayerRadarLock(vehicleId, isLocked, targetVehicleId);
    }

    private void HandleEmission(uint vehicleId, uint targetVehicleId, ERWRThreatType threatType)
    {
        if (entity.IsLocalControl())
            SendBattleMessageHelper.CmdPlayerRadarEmission(vehicleId, targetVehicleId, threatType.ToBattle());
    }

    private void HandleChaffDeployed(uint vehicleId, Vector3 position, Vector3 velocity, float duration)
    {
        if (entity.IsLocalControl())
            SendBattleMessageHelper.CmdPlayerChaffDeploy(vehicleId, position, velocity, duration);
    }
}

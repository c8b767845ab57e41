/*
 * Connects battle message types to the code that applies them. AddRoutes registers the handlers
 * group by group; most unpack a message and pass its fields to G, the current battle mode, or to
 * one of its entity managers. G is read when a message is handled, not when its route is
 * registered, so the routes are not tied to one mode object. Messages about a missing vehicle, or
 * for another kind of mode, are skipped where the handler uses a null-conditional call.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;
using Network.Common;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Message.Battle;

// Handlers of all battle messages. Pooled messages return to their pool after their handler (OnPooled), so only parts of the others (On) may be
// kept.
public sealed partial class BattleMessageHandler
{
    /// <summary>
    /// Looked up through G on each use, so it belongs to the mode that is current at that moment.
    /// </summary>
    private static BattleVehicleClientEntityManager Vehicles => G.VehicleEntityManager;

    private void AddRoutes()
    {
        // The empty handler gives this answer a route although nothing has to be done with it
        // here.
        On<RspJoinBattleRoom>(static _ => { });
        AddModeRoutes();
        AddVehicleRoutes();
        AddDamageRoutes();
        AddEquipmentRoutes();
        AddRadarRoutes();
    }

    private void AddModeRoutes()
    {
        OnPooled<RspHeartBeat>(static m => G.SetHeartBeat(m.ClientTime, m.ServerTime));
        // Not pooled, so the player state handed over may be kept after the handler returns.
        On<RspBroadcastNewPlayerJoinBattleRoom>(static m => G.AddNewPlayer(m.NewJoinedBattlePlayerState!));
        On<RspBroadcastRemovePlayerFromBattleRoom>(static m => G.RemovePlayer(m.PlayerId));
        OnPooled<RspBroadcastLogicHostPlayerId>(static m => G.SetLogicHost(m.LogicHostPlayerId));
        // The request's content is not read: receiving it is enough to collect the spawn points
        // and upload them.
        On<RpcCollectBattleScene>(static _ => SendBattleMessageHelper.CmdUploadBattleScene(SpawnPointCollector.Collect()));
        OnPooled<RspBroadcastModeScore>(static m =>
        {
            // The message is pooled, so RefreshModeScore passes m.Score to Set on the mode's own
            // score object instead of storing it. A handler that kept the reference would later
            // see the data of another message.
            G.RefreshModeScore(m.Score!);
            m.PlayerScores.ForEach(G.PlayerEntityManager.SetScore);
        });
        On<RspBattleResult>(static m => G.SetBattleResult(m.IsWin));
        // The position is optional. Zero can stand in for it because SetChat uses the position
        // only for pop texts.
        OnPooled<RspBroadcastChat>(static m => G.SetChat(m.ChatType, m.Text, m.TargetPosition?.ToQuelt() ?? Vector3.Zero, m.TacticAction, m.PlayerId));
        // In a mode without capture zones the cast gives null and the message has no effect. The
        // queue numbers below work the same way for StandardWarNetGameMode.
        OnPooled<RspBroadcastCaptureZoneState>(static m => (G as CaptureZoneNetGameMode)?.SetZoneState(m.CaptureZoneState!));
        OnPooled<RspVehicleQueueUseNumber>(static m => (G as StandardWarNetGameMode)?.SetVehicleQueueUseNumber(m.VehicleGuid, m.UseNumber));
    }

    private void AddVehicleRoutes()
    {
        // Registered with On because the message carries the complete state of a new vehicle,
        // parts of which may then be kept.
        On<RspBroadcastPlayerJoinVehicle>(AddVehicle);
        OnPooled<RspBroadcastVehicleEntityRemoved>(static m => Vehicles.SetVehicleRemoved(m.VehicleId));
        OnPooled<RspBroadcastBotProxy>(static m => Vehicles.SetBotProxy(m.VehicleBotProxies));
        OnPooled<RspBroadcastVehicleTransformMove>(static m => Vehicles.RefreshVehicleTransform(m.VehicleId, m.VehicleTransform!));
        OnPooled<RspBroadcastForceVehicleMoveToPosition>(static m => Vehicles.SetForceVehicleMoveToPosition(m.VehicleId, m.VehicleTransform!));
        OnPooled<RspBroadcastPlayerTankMovement>(static m => Vehicles.RefreshPlayerTankMovement(m.VehicleId, m.TankMovement!));
        OnPooled<RspBroadcastPlayerTurretTransform>(static m => Vehicles.RefreshPlayerTurretTransform(m.VehicleId, m.TurretTransform!));
        OnPooled<RspBroadcastPlayerFire>(static m => Vehicles.SetPlayerFire(m.VehicleId, m.FireIndex));
        OnPooled<RspBroadcastPlayerBulletFire>(static m => Vehicles.SetPlayerBulletFire(m.VehicleId, m.OneBullet!));
        OnPooled<RspBroadcastOneBulletTransform>(static m => Vehicles.SetOneBulletTransform(m.BulletUid, m.Transform!));
    }

    private void AddDamageRoutes()
    {
        OnPooled<RspPlayerBulletApplyDamage>(static m => Vehicles.SetPlayerBulletApplyDamage(m.VehicleId, m.BulletApplyDamage!));
        OnPooled<RspHostPlayerHpChanged>(static m => Vehicles.SetHostPlayerHp(m.VehicleId, m.Hp));
        OnPooled<RspHostPlayerModuleStateChanged>(static m => Vehicles.SetHostModuleState(m.VehicleId, m.VehicleModuleState!));
        OnPooled<RspHostPlayerDamageReplay>(static m => Vehicles.SetHostPlayerDamageReplay(m.DamageReplay!));
        OnPooled<RspBroadcastPlayerDestroyed>(static m => Vehicles.SetPlayerDestroyed(m.VehicleId));
        OnPooled<RspHostPlayerBaseFire>(static m => Vehicles.HandleHostPlayerBaseFire(m.VehicleId, m.BaseFire!));
        OnPooled<RspHostPlayerBaseState>(static m => Vehicles.HandleHostPlayerBaseState(m.VehicleId, m.BasePlayerState!));
        OnPooled<RspBroadcastPlayerBuffChanged>(static m => Vehicles.SetPlayerBuffChanged(m.BuffInfo!));
        OnPooled<RspBroadcastActiveBuffChanged>(static m => Vehicles.SetActiveBuffChanged(m.VehicleId, m.Operation, m.ActiveBuff!));
        OnPooled<RspBroadcastVehicleCrewSubstitute>(static m => Vehicles.SetVehicleCrewSubstitute(m.VehicleId, m.VehicleCrewSubstitute!));
    }

    private void AddEquipmentRoutes()
    {
        OnPooled<RspBroadcastModuleAmmunitionCount>(static m => Vehicles.SetModuleAmmunitionCount(m.VehicleId, m.AmmunitionCounts));
        OnPooled<RspBroadcastFireSystemAmmunitionCount>(static m => Vehicles.SetFireSystemAmmunitionCount(m.VehicleId, m.AmmunitionCounts));
        OnPooled<RspBroadcastVehicleConsume>(static m => Vehicles.SetVehicleConsume(m.VehicleId, m.VehicleConsumeType, m.VehicleConsumeState!));
        // Smoke, and chaff below, are created by the same calls that SetSnapshot makes, so areas
        // that existed when the player joined and later ones are built alike. Change both places
        // together.
        OnPooled<RspBroadcastCreateSmokeArea>(static m => G.SmokeEntityManager.CreateClientSmoke(m.SmokeAreaState!));
        OnPooled<RspBroadcastPlayerChaffDeploy>(static m => G.ChaffEntityManager.CreateClientChaff(m.VehicleId, m.Position!, m.Velocity!, m.EndTime));
        OnPooled<RspBroadcastPlayerAPSState>(static m =>
        {
            // A message without a state changes nothing, and neither does one for an aircraft or
            // an unknown vehicle, for which TankOf gives null.
            if (m.ApsState is { } state)
                TankOf(m.VehicleId)?.SetPlayerAPSState(state);
        });
        OnPooled<RspBroadcastPlayerAPSIntercept>(static m =>
            TankOf(m.VehicleId)?.SetPlayerAPSIntercept(m.ApsIndex, m.InterceptedBulletUid, m.InterceptPoint!.ToQuelt(), m.IsSuccessful));
    }

    private void AddRadarRoutes()
    {
        OnPooled<RspBroadcastPlayerRadarState>(static m =>
            Vehicles.GetVehicleEntityFromVehicleId(m.VehicleId)?.SetRadarState(m.WorkMode, m.SignalMode, m.ChaffRemaining));
        // Null means no lock. It is passed when IsLocked is false, whatever TargetVehicleId holds,
        // and also when the locked target does not exist on this client.
        OnPooled<RspBroadcastPlayerRadarLock>(static m =>
            Vehicles.GetVehicleEntityFromVehicleId(m.VehicleId)?.SetRadarLock(m.IsLocked ? Vehicles.GetVehicleEntityFromVehicleId(m.TargetVehicleId) : null));
        OnPooled<RspBroadcastPlayerRadarEmission>(static m =>
        {
            // TargetVehicleId is the vehicle that is warned, VehicleId the one that emits. Both
            // need a unit in the scene, and the target a radar system; otherwise the warning is
            // dropped.
            if (VehicleOf(m.TargetVehicleId) is { } target && target.GetRadarSystem() is { } radar && VehicleOf(m.VehicleId) is { } source)
                radar.ReceiveRWRThreat(VectorMath.NormalizeOrZero(source.GetPosition() - target.GetPosition()), m.ThreatType.ToQuelt(), source);
        });
    }

    private static void AddVehicle(RspBroadcastPlayerJoinVehicle message)
    {
        // Test the error first: a refusal must reach RefuseVehicle, which clears the pending
        // request so that the player can ask for the same vehicle again at once. On success the
        // message may concern any player's vehicle; HandleGranted, called by AddNewTank and
        // AddNewFlight, clears the request only if the driver is this player. A success without
        // either state is ignored.
        if (message.ErrorCode != ErrorCode.ErrorCodeSuccess)
            G.RefuseVehicle(message.ErrorCode);
        else if (message.TankVehicleState is { } tank)
            G.AddNewTank(tank);
        else if (message.FlightVehicleState is { } aircraft)
            G.AddNewFlight(aircraft);
    }

    /// <summary>Finds a vehicle's unit in the scene. Null if it does not exist, or not yet.</summary>
    private static BaseInitSystem? VehicleOf(uint vehicleId) => Vehicles.GetVehicleEntityFromVehicleId(vehicleId)?.Vehicle;

    /// <summary>
    /// Null both for an unknown vehicle and for one that is not a tank, so callers need the
    /// null-conditional call.
    /// </summary>
    private static ClientTankVehicleEntity? TankOf(uint vehicleId) => Vehicles.GetVehicleEntityFromVehicleId(vehicleId) as ClientTankVehicleEntity;
}

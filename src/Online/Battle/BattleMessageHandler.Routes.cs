using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;
using Network.Common;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Message.Battle;

// What each message does. Those that come often are used again (Pooled); of the rest, the battle may keep parts (Plain).
public sealed partial class BattleMessageHandler
{
    private static BattleVehicleClientEntityManager Vehicles => G.VehicleEntityManager;

    private void AddRoutes()
    {
        Plain<RspJoinBattleRoom>(static _ => { });
        AddModeRoutes();
        AddVehicleRoutes();
        AddDamageRoutes();
        AddEquipmentRoutes();
        AddRadarRoutes();
    }

    private void AddModeRoutes()
    {
        Pooled<RspHeartBeat>(static m => G.SetHeartBeat(m.ClientTime, m.ServerTime));
        Plain<RspBroadcastNewPlayerJoinBattleRoom>(static m => G.AddNewPlayer(m.NewJoinedBattlePlayerState!));
        Plain<RspBroadcastRemovePlayerFromBattleRoom>(static m => G.RemovePlayer(m.PlayerId));
        Pooled<RspBroadcastLogicHostPlayerId>(static m => G.SetLogicHost(m.LogicHostPlayerId));
        Plain<RpcCollectBattleScene>(static _ => SendBattleMessageHelper.CmdUploadBattleScene(BattleScenes.Collect()));
        Pooled<RspBroadcastModeScore>(static m =>
        {
            G.RefreshModeScore(m.Score!);
            m.PlayerScores.ForEach(G.PlayerEntityManager.SetScore);
        });
        Plain<RspBattleResult>(static m => G.SetBattleResult(m.IsWin));
        Pooled<RspBroadcastChat>(static m => G.SetChat(m.ChatType, m.Text, m.TargetPosition?.ToQuelt() ?? Vector3.Zero, m.TacticAction, m.PlayerId));
        Pooled<RspBroadcastCaptureZoneState>(static m => (G as CaptureZoneNetGameMode)?.SetZoneState(m.CaptureZoneState!));
        Pooled<RspVehicleQueueUseNumber>(static m => (G as StandardWarNetGameMode)?.SetVehicleQueueUseNumber(m.VehicleGuid, m.UseNumber));
    }

    private void AddVehicleRoutes()
    {
        Plain<RspBroadcastPlayerJoinVehicle>(AddVehicle);
        Pooled<RspBroadcastVehicleEntityRemoved>(static m => Vehicles.SetVehicleRemoved(m.VehicleId));
        Pooled<RspBroadcastBotProxy>(static m => Vehicles.SetBotProxy(m.VehicleBotProxies));
        Pooled<RspBroadcastVehicleTransformMove>(static m => Vehicles.RefreshVehicleTransform(m.VehicleId, m.VehicleTransform!));
        Pooled<RspBroadcastForceVehicleMoveToPosition>(static m => Vehicles.SetForceVehicleMoveToPosition(m.VehicleId, m.VehicleTransform!));
        Pooled<RspBroadcastPlayerTankMovement>(static m => Vehicles.RefreshPlayerTankMovement(m.VehicleId, m.TankMovement!));
        Pooled<RspBroadcastPlayerTurretTransform>(static m => Vehicles.RefreshPlayerTurretTransform(m.VehicleId, m.TurretTransform!));
        Pooled<RspBroadcastPlayerFire>(static m => Vehicles.SetPlayerFire(m.VehicleId, m.FireIndex));
        Pooled<RspBroadcastPlayerBulletFire>(static m => Vehicles.SetPlayerBulletFire(m.VehicleId, m.OneBullet!));
        Pooled<RspBroadcastOneBulletTransform>(static m => Vehicles.SetOneBulletTransform(m.BulletUid, m.Transform!));
    }

    private void AddDamageRoutes()
    {
        Pooled<RspPlayerBulletApplyDamage>(static m => Vehicles.SetPlayerBulletApplyDamage(m.VehicleId, m.BulletApplyDamage!));
        Pooled<RspHostPlayerHpChanged>(static m => Vehicles.SetHostPlayerHp(m.VehicleId, m.Hp));
        Pooled<RspHostPlayerModuleStateChanged>(static m => Vehicles.SetHostModuleState(m.VehicleId, m.VehicleModuleState!));
        Pooled<RspHostPlayerDamageReplay>(static m => Vehicles.SetHostPlayerDamageReplay(m.DamageReplay!));
        Pooled<RspBroadcastPlayerDestroyed>(static m => Vehicles.SetPlayerDestroyed(m.VehicleId));
        Pooled<RspHostPlayerBaseFire>(static m => Vehicles.HandleHostPlayerBaseFire(m.VehicleId, m.BaseFire!));
        Pooled<RspHostPlayerBaseState>(static m => Vehicles.HandleHostPlayerBaseState(m.VehicleId, m.BasePlayerState!));
        Pooled<RspBroadcastPlayerBuffChanged>(static m => Vehicles.SetPlayerBuffChanged(m.BuffInfo!));
        Pooled<RspBroadcastActiveBuffChanged>(static m => Vehicles.SetActiveBuffChanged(m.VehicleId, m.Operation, m.ActiveBuff!));
        Pooled<RspBroadcastVehicleCrewSubstitute>(static m => Vehicles.SetVehicleCrewSubstitute(m.VehicleId, m.VehicleCrewSubstitute!));
    }

    private void AddEquipmentRoutes()
    {
        Pooled<RspBroadcastModuleAmmunitionCount>(static m => Vehicles.SetModuleAmmunitionCount(m.VehicleId, m.AmmunitionCounts));
        Pooled<RspBroadcastFireSystemAmmunitionCount>(static m => Vehicles.SetFireSystemAmmunitionCount(m.VehicleId, m.AmmunitionCounts));
        Pooled<RspBroadcastVehicleConsume>(static m => Vehicles.SetVehicleConsume(m.VehicleId, m.VehicleConsumeType, m.VehicleConsumeState!));
        Pooled<RspBroadcastCreateSmokeArea>(static m => G.SmokeEntityManager.CreateClientSmoke(m.SmokeAreaState!));
        Pooled<RspBroadcastPlayerChaffDeploy>(static m => G.ChaffEntityManager.CreateClientChaff(m.VehicleId, m.Position!, m.Velocity!, m.EndTime));
        Pooled<RspBroadcastPlayerAPSState>(static m =>
        {
            if (m.ApsState is { } state)
                TankOf(m.VehicleId)?.SetPlayerAPSState(state);
        });
        Pooled<RspBroadcastPlayerAPSIntercept>(static m =>
            TankOf(m.VehicleId)?.SetPlayerAPSIntercept(m.ApsIndex, m.InterceptedBulletUid, m.InterceptPoint!.ToQuelt(), m.IsSuccessful));
    }

    private void AddRadarRoutes()
    {
        Pooled<RspBroadcastPlayerRadarState>(static m =>
            Vehicles.GetVehicleEntityFromVehicleId(m.VehicleId)?.SetRadarState(m.WorkMode, m.SignalMode, m.ChaffRemaining));
        Pooled<RspBroadcastPlayerRadarLock>(static m =>
            Vehicles.GetVehicleEntityFromVehicleId(m.VehicleId)?.SetRadarLock(m.IsLocked ? Vehicles.GetVehicleEntityFromVehicleId(m.TargetVehicleId) : null));
        Pooled<RspBroadcastPlayerRadarEmission>(static m =>
        {
            if (VehicleOf(m.TargetVehicleId) is { } target && target.GetRadarSystem() is { } radar && VehicleOf(m.VehicleId) is { } source)
                radar.ReceiveRWRThreat(Ways.Unit(source.GetPosition() - target.GetPosition()), m.ThreatType.ToQuelt(), source);
        });
    }

    private static void AddVehicle(RspBroadcastPlayerJoinVehicle message)
    {
        if (message.ErrorCode != ErrorCode.ErrorCodeSuccess)
            G.RefuseVehicle(message.ErrorCode);
        else if (message.TankVehicleState is { } tank)
            G.AddNewTank(tank);
        else if (message.FlightVehicleState is { } aircraft)
            G.AddNewFlight(aircraft);
    }

    /// <summary>Null if there is none, or none yet.</summary>
    private static BaseInitSystem? VehicleOf(uint vehicleId) => Vehicles.GetVehicleEntityFromVehicleId(vehicleId)?.Vehicle;

    private static ClientTankVehicleEntity? TankOf(uint vehicleId) => Vehicles.GetVehicleEntityFromVehicleId(vehicleId) as ClientTankVehicleEntity;
}

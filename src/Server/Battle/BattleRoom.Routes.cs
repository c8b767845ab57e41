using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

// Which messages of clients a battle accepts, and what handles each. All others are ignored.
internal sealed partial class BattleRoom
{
    private readonly Dictionary<Type, Action<HumanPlayer, WireRecord>> _routes = [];

    private void AddRoutes()
    {
        AddPlayerRoutes();
        AddMovementRoutes();
        AddCombatRoutes();
        AddDamageRoutes();
        AddEquipmentRoutes();
    }

    private void AddPlayerRoutes()
    {
        On<CmdHeartBeat>(AnswerHeartbeat);
        On<CmdUploadBattleScene>((from, m) => SetSpawnPoints(from, m.BattleScenePoint));
        On<CmdPlayerPickCaptureZone>(static (from, m) => from.PickedZone = m.ZoneName);
        On<CmdPlayerJoinVehicle>((from, m) => RequestVehicle(from, m.VehicleInfo));
        On<CmdPlayerAbandonVehicle>(AbandonVehicle);
        On<CmdChat>(Chat);
        On<CmdReportUser>(Report);
    }

    private void AddMovementRoutes()
    {
        OnDriver<CmdPlayerVehicleTransformMove>(static m => m.VehicleId, SetPose);
        OnDriver<CmdPlayerTankMovement>(static m => m.VehicleId, SetDrive);
        OnDriver<CmdPlayerTurretTransform>(static m => m.VehicleId, SetAim);
    }

    private void AddCombatRoutes()
    {
        On<CmdPlayerFire>(ForwardShot);
        On<CmdPlayerBulletFire>(ForwardShell);
        On<CmdOneBulletTransform>(ForwardGuidance);
        On<CmdPlayerBulletApplyDamage>(ForwardHit);
        On<CmdPlayerAPSIntercept>(ForwardInterception);
    }

    private void AddDamageRoutes()
    {
        On<CmdPlayerSelfVehicleDestroy>(DestroyDriven);
        On<CmdHostPlayerHpChanged>(SetHp);
        On<CmdHostPlayerModuleStateChanged>(SetModule);
        OnHost<CmdHostPlayerDestroyed>(static m => m.VehicleId, (_, vehicle, _) => Destroy(vehicle));
        OnHost<CmdHostPlayerDamageReplay>(static m => m.DamageReplay?.BeAttackVehicleId, ForwardDamageReplay);
        OnHost<CmdHostPlayerBaseFire>(static m => m.VehicleId, ForwardHitResult);
        OnHost<CmdHostPlayerBaseState>(static m => m.VehicleId, ForwardDamageResult);
        OnHost<CmdHostPlayerBuffChanged>(static m => m.BuffInfo?.VehicleId,
            (host, vehicle, m) => BroadcastAbout(vehicle, new RspBroadcastPlayerBuffChanged { BuffInfo = m.BuffInfo }, host));
    }

    private void AddEquipmentRoutes()
    {
        OnDriver<CmdControllerPlayerBuffChanged>(static m => m.BuffInfo?.VehicleId, static (_, m) => new RspBroadcastPlayerBuffChanged { BuffInfo = m.BuffInfo });
        On<CmdControllerActiveBuffChanged>(ChangeBuff);
        OnDriver<CmdControllerVehicleCrewSubstitute>(static m => m.VehicleId, SetCrew);
        OnDriver<CmdControllerModuleAmmunitionCount>(static m => m.VehicleId, SetModuleAmmunition);
        OnDriver<CmdControllerFireSystemAmmunitionCount>(static m => m.VehicleId, SetGunAmmunition);
        OnDriver<CmdControllerVehicleConsume>(static m => m.VehicleId, SetConsumable);
        OnDriver<CmdPlayerAPSState>(static m => m.VehicleId, SetActiveProtection);
        OnDriver<CmdPlayerRadarState>(static m => m.VehicleId, SetRadar);
        OnDriver<CmdPlayerRadarLock>(static m => m.VehicleId, SetRadarLock);
        OnDriver<CmdPlayerRadarEmission>(static m => m.VehicleId, static (vehicle, m) =>
            new RspBroadcastPlayerRadarEmission { VehicleId = vehicle.Id, TargetVehicleId = m.TargetVehicleId, ThreatType = m.ThreatType });
        On<CmdCreateSmokeArea>(CreateSmoke);
        On<CmdPlayerChaffDeploy>(DeployChaff);
    }

    /// <summary>Accepts a message from every player.</summary>
    private void On<T>(Action<HumanPlayer, T> handle) where T : WireRecord => _routes.Add(typeof(T), (from, message) => handle(from, (T)message));

    /// <summary>Accepts a kind of report about a vehicle, but only from the client that drives the vehicle.</summary>
    /// <param name="vehicleOf">Gets the vehicle's ID.</param>
    /// <param name="apply">Returns the message for the other players, or null for none.</param>
    private void OnDriver<T>(Func<T, uint?> vehicleOf, Func<BattleVehicle, T, WireRecord?> apply) where T : WireRecord => On<T>((from, message) =>
    {
        if (vehicleOf(message) is { } id && FindDriven(from, id) is { } vehicle && apply(vehicle, message) is { } news)
            BroadcastAbout(vehicle, news, from);
    });

    /// <summary>
    /// Accepts a kind of report about a vehicle, but only from a client with authority over damage. Do not send results of hits back to that
    /// client: it would take them for those of another client.
    /// </summary>
    private void OnHost<T>(Func<T, uint?> vehicleOf, Action<HumanPlayer, BattleVehicle, T> handle) where T : WireRecord => On<T>((from, message) =>
    {
        if (HasAuthority(from) && vehicleOf(message) is { } id && _vehicles.GetValueOrDefault(id) is { } vehicle)
            handle(from, vehicle, message);
    });
}

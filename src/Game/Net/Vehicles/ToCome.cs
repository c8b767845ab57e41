// Only the shapes that online battles build on. What is built for real replaces its class here.

using System.Diagnostics.CodeAnalysis;
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// What the client knows of one vehicle in an online battle. BattleRemotePlayerTankBotLogic holds
/// one and compares its IsLocalProxy with its own state at each Think, to see who drives.
/// </summary>
public abstract class AbstractClientBattleVehicleEntity : AbstractVehicleEntity
{
    /// <summary>
    /// Has no setter and gets no value here, so it reads as null. Callers have to check it before
    /// they use the vehicle.
    /// </summary>
    public BaseInitSystem? Vehicle { get; }
    public bool IsReplayDuplicate { get; set; }
    public void SetTacticAction(EClientTacticAction action) { }
}
public abstract class ClientTankVehicleEntity : AbstractClientBattleVehicleEntity
{
    /// <summary>
    /// The body is empty, so a call changes nothing, whatever the state.
    /// </summary>
    public void SetPlayerAPSState(APSConsumeState state) { }
    public void SetPlayerAPSIntercept(uint apsIndex, long bulletUid, System.Numerics.Vector3 point, bool isSuccessful) { }
}
public sealed class BattleVehicleClientEntityManager
{
    /// <summary>
    /// Made once with the manager and never replaced, so a subscriber can keep to this one object
    /// as long as the manager exists.
    /// </summary>
    public StableEvent<AbstractClientBattleVehicleEntity> OnVehicleEntityAdded { get; } = new();
    public void AddTank(TankVehicleState state) { }
    public void AddFlight(FlightVehicleState state) { }
    public void ServerTick(float deltaTime) { }
    public void OnFixedUpdated() { }
    /// <summary>
    /// Null for every id, so a caller needs a path for a controller without a vehicle.
    /// </summary>
    public AbstractClientBattleVehicleEntity? GetVehicleEntityFromControllerId(uint id) => null;
    /// <summary>
    /// Sets entity to null whenever it returns false, as the attribute promises: the entity may be
    /// used without a null check only after true.
    /// </summary>
    public bool TryGetVehicleEntity(uint id, [NotNullWhen(true)] out AbstractClientBattleVehicleEntity? entity) { entity = null; return false; }
    public void RefreshVehicleTransform(uint id, VehicleTransform value) { }
    public void RefreshPlayerTankMovement(uint id, TankMovement value) { }
    public void RefreshPlayerTurretTransform(uint id, TurretTransform value) { }
    public void SetPlayerFire(uint id, uint fireIndex) { }
    public void SetPlayerBulletFire(uint id, OneBullet bullet) { }
    public void SetBotProxy(List<VehicleBotProxy> proxies) { }
    public void SetPlayerBulletApplyDamage(uint id, BulletApplyDamage hit) { }
    public void SetHostPlayerHp(uint id, int hp) { }
    public void SetHostModuleState(uint id, VehicleModuleState state) { }
    /// <summary>
    /// Unlike its neighbours it takes no vehicle id beside the record.
    /// </summary>
    public void SetHostPlayerDamageReplay(DamageReplay replay) { }
    public void SetPlayerDestroyed(uint id) { }
    public void HandleHostPlayerBaseFire(uint id, BaseFireCallback news) { }
    public void HandleHostPlayerBaseState(uint id, BasePlayerStateCallback news) { }
    public void SetVehicleRemoved(uint id) { }
    public void SetForceVehicleMoveToPosition(uint id, Network.Battle.Transform place) { }
    public void SetPlayerBuffChanged(BuffInfo buff) { }
    public void SetVehicleCrewSubstitute(uint id, VehicleCrewSubstitute substitute) { }
    public void SetModuleAmmunitionCount(uint id, List<ModuleAmmunitionCount> counts) { }
    public void SetVehicleConsume(uint id, EVehicleConsumeType type, VehicleConsumeState state) { }
    /// <summary>
    /// Goes by the bullet's uid, a long, and not by the uint id that the vehicle methods take.
    /// </summary>
    public void SetOneBulletTransform(long bulletUid, Network.Battle.Transform place) { }
    public void SetFireSystemAmmunitionCount(uint id, List<FireSystemAmmunitionCount> counts) { }
    public void SetActiveBuffChanged(uint id, EPlayerBuffOperation operation, ActiveBuff buff) { }
}
public sealed class BattleSmokeEntityManager : IDisposable
{
    public void CreateClientSmoke(SmokeAreaState state) { }
    /// <summary>
    /// Holds nothing to release, so it may be called more than once.
    /// </summary>
    public void Dispose() { }
}
public sealed class BattleChaffEntityManager
{
    /// <summary>
    /// Both vectors are the network's records, not the System.Numerics type that
    /// SetPlayerAPSIntercept takes for its point.
    /// </summary>
    public void CreateClientChaff(uint vehicleId, Network.Battle.Vector3 position, Network.Battle.Vector3 velocity, double endTime) { }
}

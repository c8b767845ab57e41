/*
 * Holds the vehicles of the battle twice: in a list that keeps their order of arrival for ticking
 * and searching, and in a map for lookup by id. AddVehicle and SetVehicleRemoved change both
 * together, so they have the same content. Message handlers look up the entity and pass the
 * message on, and a failed lookup ends the call quietly. ServerTick first ticks the entities and
 * then sends the poses of projectiles fired by vehicles under local control.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using Network.Battle;
using Quaternion = System.Numerics.Quaternion;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>The vehicles of an online battle. Passes each message to its vehicle; messages for removed vehicles are dropped.</summary>
public sealed class BattleVehicleClientEntityManager
{
    private readonly List<AbstractClientBattleVehicleEntity> _vehicleEntities = [];
    private readonly Dictionary<uint, AbstractClientBattleVehicleEntity> _vehicleIdEntityMap = [];

    /// <summary>Ids of removed vehicles, which never return. The message that adds a vehicle may arrive after the one that removes it.</summary>
    private readonly HashSet<uint> _removedVehicleIds = [];
    /// <summary>
    /// One message object, refilled for each projectile in SyncBulletTransform. Its content holds
    /// only until the next projectile is written.
    /// </summary>
    private readonly Network.Battle.Transform _bulletTransform = Network.Battle.Transform.Default();

    public StableEvent<AbstractClientBattleVehicleEntity> OnVehicleEntityAdded { get; } = new();

    /// <summary>Raised when a vehicle is destroyed. Its entity stays until the server removes it.</summary>
    public StableEvent<uint> OnVehicleEntityRemoved { get; } = new();

    private static LogService Log => IService<LogService>.Instance;

    /// <summary>The vehicles in the order of their arrival. This is the live list: do not keep it.</summary>
    public IReadOnlyList<AbstractClientBattleVehicleEntity> GetVehicleEntities() => _vehicleEntities;

    /// <summary>
    /// Gives null for an id that is unknown or already removed, so callers must handle a missing
    /// entity.
    /// </summary>
    public AbstractClientBattleVehicleEntity? GetVehicleEntityFromVehicleId(uint vehicleId) => _vehicleIdEntityMap.GetValueOrDefault(vehicleId);

    /// <summary>Finds the vehicle that the player controls; if there are several, the one that arrived first.</summary>
    public AbstractClientBattleVehicleEntity? GetVehicleEntityFromControllerId(uint playerId) => _vehicleEntities.Find(entity => entity.GetControllerPlayerId() == playerId);

    public void AddTank(TankVehicleState state)
    {
        // The check comes before the constructor, because constructing an entity already calls
        // CreateClientVehicle. A rejected message must not get that far.
        if (CanAdd(state.VehicleId, "tank"))
            AddVehicle(new ClientTankVehicleEntity(state));
    }

    public void AddFlight(FlightVehicleState state)
    {
        if (CanAdd(state.VehicleId, "flight"))
            AddVehicle(new ClientFlightVehicleEntity(state));
    }

    public void ServerTick(float deltaTime)
    {
        // The loop runs over the live list. Adding or removing a vehicle from inside an entity's
        // tick would make the enumeration throw.
        foreach (AbstractClientBattleVehicleEntity entity in _vehicleEntities)
            entity.ServerTick(deltaTime);
        SyncBulletTransform();
    }

    public void OnFixedUpdated()
    {
        foreach (AbstractClientBattleVehicleEntity entity in _vehicleEntities)
            entity.OnFixedUpdated();
    }

    public void SetPlayerDestroyed(uint vehicleId)
    {
        if (GetVehicleEntityFromVehicleId(vehicleId) is not { } entity)
            return;

        // The vehicle is destroyed before listeners are told. The entity stays in the list and the
        // map, so listeners can still look it up by the id they receive.
        entity.DestroyVehicle();
        OnVehicleEntityRemoved.Invoke(vehicleId);
        Log.Info($"Existing vehicle {vehicleId} to destroy");
    }

    /// <summary>Removes the entity, but not the unit in the scene: that is removed together with its player, or as a wreck.</summary>
    public void SetVehicleRemoved(uint vehicleId)
    {
        // Recorded before the lookup, so that an id counts as removed even if its vehicle never
        // arrived. If the removal of vehicle 7 comes first, the error below is logged, and CanAdd
        // later refuses the late message that adds 7.
        _removedVehicleIds.Add(vehicleId);
        if (!_vehicleIdEntityMap.Remove(vehicleId, out AbstractClientBattleVehicleEntity? entity))
        {
            GameLog.Error(LogModule.Network, $"Failed to remove vehicle: {vehicleId} due to non-existence");
            return;
        }

        _vehicleEntities.Remove(entity);
        Log.Info($"Remove existing vehicle {vehicleId}");
    }

    /// <param name="proxies">The complete list of which client controls which bot.</param>
    public void SetBotProxy(List<VehicleBotProxy> proxies)
    {
        foreach (AbstractClientBattleVehicleEntity entity in _vehicleEntities)
        {
            // Null if the list does not name the vehicle. As the list is complete, that means no
            // bot: a vehicle that was (true, 3) becomes (false, 0) below, which counts as a
            // change.
            VehicleBotProxy? proxy = proxies.Find(one => one.VehicleId == entity.GetVehicleId());
            VehicleControllerState driver = entity.GetVehicleControllerState();
            (bool, uint) before = (driver.IsBot, driver.BotProxyPlayerId);
            (driver.IsBot, driver.BotProxyPlayerId) = (proxy?.IsBot ?? false, proxy?.BotProxyPlayerId ?? 0);
            // Runs for each vehicle, changed or not, and before the notification, so that
            // OnControlAuthorityChanged sees the refreshed state.
            entity.RefreshRemoteControlState();
            // Only a real change is announced, since OnControlAuthorityChanged can make a tank
            // upload its ammunition.
            if (before != (driver.IsBot, driver.BotProxyPlayerId))
                entity.OnControlAuthorityChanged();
        }
    }

    /// <summary>Moves a projectile that another client controls.</summary>
    public void SetOneBulletTransform(long bulletUid, Network.Battle.Transform transform)
    {
        // Drops implausible poses before anything is written, and also poses of projectiles that
        // this client does not have, such as one that is already gone.
        if (!Plausible.IsPose(transform) || !BulletManager.Instance.TryGetBulletComponent(bulletUid, out BulletComponent? bullet))
            return;

        bullet.Position = transform.Position!.ToQuelt();
        // A rotation must have unit length, which the received numbers need not have exactly.
        bullet.Rotation = Quaternion.Normalize(transform.Rotation!.ToQuelt());
    }

    public void RefreshVehicleTransform(uint vehicleId, VehicleTransform pose) => GetVehicleEntityFromVehicleId(vehicleId)?.RefreshVehicleTransform(pose);
    public void RefreshPlayerTurretTransform(uint vehicleId, TurretTransform aim) => GetVehicleEntityFromVehicleId(vehicleId)?.RefreshPlayerTurretTransform(aim);
    /// <summary>
    /// Only tanks take drive input. For an aircraft the cast gives null, and the message is dropped
    /// just as for an unknown id.
    /// </summary>
    public void RefreshPlayerTankMovement(uint vehicleId, TankMovement input) => (GetVehicleEntityFromVehicleId(vehicleId) as ClientTankVehicleEntity)?.RefreshPlayerTankMovement(input);
    public void SetForceVehicleMoveToPosition(uint vehicleId, Network.Battle.Transform transform) => GetVehicleEntityFromVehicleId(vehicleId)?.SetForceVehicleMoveToPosition(transform);

    public void SetPlayerFire(uint vehicleId, uint fireIndex) => GetVehicleEntityFromVehicleId(vehicleId)?.SetPlayerFire(fireIndex);
    public void SetPlayerBulletFire(uint vehicleId, OneBullet bullet) => GetVehicleEntityFromVehicleId(vehicleId)?.SetPlayerBulletFire(bullet);
    /// <summary>
    /// The entity of the shooter handles the hit, not that of the vehicle that was hit.
    /// </summary>
    public void SetPlayerBulletApplyDamage(uint shooterId, BulletApplyDamage hit) => GetVehicleEntityFromVehicleId(shooterId)?.SetPlayerBulletApplyDamage(hit);

    public void SetHostPlayerHp(uint vehicleId, int hp) => GetVehicleEntityFromVehicleId(vehicleId)?.SetHp(hp);
    public void SetHostModuleState(uint vehicleId, VehicleModuleState state) => GetVehicleEntityFromVehicleId(vehicleId)?.SetModuleState(state);
    /// <summary>
    /// Goes to the attacker's entity; the replay itself carries the id.
    /// </summary>
    public void SetHostPlayerDamageReplay(DamageReplay replay) => GetVehicleEntityFromVehicleId(replay.AttackerVehicleId)?.SetHostDamageReplay(replay);
    public void HandleHostPlayerBaseFire(uint vehicleId, BaseFireCallback news) => GetVehicleEntityFromVehicleId(vehicleId)?.SetHostBaseFire(news);
    public void HandleHostPlayerBaseState(uint vehicleId, BasePlayerStateCallback news) => GetVehicleEntityFromVehicleId(vehicleId)?.SetHostBaseState(news);

    public void SetPlayerBuffChanged(BuffInfo buff) => GetVehicleEntityFromVehicleId(buff.VehicleId)?.SetPlayerBuffChanged(buff);
    public void SetActiveBuffChanged(uint vehicleId, EPlayerBuffOperation operation, ActiveBuff buff) => GetVehicleEntityFromVehicleId(vehicleId)?.SetActiveBuffChanged(operation, buff);
    public void SetVehicleCrewSubstitute(uint vehicleId, VehicleCrewSubstitute change) => GetVehicleEntityFromVehicleId(vehicleId)?.SetVehicleCrewSubstitute(change);
    public void SetVehicleConsume(uint vehicleId, EVehicleConsumeType type, VehicleConsumeState state) => GetVehicleEntityFromVehicleId(vehicleId)?.SetVehicleConsume(type, state);
    public void SetModuleAmmunitionCount(uint vehicleId, List<ModuleAmmunitionCount> counts) => GetVehicleEntityFromVehicleId(vehicleId)?.SetVehicleModuleAmmunitionCount(counts);
    public void SetFireSystemAmmunitionCount(uint vehicleId, List<FireSystemAmmunitionCount> counts) => GetVehicleEntityFromVehicleId(vehicleId)?.SetVehicleFireSystemAmmunitionCount(counts);

    private bool CanAdd(uint vehicleId, string kind)
    {
        // An id is accepted once per battle: neither while its vehicle is present nor after its
        // removal. This also keeps the map's Add in AddVehicle from throwing on a duplicate key.
        if (!_removedVehicleIds.Contains(vehicleId) && !_vehicleIdEntityMap.ContainsKey(vehicleId))
            return true;

        GameLog.Error(LogModule.Network, _removedVehicleIds.Contains(vehicleId) ? $"Can not add a removed {kind} {vehicleId}" : $"The {kind} {vehicleId} is there already");
        return false;
    }

    private void AddVehicle(AbstractClientBattleVehicleEntity entity)
    {
        // Both collections are filled before the event is raised, so listeners can already find
        // the vehicle by its id.
        _vehicleEntities.Add(entity);
        _vehicleIdEntityMap.Add(entity.GetVehicleId(), entity);
        OnVehicleEntityAdded.Invoke(entity);
        Log.Info($"Add new vehicle {entity.GetVehicleId()} guid: {entity.GetVehicleInfo().VehicleGuid}");
    }

    /// <summary>Sends the poses of rockets and missiles, whose paths other clients cannot calculate.</summary>
    private void SyncBulletTransform()
    {
        foreach (BulletComponent bullet in BulletManager.Instance.GetBulletComponents())
        {
            // Skips projectiles without a positive id, those that need no synchronization and
            // those without a shooter. The comparison with true also skips shooters that have no
            // entity here, as the lookup then gives null. Only the client that controls the
            // shooter sends, so a projectile is not reported by several clients at once.
            if (bullet.BulletUid < 1 || !bullet.IsSyncTransform() || bullet.FireOwner?.baseInitSystem is not { } shooter ||
                GetVehicleEntityFromVehicleId((uint)shooter.GetIndex())?.IsLocalControl() != true)
            {
                continue;
            }

            // Set writes into the existing objects, so no new message is allocated for each
            // projectile on each tick.
            _bulletTransform.Position!.Set(bullet.Position);
            _bulletTransform.Rotation!.Set(bullet.Rotation);
            SendBattleMessageHelper.CmdOneBulletTransform(bullet.BulletUid, _bulletTransform);
        }
    }
}

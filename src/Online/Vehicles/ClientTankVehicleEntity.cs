/*
 * Connects the server's record of one tank or ship with the unit in the scene. On the client in
 * control, ServerTick collects the driver's input and the ammunition, stores them in the record
 * and sends what has changed. On other clients, received values go into the record, from which
 * OnFixedUpdated feeds the drive and the Impl methods set the ammunition. The record also serves
 * vehicles that spawn later: OnVehicleSpawned applies what is stored by then.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>A ground vehicle or ship of an online battle.</summary>
public sealed class ClientTankVehicleEntity : AbstractClientBattleVehicleEntity
{
    /// <summary>Seconds between two checks of the ammunition.</summary>
    private const float AmmunitionInterval = 1;

    /// <summary>
    /// The input last sent, not last collected; changes are measured against it.
    /// </summary>
    private readonly TankMovement _lastCollectTankMovement = TankMovement.Default();
    private readonly TankMovement _collectTankMovement = TankMovement.Default();
    private readonly TankVehicleState _tankPlayerState;
    private readonly ApsNetworkBinder _apsNetworkBinder;
    private readonly VehicleConsumeNetworkBinder _consumeNetworkBinder;
    private readonly RadarNetworkBinder _radarNetworkBinder;

    /// <summary>
    /// Working lists of the two upload methods, which fill, send and clear them. They are empty
    /// between calls.
    /// </summary>
    private readonly List<ModuleAmmunitionCount> _changedRacks = [];
    private readonly List<FireSystemAmmunitionCount> _changedGuns = [];
    private float _lastAmmunitionCheckTime;
    /// <summary>
    /// Network time of the last drive message, used to repeat the input even when it does not
    /// change.
    /// </summary>
    private double _driveSentAt;

    public ClientTankVehicleEntity(TankVehicleState state)
    {
        // The record and the binders must be set before CreateClientVehicle, because
        // OnVehicleSpawned uses them all.
        _tankPlayerState = state;
        _apsNetworkBinder = new ApsNetworkBinder(this);
        _consumeNetworkBinder = new VehicleConsumeNetworkBinder(this);
        _radarNetworkBinder = new RadarNetworkBinder(this);
        CreateClientVehicle();
    }

    private VehicleInitSystem Tank => (VehicleInitSystem)Vehicle!;
    private VehicleComponents Parts => Tank.vehicleComponents;

    public override uint GetVehicleId() => _tankPlayerState.VehicleId;
    public override VehicleInfoState GetVehicleInfo() => _tankPlayerState.VehicleInfoState!;
    public override VehicleTransform GetVehicleTransform() => _tankPlayerState.VehicleTransform!;
    public override TurretTransform GetTurretTransform() => _tankPlayerState.TurretTransform!;
    public override VehicleDamageState GetVehicleDamageState() => _tankPlayerState.VehicleDamageState!;
    public override VehicleControllerState GetVehicleControllerState() => _tankPlayerState.VehicleControllerState!;
    public override List<ModuleAmmunitionCount> GetModuleAmmunitionCounts() => _tankPlayerState.ModuleAmmunitionCounts;
    public override List<FireSystemAmmunitionCount> GetFireSystemAmmunitionCounts() => _tankPlayerState.FireSystemAmmunitionCounts;

    public override void OnControlAuthorityChanged()
    {
        base.OnControlAuthorityChanged();
        if (!IsVehicleValid() || !IsLocalControl())
            return;

        // Report the ammunition if the server does not know it: the vehicle is new, or the previous client left before its copy was complete.
        if (GetModuleAmmunitionCounts().Count == 0)
            UploadRacks(onlyChanged: false);
        if (GetFireSystemAmmunitionCounts().Count == 0)
            UploadGuns(onlyChanged: false);
    }

    public void RefreshPlayerTankMovement(TankMovement received)
    {
        // One test covers both values: if either is NaN or infinite, so is the sum, and opposite
        // infinities add up to NaN. The previous input then stays in force.
        if (float.IsFinite(received.AccelG + received.SteerG))
            _tankPlayerState.TankMovement!.Set(received);
    }

    public void SetPlayerAPSState(APSConsumeState state)
    {
        // Stores a copy, so that the record shares no object with the message. ApsIndex is the
        // key, which leaves one entry for each system.
        Upsert(_tankPlayerState.ApsConsumeStates, new APSConsumeState { ApsIndex = state.ApsIndex, AmmoRemaining = state.AmmoRemaining, LastFireTime = state.LastFireTime }, static one => one.ApsIndex);
        _apsNetworkBinder.ApplyState(state);
    }

    public void SetPlayerAPSIntercept(uint apsIndex, long bulletUid, Vector3 point, bool isSuccessful) =>
        _apsNetworkBinder.ApplyIntercept(apsIndex, bulletUid, point, isSuccessful);

    public override void SetVehicleConsume(EVehicleConsumeType type, VehicleConsumeState state)
    {
        var known = new VehicleConsumeState { Count = state.Count, UsedTime = state.UsedTime };
        // Only these two types are kept in the record for a later spawn. The binder below receives
        // the message whatever its type.
        if (type == EVehicleConsumeType.EVehicleConsumeTypeSmoke)
            _tankPlayerState.SmokeConsumeState = known;
        else if (type == EVehicleConsumeType.EVehicleConsumeTypeFireExtinguisher)
            _tankPlayerState.FireExtinguisherState = known;
        _consumeNetworkBinder.ApplyState(type, state);
    }

    public override void ServerTick(float deltaTime)
    {
        base.ServerTick(deltaTime);
        if (!IsVehicleValid() || !IsLocalControl())
            return;

        // Without an input object the values of the previous tick stay and are used again.
        if (Parts.vehicleController?.vehicleInput is { } input)
            (_collectTankMovement.AccelG, _collectTankMovement.SteerG) = (input.accelG, input.steerG);
        // The client's own input goes into the record too. If another client takes over,
        // OnFixedUpdated continues from it until the first message arrives.
        RefreshPlayerTankMovement(_collectTankMovement);
        // Sends at once on a change, and otherwise after each ResendInterval. The copy is updated
        // only on sending, so slow drift adds up against the last sent input instead of being
        // compared tick by tick.
        if (NetworkTime - _driveSentAt >= ResendInterval || CheckMovementDirty(_lastCollectTankMovement, _collectTankMovement))
        {
            _driveSentAt = NetworkTime;
            SendBattleMessageHelper.CmdPlayerTankMovement(GetVehicleId(), _collectTankMovement);
            _lastCollectTankMovement.Set(_collectTankMovement);
        }

        // Time is added only while the sum is at most the interval. With ticks of 0.25 s, five
        // ticks raise it to 1.25, and the sixth does the check and starts again at 0. The return
        // ends the tick, so work needed on each tick belongs above this block.
        if (_lastAmmunitionCheckTime <= AmmunitionInterval)
        {
            _lastAmmunitionCheckTime += deltaTime;
            return;
        }

        _lastAmmunitionCheckTime = 0;
        UploadRacks(onlyChanged: true);
        UploadGuns(onlyChanged: true);
    }

    /// <summary>Passes the driver's input to the drive, so that wheels and engine match the vehicle's motion.</summary>
    public override void OnFixedUpdated()
    {
        base.OnFixedUpdated();
        if (!IsLocalControl() && IsVehicleValid() && Parts.vehicleController?.vehicleInput is { } input)
            (input.accelG, input.steerG) = (_tankPlayerState.TankMovement!.AccelG, _tankPlayerState.TankMovement.SteerG);
    }

    /// <summary>Shows a shot. The shell arrives in a separate message.</summary>
    public override void SetPlayerFire(uint fireIndex)
    {
        // The index is a key of the fire map, not a position in tankfireList as FireId is. Unknown
        // keys show nothing.
        if (IsVehicleValid() && Parts.indexTankFireMap.TryGetValue(fireIndex, out TankFire? gun))
            gun.FireActionToClient(createBullet: false);
    }

    protected override FlightRadarState KnownRadar => _tankPlayerState.RadarState ??= new FlightRadarState();

    protected override void OnVehicleSpawned()
    {
        base.OnVehicleSpawned();
        _consumeNetworkBinder.Bind(Tank, _tankPlayerState.SmokeConsumeState, _tankPlayerState.FireExtinguisherState);
        if (Tank.GetRadarSystem() is { } radar)
            _radarNetworkBinder.Bind(Tank, radar, _tankPlayerState.RadarState);
        _apsNetworkBinder.Bind(Tank, _tankPlayerState.ApsConsumeStates);
        // Comes last and restores the racks as well, since it ends by calling
        // ImplSetModuleAmmoCount.
        ImplSetFireSystemAmmoCount(GetFireSystemAmmunitionCounts());
    }

    protected override void ImplSetModuleAmmoCount(List<ModuleAmmunitionCount> counts)
    {
        if (!IsVehicleValid() || Tank.ModuleManager is not { } modules)
            return;

        foreach (ModuleAmmunitionCount count in counts)
        {
            if (!modules.TryGetInternalModule(count.ModuleId, out InternalModule? rack))
                continue;

            InternalModuleComponent shells = rack.Component!;
            // SetAmmoCount is called only for a different count, and the rack's own total is
            // passed back unchanged.
            if (shells.CurAmmoCount != count.AmmunitionCount)
                shells.SetAmmoCount(count.AmmunitionCount, shells.TotalAmmoCount);
            // Set after SetAmmoCount, so that the received number of ready shells is the one that
            // remains.
            shells.ReadyAmmoCount = count.ReadyAmmunitionCount;
        }
    }

    protected override void ImplSetFireSystemAmmoCount(List<FireSystemAmmunitionCount> counts)
    {
        if (!IsVehicleValid())
            return;

        foreach (FireSystemAmmunitionCount count in counts)
        {
            // FireId is a position in the list. A negative or too large one gives null and is
            // skipped instead of throwing.
            if (Parts.tankfireList.ElementAtOrDefault(count.FireId) is not { } gun)
                continue;

            SyncBulletCounts(count.BulletCounts, gun.bulletCountList);
            // Raised after the counts are written, so that listeners read the new ones.
            gun.OnBulletCountChanged.Invoke();
        }

        // Set the racks again, after the guns: the racks beside a gun mistake its new shells for a resupply, and fill up.
        ImplSetModuleAmmoCount(GetModuleAmmunitionCounts());
    }

    protected override void SyncServerTurretTransform()
    {
        // All turrets get the same distant point. They stand at different places on the hull, but
        // at that distance their directions nearly agree.
        Vector3 goal = Tank.GetPlayerPosition() + AimDistance * GetTurretTransform().AimDirection!.ToQuelt();
        foreach (TurretController turret in Parts.turretControllerList)
            turret.SetTargetPosition(goal);
    }

    /// <summary>
    /// The main turret alone decides the aim that is reported. While it is locked, the gun's real
    /// direction counts instead of the wanted one.
    /// </summary>
    protected override Vector3 GetTurretAimDirection() =>
        !IsVehicleValid() || Parts.mainTurretController is not { } turret ? NoAim :
        turret.isLocked ? turret.gunTransform!.Forward :
        AimFromHere(turret);

    private void UploadRacks(bool onlyChanged)
    {
        if (Tank.ModuleManager is not { } modules)
            return;

        foreach (InternalModule rack in modules.InternalModules)
        {
            if (!rack._isAmmoShell || rack.Component is not { } shells)
                continue;

            int id = (int)rack.GetIndex();
            bool isKnown = TryGetModuleAmmunitionCount(id, out ModuleAmmunitionCount? known);
            // The "and" binds tighter than the "or": a full upload takes each rack, and a partial
            // one only racks whose stored count differs. With 20 shells and 5 ready stored, a rack
            // now at 19 and 5 is added. A rack without a stored count is left to the full upload.
            if (!onlyChanged || isKnown && (known!.AmmunitionCount != shells.CurAmmoCount || known.ReadyAmmunitionCount != shells.ReadyAmmoCount))
                _changedRacks.Add(new ModuleAmmunitionCount { ModuleId = id, AmmunitionCount = shells.CurAmmoCount, ReadyAmmunitionCount = shells.ReadyAmmoCount });
        }

        if (_changedRacks.Count == 0)
            return;

        // Updates this client's own record, so that the next check compares with what was sent.
        // The list is cleared right after sending, so neither call may hold on to it.
        SetVehicleModuleAmmunitionCount(_changedRacks);
        SendBattleMessageHelper.CmdControllerModuleAmmunitionCount(GetVehicleId(), _changedRacks);
        _changedRacks.Clear();
    }

    private void UploadGuns(bool onlyChanged)
    {
        foreach ((int index, TankFire gun) in Parts.tankfireList.Index())
        {
            bool isKnown = TryGetFireSystemAmmunitionCount(index, out FireSystemAmmunitionCount? known);
            // The counts are copied into a new array. With the gun's own array in the record, each
            // shot would change both sides, and no difference would be found again.
            if (!onlyChanged || isKnown && CheckAmmunitionCountDirty(gun.bulletCountList, known!.BulletCounts))
                _changedGuns.Add(new FireSystemAmmunitionCount { FireId = index, BulletCounts = [.. gun.bulletCountList] });
        }

        if (_changedGuns.Count == 0)
            return;

        SetVehicleFireSystemAmmunitionCount(_changedGuns);
        SendBattleMessageHelper.CmdControllerFireSystemAmmunitionCount(GetVehicleId(), _changedGuns);
        _changedGuns.Clear();
    }

    private static bool CheckAmmunitionCountDirty(int[] own, int[] sent)
    {
        // Only the common part is compared, so arrays of different length do not throw. Own counts
        // of 10, 5, 0 match sent counts of 10, 5, while 9, 5, 0 do not. If either array is empty,
        // nothing counts as changed.
        int length = Math.Min(own.Length, sent.Length);
        return !own.AsSpan(0, length).SequenceEqual(sent.AsSpan(0, length));
    }
}

using Frontend.Runtime.Impl.GameImpl.Extension;
using GServerCrossPlatformGameImplSharedLibs.Message;
using Network.Battle;
using Vantrel.Core.Utils;
using Quaternion = System.Numerics.Quaternion;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// A vehicle in an online battle: the server's record, and the unit in the scene. Applies the server's messages and, if this client controls
/// the vehicle, reports its actions. Control may change.
/// </summary>
public abstract partial class AbstractClientBattleVehicleEntity : AbstractVehicleEntity
{
    private IBaseFireSystem[] _vehicleFireSystems = [];

    /// <summary>True when the server has reported the loss, even if the unit is still being created.</summary>
    private bool _isVehicleDestroyed;

    /// <summary>True when the server has reported who destroyed the vehicle.</summary>
    private bool _isKillReported;

    /// <summary>Null if this client does not know the vehicle. It is set before the unit is ready: check <see cref="IsVehicleValid"/>.</summary>
    public BaseInitSystem? Vehicle { get; private set; }

    /// <summary>True in a recorded battle, whose reviewer controls no vehicle.</summary>
    public bool IsReplayDuplicate { get; set; }

    protected static AbstractNetBattleGameMode? Battle => BattleService.G;

    /// <summary>Whether this client has authority over damage.</summary>
    private static bool IsLogicHost => Battle?.PlayerEntityManager.IsLogicHostPlayer() == true;

    protected static double NetworkTime => Battle?.GetNetworkTime() ?? 0;

    public bool IsLocalPlayer() => Battle?.PlayerEntityManager.IsSelf(GetControllerPlayerId()) == true;

    /// <summary>True for a bot that the server has assigned to this client.</summary>
    public bool IsLocalProxy() => GetVehicleControllerState() is { IsBot: true } driver && Battle?.PlayerEntityManager.IsSelf(driver.BotProxyPlayerId) == true;

    public bool IsLocalControl() => !IsReplayDuplicate && (IsLocalPlayer() || IsLocalProxy());

    public bool IsVehicleValid() => Vehicle is { IsAlive: true };

    public IReadOnlyList<IBaseFireSystem> GetFireSystems() => _vehicleFireSystems;

    public void RefreshRemoteControlState() => Vehicle?.basePawn?.IsRemoteControlled.Set(!IsLocalControl());

    /// <summary>Shows the player's current action on the vehicle's nameplate.</summary>
    public void SetTacticAction(EClientTacticAction action)
    {
        if (IsVehicleValid())
            Vehicle!.GetIdentity()?.SetTacticAction(action);
    }

    /// <summary>Destroys the vehicle after the server has reported its loss.</summary>
    public void DestroyVehicle()
    {
        _isVehicleDestroyed = true;
        ClearRemoteBuffs();
        if (!IsVehicleValid())
            return;

        if (IsLogicHost && !_isKillReported && Vehicle!.TryGetGameComponent(out VehicleSinkAttachmentComponent? sea))
            sea.HandleToldEnd();
        Vehicle!.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
    }

    /// <summary>Shows a shot. Its projectile arrives in a separate message.</summary>
    public abstract void SetPlayerFire(uint fireIndex);

    /// <summary>Creates a projectile of another client. It flies without random dispersion, and its hits are reported separately.</summary>
    public void SetPlayerBulletFire(OneBullet bullet)
    {
        if (!IsVehicleValid() || !Plausible.IsPose(bullet.FirePosition, bullet.FireRotation))
            return;

        BulletUIDUtil.DecodeUID(bullet.BulletUid, out _, out long fireIndex, out _, out long kind);

        // Ignore shells that the weapon does not have. Do not log them either: that would take far longer than a shot, and thousands may arrive
        // in a second.
        IBaseFireSystem? source = WeaponAt(fireIndex);
        if (source?.GetBulletAtIndex((int)kind) is null)
            return;

        (Vector3 position, Quaternion rotation) = (bullet.FirePosition!.ToQuelt(), Quaternion.Normalize(bullet.FireRotation!.ToQuelt()));
        switch (source)
        {
            case TankFire gun:
                gun.CreateBullet(bullet.BulletUid, position, rotation, Vector3.UnitZ, bullet.IsGravity, isFakeBullet: true);
                break;
            case FlightFireSystem weapon:
                weapon.CreateBullet(bullet.BulletUid, position, rotation, Vector3.UnitZ, bullet.IsGravity, isFakeBullet: true);
                break;
        }
    }

    public override void SetVehicleModuleAmmunitionCount(List<ModuleAmmunitionCount> received)
    {
        base.SetVehicleModuleAmmunitionCount(received);
        if (!IsLocalControl())
            ImplSetModuleAmmoCount(received);
    }

    public override void SetVehicleFireSystemAmmunitionCount(List<FireSystemAmmunitionCount> received)
    {
        base.SetVehicleFireSystemAmmunitionCount(received);
        if (!IsLocalControl())
            ImplSetFireSystemAmmoCount(received);
    }

    public void SetRadarState(Network.Battle.ERadarWorkMode workMode, Network.Battle.ERadarSignalMode signalMode, int chaffRemaining)
    {
        FlightRadarState known = KnownRadar;
        (known.WorkMode, known.SignalMode, known.ChaffRemaining) = (workMode, signalMode, chaffRemaining);
        Vehicle?.GetRadarSystem()?.RestoreNetworkState(workMode.ToQuelt(), signalMode.ToQuelt(), chaffRemaining);
    }

    /// <param name="target">The radar's new target, or null.</param>
    public void SetRadarLock(AbstractClientBattleVehicleEntity? target)
    {
        if (target is null)
            KnownRadar.ResetLockedTargetVehicleId();
        else
            KnownRadar.LockedTargetVehicleId = target.GetVehicleId();
        Vehicle?.GetRadarSystem()?.SetRemoteLockState(target is not null, target?.Vehicle);
    }

    /// <summary>Sets the state of smoke and extinguishers, which only ground vehicles and ships have.</summary>
    public virtual void SetVehicleConsume(EVehicleConsumeType type, VehicleConsumeState state) { }

    /// <summary>The vehicle's looks and equipment, sanitized here, since not every server does so.</summary>
    private VehicleInfoState Appearance => MessageBounds.CleanLooks(GetVehicleInfo());

    /// <summary>The last known state of the radar, which is applied when the vehicle is ready.</summary>
    protected abstract FlightRadarState KnownRadar { get; }

    // Overridden for ground vehicles and ships only: aircraft do not report these counts.
    protected virtual void ImplSetModuleAmmoCount(List<ModuleAmmunitionCount> counts) { }
    protected virtual void ImplSetFireSystemAmmoCount(List<FireSystemAmmunitionCount> counts) { }

    /// <summary>Begins to create the unit in the scene. Its driver must be known already.</summary>
    protected void CreateClientVehicle()
    {
        VehicleInfo? info = VehicleInfoManager.Instance.GetVehicleInfoByGuid(GetVehicleInfo().VehicleGuid, checkKey: false);
        VehicleTransform pose = GetVehicleTransform();

        // Check the rotation: not every server validates it.
        if (!Plausible.IsRotation(pose.Rotation))
            pose.Rotation = Network.Battle.Quaternion.Identity;
        NetBattlePlayer driver = GameModeManager.Instance.GetBattlePlayer<NetBattlePlayer>((int)GetControllerPlayerId());
        Vehicle = driver.CreateVehicle(info, pose.Position!.ToQuelt(), Quaternion.Normalize(pose.Rotation!.ToQuelt()), PreBind);
    }

    /// <summary>Called when the unit is ready. Applies the recorded state.</summary>
    protected virtual void OnVehicleSpawned()
    {
        BaseInitSystem vehicle = Vehicle!;
        VehicleDamageState damage = GetVehicleDamageState();
        _vehicleFireSystems = [.. vehicle.GetBaseFireSystems()];
        RefreshRemoteControlState();
        if (damage.Hp > 0)
            vehicle.RestoreHitPoints(damage.Hp);
        damage.VehicleModuleStates.ForEach(state => SetModule(state, static (module, share, condition) => module.RestoreState(share, condition)));
        damage.VehicleCrewSubstitutes.ForEach(ImplSetVehicleCrewSubstitute);
        ShowActiveBuffs(damage.ActiveBuffs);
        if (IsLocalControl())
            OnControlAuthorityChanged();
        ApplyAppearance(vehicle);
        ListenForReports();
    }

    private void PreBind(BaseInitSystem vehicle)
    {
        if (vehicle is VehicleInitSystem tank)
            tank.thinkLogic = new BattleRemotePlayerTankBotLogic { VehicleEntity = this };
        else if (vehicle is FlightInitSystem aircraft)
            aircraft.flightBotLogic = new BattleRemotePlayerFlightBotLogic { VehicleEntity = this };

        // Clear the equipment before adding it: the player's own vehicle has it already, and would get it twice.
        VehicleInfoState info = Appearance;
        vehicle.equipmentBuffDataList.Clear();
        foreach (string guid in info.EquipmentGuids)
        {
            if (EquipmentBuffManager.Instance.TryGetEquipmentByGuid(guid, out EquipmentBuffData? equipment))
                vehicle.equipmentBuffDataList.Add(equipment);
        }

        vehicle.SetIndex(GetVehicleId());
        if (info.DecalSlotStates.Count > 0)
            vehicle.vehicleDecalPlacementData = info.DecalSlotStates.ToQuelt();
        vehicle.OnVehicleLoaded.AddListener(HandleVehicleLoaded);
        vehicle.OnVehicleFailed.AddListener(ReportFailed);
    }

    private void HandleVehicleLoaded()
    {
        if (_isVehicleDestroyed)
            Vehicle!.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        else
            OnVehicleSpawned();
    }

    /// <summary>Applies the vehicle's looks. The player's own camouflage comes from the profile, which contains more details.</summary>
    private void ApplyAppearance(BaseInitSystem vehicle)
    {
        VehicleInfoState info = Appearance;
        if (!IsLocalPlayer() && info.OptVehicleCamouflageState is { } camouflage)
        {
            vehicle.vehicleCamoData = camouflage.ToQuelt();
            vehicle.AsyncApplyVehicleCamoData(MapData.Season.None);
        }

        if (info.OptVehicleGunMarkState is not { } marks)
            return;

        vehicle.vehicleGunMarkData = marks.ToQuelt();
        if (vehicle.TryGetGameComponent(out GunMarkComponent? barrel))
            barrel.AsyncApplyGunMark().Forget("Painting gun marks");
    }

    /// <summary>Stores a record, in place of the one with the same ID. Pass a copy of a received one, since messages are pooled.</summary>
    protected static void Upsert<T>(List<T> record, T news, Func<T, long> idOf)
    {
        record.RemoveAll(known => idOf(known) == idOf(news));
        record.Add(news);
    }

    /// <summary>Finds a weapon. Also works for a wreck, since its projectiles may still be flying.</summary>
    private IBaseFireSystem? WeaponAt(long fireIndex) => Vehicle.Exists() ? Array.Find(_vehicleFireSystems, weapon => weapon.GetIndex() == fireIndex) : null;
}

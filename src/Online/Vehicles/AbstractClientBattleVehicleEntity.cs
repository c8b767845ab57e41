using Frontend.Runtime.Impl.GameImpl.Extension;
using GServerCrossPlatformGameImplSharedLibs.Message;
using Network.Battle;
using Vantrel.Core.Utils;
using Quaternion = System.Numerics.Quaternion;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// A vehicle of an online battle as this game has it: the record that the server keeps of it, and the unit in the scene. If it is
/// driven here, the entity tells the server what it does; any other one does what the server says. Who drives it may change.
/// </summary>
public abstract partial class AbstractClientBattleVehicleEntity : AbstractVehicleEntity
{
    private IBaseFireSystem[] _vehicleFireSystems = [];

    /// <summary>The server has said so. It may still be on its way into the scene.</summary>
    private bool _isVehicleDestroyed;

    /// <summary>Whose kill it is, too.</summary>
    private bool _isKillReported;

    /// <summary>Null if it could not be made. There before it stands ready: ask <see cref="IsVehicleValid"/>.</summary>
    public BaseInitSystem? Vehicle { get; private set; }

    /// <summary>The reviewer of a recorded battle drives nothing.</summary>
    public bool IsReplayDuplicate { get; set; }

    protected static AbstractNetBattleGameMode? Battle => BattleService.G;

    /// <summary>This game says what hits have done.</summary>
    private static bool IsLogicHost => Battle?.PlayerEntityManager.IsLogicHostPlayer() == true;

    protected static double NetworkTime => Battle?.GetNetworkTime() ?? 0;

    public bool IsLocalPlayer() => Battle?.PlayerEntityManager.IsSelf(GetControllerPlayerId()) == true;

    /// <summary>A bot that the server lets this game drive.</summary>
    public bool IsLocalProxy() => GetVehicleControllerState() is { IsBot: true } driver && Battle?.PlayerEntityManager.IsSelf(driver.BotProxyPlayerId) == true;

    public bool IsLocalControl() => !IsReplayDuplicate && (IsLocalPlayer() || IsLocalProxy());

    public bool IsVehicleValid() => Vehicle is { IsAlive: true };

    public IReadOnlyList<IBaseFireSystem> GetFireSystems() => _vehicleFireSystems;

    public void RefreshRemoteControlState() => Vehicle?.basePawn?.IsRemoteControlled.Set(!IsLocalControl());

    /// <summary>Shown on its nameplate.</summary>
    public void SetTacticAction(EClientTacticAction action)
    {
        if (IsVehicleValid())
            Vehicle!.GetIdentity()?.SetTacticAction(action);
    }

    /// <summary>The server counts it as lost.</summary>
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

    /// <summary>A weapon has fired. Its projectile comes by another way.</summary>
    public abstract void SetPlayerFire(uint fireIndex);

    /// <summary>A projectile of somebody else's game. It does not stray by dice of its own; what it hits is told.</summary>
    public void SetPlayerBulletFire(OneBullet bullet)
    {
        if (!IsVehicleValid() || !Plausible.IsPose(bullet.FirePosition, bullet.FireRotation))
            return;

        BulletUIDUtil.DecodeUID(bullet.BulletUid, out _, out long fireIndex, out _, out long kind);

        // The weapon would complain of each that it has no shell for. That takes far longer than a shot, and thousands may come in a second.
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

    /// <param name="target">Null if the radar has let go.</param>
    public void SetRadarLock(AbstractClientBattleVehicleEntity? target)
    {
        if (target is null)
            KnownRadar.ResetLockedTargetVehicleId();
        else
            KnownRadar.LockedTargetVehicleId = target.GetVehicleId();
        Vehicle?.GetRadarSystem()?.SetRemoteLockState(target is not null, target?.Vehicle);
    }

    /// <summary>Smoke and extinguishers: only ground vehicles and ships have them.</summary>
    public virtual void SetVehicleConsume(EVehicleConsumeType type, VehicleConsumeState state) { }

    /// <summary>Not every server has looked them over.</summary>
    private VehicleInfoState Appearance => MessageBounds.CleanLooks(GetVehicleInfo());

    /// <summary>As the vehicle finds it when it stands ready.</summary>
    protected abstract FlightRadarState KnownRadar { get; }

    // Only ground vehicles and ships tell of these.
    protected virtual void ImplSetModuleAmmoCount(List<ModuleAmmunitionCount> counts) { }
    protected virtual void ImplSetFireSystemAmmoCount(List<FireSystemAmmunitionCount> counts) { }

    /// <summary>Begins to put the unit into the scene. Its driver must be known by now.</summary>
    protected void CreateClientVehicle()
    {
        VehicleInfo? info = VehicleInfoManager.Instance.GetVehicleInfoByGuid(GetVehicleInfo().VehicleGuid, checkKey: false);
        VehicleTransform pose = GetVehicleTransform();

        // Not every server has looked at it.
        if (!Plausible.IsRotation(pose.Rotation))
            pose.Rotation = Network.Battle.Quaternion.Identity;
        NetBattlePlayer driver = GameModeManager.Instance.GetBattlePlayer<NetBattlePlayer>((int)GetControllerPlayerId());
        Vehicle = driver.CreateVehicle(info, pose.Position!.ToQuelt(), Quaternion.Normalize(pose.Rotation!.ToQuelt()), PreBind);
    }

    /// <summary>The unit stands ready: it becomes what the record says.</summary>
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

        // The player's own vehicle has got theirs already, and would have everything twice.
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

    /// <summary>The player's own vehicle has its paint from the profile, which knows more of it.</summary>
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

    /// <summary>Keeps news of a vehicle that is not there yet. Messages are used again, so it has to be a copy.</summary>
    protected static void Upsert<T>(List<T> record, T news, Func<T, long> idOf)
    {
        record.RemoveAll(known => idOf(known) == idOf(news));
        record.Add(news);
    }

    /// <summary>What it has fired outlives it, so its wreck still has its weapons.</summary>
    private IBaseFireSystem? WeaponAt(long fireIndex) => Vehicle.Exists() ? Array.Find(_vehicleFireSystems, weapon => weapon.GetIndex() == fireIndex) : null;
}

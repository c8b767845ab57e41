using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

// Reports of this client about the vehicle. The logic host reports damage and losses of every vehicle. The client that controls the vehicle
// reports, for example, shots, hits and repairs. Both the logic host and the control of a vehicle may change, so each listener checks them again.
public abstract partial class AbstractClientBattleVehicleEntity
{
    private readonly OneBullet _oneBullet = OneBullet.Default();

    /// <summary>True while a received change is applied, which must not be reported again.</summary>
    private bool _isApplyingRemoteState;

    /// <summary>
    /// Client-side prediction of hit points: values that this client has reported, the oldest first. Cleared when the logic host confirms the
    /// latest one.
    /// </summary>
    private readonly List<int> _unacknowledgedHp = [];

    /// <summary>
    /// Subscribes to the unit's events, to report them. A unit's projectiles never do damage by themselves, on any client: the hit is
    /// reported, and applied when the server sends it.
    /// </summary>
    private void ListenForReports()
    {
        BaseInitSystem vehicle = Vehicle!;
        vehicle.basePawn!.hp.OnValueChanged += ReportHp;
        vehicle.OnVehicleDestroyed.AddListener(ReportDestroyed);
        foreach (IBaseFireSystem weapon in _vehicleFireSystems)
            ListenTo(weapon);

        vehicle.basePawn.OnDamaged.AddListener(ReportDamaged);
        vehicle.basePawn.OnNotBreakDowned.AddListener(ReportNotBreakDowned);
        vehicle.basePawn.OnRicocheted.AddListener(ReportRicocheted);
        vehicle.VehicleBuffContainer!.OnBuffAdded.AddListener(ReportBuffAdded);
        vehicle.VehicleBuffContainer.OnBuffRemoved.AddListener(ReportBuffRemoved);
        if (!GameDataManager.IsModuleMode)
            return;

        foreach (InternalModule module in vehicle.ModuleManager?.InternalModules ?? [])
        {
            module.Component!.OnDamaged.AddListener(ReportModuleDamaged);
            module.Component.OnRepaired.AddListener(ReportModuleRepaired);
            module.Component.OnSubstituted.AddListener(ReportSubstituted);
        }
    }

    private void ListenTo(IBaseFireSystem weapon)
    {
        int index = (int)weapon.GetIndex();
        weapon.isFakeFire = true;
        weapon.OnFired.AddListener(ReportFired);
        weapon.OnDamagedInternalModule.AddListener(ReportDamageReplay);
        weapon.OnBulletApplyDamage.AddListener(ReportHit);
        weapon.OnBulletFired.AddListener(ReportBullet);
        weapon.OnDamaged.AddListener((damage, place) => ReportOutcome(EBaseFireCallback.EBaseFireCallbackDamaged, index, damage, place.ToBattle()));
        weapon.OnNotPierced.AddListener((_, armor) => ReportOutcome(EBaseFireCallback.EBaseFireCallbackNotPierced, index, armor));
        weapon.OnRicochet.AddListener(_ => ReportOutcome(EBaseFireCallback.EBaseFireCallbackRicochet, index));
        weapon.OnDestroyed.AddListener(victim => ReportOutcome(EBaseFireCallback.EBaseFireCallbackDestroyed, index, victimId: (uint)victim.GetIndex()));
    }

    private void ReportFired(IBaseFireSystem weapon, long fireIndex)
    {
        if (IsLocalControl())
            SendBattleMessageHelper.CmdPlayerFire(GetVehicleId(), (uint)fireIndex);
    }

    private void ReportBullet(BulletFiredInfo shot)
    {
        if (!IsLocalControl())
            return;

        _oneBullet.BulletUid = shot.bulletUID;
        _oneBullet.FirePosition!.Set(shot.pos);
        _oneBullet.FireRotation!.Set(shot.rot);
        _oneBullet.DispersionDir!.Set(shot.dispersionDir);
        _oneBullet.IsGravity = shot.useGravity;
        SendBattleMessageHelper.CmdPlayerBulletFire(GetVehicleId(), _oneBullet);
    }

    private void ReportHit(BulletApplyDamageInfo hit)
    {
        if (IsLocalControl())
            SendBattleMessageHelper.CmdPlayerBulletApplyDamage(GetVehicleId(), hit);
    }

    /// <summary>
    /// Reports changed hit points. The logic host reports every change, and the client that controls the vehicle reports repairs and
    /// collisions to it.
    /// </summary>
    private void ReportHp(int before, int hp)
    {
        if (_isApplyingRemoteState || !IsLogicHost && (hp <= 0 || !IsLocalControl()))
            return;

        if (!IsLogicHost)
            _unacknowledgedHp.Add(hp);
        SendBattleMessageHelper.CmdHostPlayerHpChanged(GetVehicleId(), hp);
    }

    private void ReportDestroyed()
    {
        if (_isVehicleDestroyed)
            return;

        if (IsLogicHost)
            ReportDestroyedAfterShot().Forget("Telling of a loss");
        else if (IsLocalControl())
            SendBattleMessageHelper.CmdPlayerSelfVehicleDestroy(GetVehicleId());
    }

    /// <summary>Reports that the unit could not be created. Without this report, the server would count the unit as alive for ever.</summary>
    private void ReportFailed()
    {
        if (!_isVehicleDestroyed && !GameModeManager.Instance.IsBattleResulted && IsLocalControl())
            SendBattleMessageHelper.CmdPlayerSelfVehicleDestroy(GetVehicleId());
    }

    /// <summary>
    /// Reports the loss of the vehicle one frame later: the damage of the last shot is reported later in this frame, and must arrive first:
    /// a player who has left the wreck gets no replay of the shot.
    /// </summary>
    private async Task ReportDestroyedAfterShot()
    {
        uint id = GetVehicleId();
        await Frame.Next();

        // Send this report even if another client has just become the logic host: only this client has seen the loss.
        SendBattleMessageHelper.CmdHostPlayerDestroyed(id);
    }

    private void ReportDamageReplay(InternalModuleDamageInfo shot)
    {
        if (IsLogicHost)
            SendBattleMessageHelper.CmdHostPlayerDamageReplay(shot);
    }

    private void ReportOutcome(EBaseFireCallback outcome, int fireIndex, int damage = 0, Network.Battle.Vector3? hitPosition = null, uint victimId = 0)
    {
        if (IsLogicHost && !_isApplyingRemoteState)
            SendBattleMessageHelper.CmdHostPlayerBaseFire(outcome, GetVehicleId(), fireIndex, damage, hitPosition, victimId);
    }

    private void ReportDamaged(OnDamagedCallback hit)
    {
        if (IsLogicHost && hit.fireOwner is not null)
            SendBattleMessageHelper.CmdHostPlayerBaseState(EBasePlayerStateCallback.EBasePlayerStateCallbackOnDamaged, GetVehicleId(), hit.bulletUid, hit.damage, hit.hitPosition.ToBattle());
    }

    private void ReportNotBreakDowned(OnNotBreakDownCallback hit)
    {
        if (IsLogicHost && hit.fireOwner is not null)
            SendBattleMessageHelper.CmdHostPlayerBaseState(EBasePlayerStateCallback.EBasePlayerStateCallbackOnNotBreakdown, GetVehicleId(), hit.bulletUid, hit.damage, hit.hitPosition.ToBattle());
    }

    private void ReportRicocheted(OnRicochetedCallback hit)
    {
        if (IsLogicHost && hit.fireOwner is not null)
            SendBattleMessageHelper.CmdHostPlayerBaseState(EBasePlayerStateCallback.EBasePlayerStateCallbackOnRicocheted, GetVehicleId(), hit.bulletUid, 0, null);
    }

    private void ReportModuleDamaged(InternalModule module, IBaseFireSystem? attacker, float damage)
    {
        if (IsLogicHost)
            ReportModule(module, EModuleChangedReason.EModuleChangedReasonDamaged);
    }

    /// <summary>Reports a repaired module. The client that controls the vehicle repairs it, so the logic host depends on this report.</summary>
    private void ReportModuleRepaired(InternalModule module)
    {
        if (!_isApplyingRemoteState && (IsLogicHost || IsLocalControl()))
            ReportModule(module, EModuleChangedReason.EModuleChangedReasonRepaired);
    }

    private void ReportModule(InternalModule module, EModuleChangedReason reason) => SendBattleMessageHelper.CmdHostPlayerModuleStateChanged(
        GetVehicleId(), (int)module.GetIndex(), module.Component!.CurrentHitPoint, module.Component.GetModuleState(), reason);

    private void ReportSubstituted(InternalModule module)
    {
        if (!IsLocalControl())
            return;

        SendBattleMessageHelper.CmdControllerVehicleCrewSubstitute(GetVehicleId(), new VehicleCrewSubstitute
        {
            ModuleId = (int)module.GetIndex(),
            SubstituteCrewId = (int)module.Component!.GetSubstituteModuleId(),
            BeSubstituteCrewId = (int)module.Component.GetBeSubstituteModuleId()
        });
    }
}

using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

// What this game tells of the vehicle. The logic host speaks for every vehicle, whoever drives one for that only. Both may change,
// so each listener asks anew.
public abstract partial class AbstractClientBattleVehicleEntity
{
    private readonly OneBullet _oneBullet = OneBullet.Default();

    /// <summary>What changes now, another game has told everybody.</summary>
    private bool _isApplyingRemoteState;

    /// <summary>The hit points that this game has told the logic host and not heard back, the oldest first.</summary>
    private readonly List<int> _unacknowledgedHp = [];

    /// <summary>
    /// Nothing that the unit fires does harm by itself, in no game and whoever drives it: the hit is told, and every game applies
    /// it when the server has passed it on.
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

    /// <summary>Of a repair or a hard landing the logic host hears from the game where it happened.</summary>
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

    /// <summary>The unit will never stand here. Nobody else knows that, and the server would count it as alive for ever.</summary>
    private void ReportFailed()
    {
        if (!_isVehicleDestroyed && !GameModeManager.Instance.IsBattleResulted && IsLocalControl())
            SendBattleMessageHelper.CmdPlayerSelfVehicleDestroy(GetVehicleId());
    }

    /// <summary>What the last shot did is told later in this frame, and has to come first: only a living player is shown it again.</summary>
    private async Task ReportDestroyedAfterShot()
    {
        uint id = GetVehicleId();
        await Frame.Next();

        // Even if another game has become the host just now: none but this one has seen it.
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

    /// <summary>Only the own crew works on a vehicle, so the logic host cannot know by itself what it has mended.</summary>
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

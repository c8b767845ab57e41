using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;
using Vantrel.Core.Utils;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

// Synchronization of damage. The logic host decides about the damage of hits. Repairs and collisions are reported to it by the client that
// controls the vehicle. It checks these reports, since a hit may be reported at the same time.
public abstract partial class AbstractClientBattleVehicleEntity
{
    public override void SetHp(int hp)
    {
        base.SetHp(hp);
        if (!IsVehicleValid())
            return;

        IPawn pawn = Vehicle!.basePawn!;
        int known = pawn.hp.Get();
        if (IsLogicHost && (IsLocalControl() || known == hp))
            return;

        // Ignore the answer to an earlier report: it does not include the changes that this client has reported since.
        if (_unacknowledgedHp.LastOrDefault() == hp)
            _unacknowledgedHp.Clear();
        else if (_unacknowledgedHp.Contains(hp))
            return;

        // On the logic host, the reported value comes from a repair, which is always complete, or from a collision, which must not restore
        // hit points that a hit has taken.
        _isApplyingRemoteState = true;
        pawn.hp.Set(!IsLogicHost ? hp : hp >= pawn.defaultHP ? pawn.defaultHP : Math.Min(hp, known));
        _isApplyingRemoteState = false;
        if (!IsLogicHost)
            return;

        SendBattleMessageHelper.CmdHostPlayerHpChanged(GetVehicleId(), pawn.hp.Get());
        DestroyIfDefeated();
    }

    /// <summary>
    /// Destroys the vehicle if it is defeated. Needed, for example, on a new logic host: the previous one may have left after the last
    /// hit on the vehicle, before it could report the loss.
    /// </summary>
    public void DestroyIfDefeated()
    {
        if (IsVehicleValid() && (GameDataManager.IsHpRequired && Vehicle!.basePawn!.hp.Get() < 1
            || GameDataManager.IsPureModule && Vehicle!.ModuleManager?.GetKnockdownType() is not (null or ModuleKnockdownType.none)))
        {
            Vehicle!.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        }
    }

    public override void SetModuleState(VehicleModuleState state)
    {
        base.SetModuleState(state);
        if (!IsVehicleValid())
            return;

        if (!IsLogicHost)
        {
            ApplyModuleState(state);
            return;
        }

        if (Vehicle!.ModuleManager is not { } modules || !modules.TryGetInternalModule(state.ModuleId, out InternalModule? module))
            return;

        // Accept repairs only: the logic host knows itself which modules are damaged.
        InternalModuleState received = state.ModuleState.ToQuelt(), known = module.Component!.GetModuleState();
        if (received < known)
            ApplyModuleState(state);
        if (received != known)
            ReportModule(module, EModuleChangedReason.EModuleChangedReasonRepaired);
    }

    /// <summary>
    /// Applies a hit by this vehicle's projectile. No client applies a hit before the server has sent this message, not even the one that
    /// fired.
    /// </summary>
    public void SetPlayerBulletApplyDamage(BulletApplyDamage hit)
    {
        BulletUIDUtil.DecodeUID(hit.BulletUid, out _, out long fireIndex, out _, out long kind);
        if (WeaponAt(fireIndex) is not { } weapon)
            return;

        if (weapon.GetBulletAtIndex((int)kind)?.GetActualBullet(hit.BulletUid) is not { } shell)
        {
            GameLog.Error(LogModule.Battle, $"Failed to apply damage due to null BulletData uid: {hit.BulletUid}");
            return;
        }

        AbstractClientBattleVehicleEntity? target = Battle?.VehicleEntityManager.GetVehicleEntityFromVehicleId(hit.HitVehicleId);
        switch (hit.DamageType)
        {
            case EBulletApplyDamageType.EBulletApplyDamageTypeSplashDamage:
                BattleDamageUtil.ApplySplashDamageInfo(hit, weapon, shell, target?.IsVehicleValid() == true ? target.Vehicle : null);
                break;
            case EBulletApplyDamageType.EBulletApplyDamageTypeDirectHit when target is null:
                GameLog.Error(LogModule.Battle, $"Failed to find the vehicle entity: {hit.HitVehicleId} for apply damage");
                break;
            case EBulletApplyDamageType.EBulletApplyDamageTypeDirectHit when !target.IsVehicleValid():
                // Ignore the hit: on this client the target is not ready, or is already a wreck, whose pieces lie elsewhere than on other clients.
                break;
            case EBulletApplyDamageType.EBulletApplyDamageTypeDirectHit:
                BattleDamageUtil.ApplyBulletDamageInfo(hit, weapon, shell, target.Vehicle);
                break;
            default:
                throw Unknown(hit.DamageType);
        }
    }

    /// <summary>Shows the damage that a shot of this vehicle did inside its target.</summary>
    public void SetHostDamageReplay(DamageReplay replay)
    {
        if (IsLogicHost)
            return;

        if (Battle?.VehicleEntityManager.GetVehicleEntityFromVehicleId(replay.BeAttackVehicleId) is not { } victim)
        {
            GameLog.Error(LogModule.Battle, $"Failed to find vehicle entity: {replay.BeAttackVehicleId}");
            return;
        }

        ModuleKnockdownType verdict = replay.KnockDownType.ToQuelt();
        if (verdict == ModuleKnockdownType.dead_body || victim.Vehicle?.GetBotPoint() is not { } space || WeaponAt(replay.AttackerFireId) is not { } weapon)
            return;

        InternalModuleDamageInfo shot = RecycleClassManager.Get<InternalModuleDamageInfo>();
        (shot.fireOwner, shot.hitOwner, shot.knockdownType) = (weapon, victim.Vehicle, verdict);
        BattleDamageUtil.Read(replay, shot, space);
        if (victim.Vehicle is not FlightInitSystem)
            InternalDamageReplayEvent.Raise(shot, victim.IsLocalPlayer());

        // Keep the shot that destroyed the player's vehicle: it is shown again after the loss.
        if (victim.IsLocalPlayer() && verdict != ModuleKnockdownType.none)
            victim.Vehicle.SetDeathReplay(shot);
        RecycleClassManager.Return(shot);
    }

    /// <summary>Reports the result of this vehicle's shot to its weapon, as for hits in an offline battle.</summary>
    public void SetHostBaseFire(BaseFireCallback news)
    {
        if (!Plausible.IsDamage(news.OptDamage) || WeaponAt(news.FireIndex) is not { } weapon)
            return;

        // Do not report these results again. Even the logic host receives some, such as those of hits that the previous host has processed.
        _isApplyingRemoteState = true;
        switch (news.FireCallbackType)
        {
            case EBaseFireCallback.EBaseFireCallbackDamaged:
                weapon.OnDamaged.Invoke(news.OptDamage, news.OptHitPosition.ToPoint());
                break;
            case EBaseFireCallback.EBaseFireCallbackNotPierced:
                weapon.OnNotPierced.Invoke(weapon, news.OptDamage);
                break;
            case EBaseFireCallback.EBaseFireCallbackRicochet when !IsLocalControl():
                // Show the ricochet only on other clients: the client that fired has shown it already.
                weapon.OnRicochet.Invoke(weapon);
                break;
            case EBaseFireCallback.EBaseFireCallbackDestroyed:
                // Accept the kill on the logic host only if the victim is still alive there: the server itself reports kills when a player
                // leaves, or crashes after a hit.
                if (Battle?.VehicleEntityManager.GetVehicleEntityFromVehicleId(news.HitVehicleId) is { Vehicle: { } victim } entity && (!IsLogicHost || victim.IsAlive))
                {
                    entity._isKillReported = true;
                    weapon.OnDestroyed.Invoke(victim);
                }

                break;
        }

        _isApplyingRemoteState = false;
    }

    /// <summary>Applies the result of a hit on this vehicle.</summary>
    public void SetHostBaseState(BasePlayerStateCallback news)
    {
        if (IsLogicHost || !Plausible.IsDamage(news.Damage) || !IsVehicleValid())
            return;

        if (!news.FireOwnerFlag)
        {
            string key = KeyOf(news.PlayerStateCallbackType, "BeRicocheted", "BeNotBrokenDown", "BeDamaged");
            if (IsLocalPlayer())
                InformationUtil.SendCenterInformation(LocalizationManager.Get(key));
            return;
        }

        BulletUIDUtil.DecodeUID(news.FireOwnerBulletUid, out long shooterId, out long fireIndex, out _, out _);
        if (Battle?.VehicleEntityManager.GetVehicleEntityFromVehicleId((uint)shooterId)?.WeaponAt(fireIndex) is not { } weapon)
            return;

        string text = KeyOf(news.PlayerStateCallbackType, "OnRicochet", "NotPierced", "");
        IPawn pawn = Vehicle!.basePawn!;
        Vector3 position = news.HitPosition.ToPoint();
        if (news.PlayerStateCallbackType == EBasePlayerStateCallback.EBasePlayerStateCallbackOnRicocheted)
            pawn.OnRicochet(weapon, news.FireOwnerBulletUid);
        else if (news.PlayerStateCallbackType == EBasePlayerStateCallback.EBasePlayerStateCallbackOnNotBreakdown)
            pawn.OnNotBreakDown(weapon, news.FireOwnerBulletUid, news.Damage, position);
        else
            pawn.OnDamaged.Invoke(new OnDamagedCallback(weapon, news.FireOwnerBulletUid, news.Damage, position));
        if (text.Length > 0)
            Vehicle.GetIdentity()?.ApplyShotInfo(weapon, LocalizationManager.Get(text));
    }

    public void SetVehicleCrewSubstitute(VehicleCrewSubstitute change)
    {
        if (IsVehicleValid())
            ImplSetVehicleCrewSubstitute(change);
        else
            Upsert(GetVehicleDamageState().VehicleCrewSubstitutes, new VehicleCrewSubstitute { ModuleId = change.ModuleId, SubstituteCrewId = change.SubstituteCrewId, BeSubstituteCrewId = change.BeSubstituteCrewId }, static one => one.ModuleId);
    }

    /// <summary>Updates which crew member is at which post.</summary>
    private void ImplSetVehicleCrewSubstitute(VehicleCrewSubstitute change)
    {
        if (Vehicle?.ModuleManager is not { } modules || !modules.TryGetInternalModule(change.ModuleId, out InternalModule? man))
            return;

        if (modules.TryGetInternalModule(change.SubstituteCrewId, out InternalModule? substitute) || change.SubstituteCrewId < 0)
            man.Component!.SubstituteInternalModule = substitute;
        if (modules.TryGetInternalModule(change.BeSubstituteCrewId, out InternalModule? replaced) || change.BeSubstituteCrewId < 0)
            man.Component!.BeSubstituteInternalModule = replaced;
    }

    /// <summary>Applies the state of a module that has just been hit or repaired.</summary>
    private void ApplyModuleState(VehicleModuleState state) => SetModule(state, static (module, share, condition) => module.ApplyReplayModuleState(share, condition));

    /// <summary>Sets a module's state. An unknown state is ignored, so that the rest of the message is still applied.</summary>
    private void SetModule(VehicleModuleState state, Action<InternalModuleComponent, float, InternalModuleState> set)
    {
        if (!Enum.IsDefined(state.ModuleState) || Vehicle!.ModuleManager is not { } modules || !modules.TryGetInternalModule(state.ModuleId, out InternalModule? module))
            return;

        InternalModuleComponent component = module.Component!;
        _isApplyingRemoteState = true;
        set(component, state.HitPoint / Math.Max(component.MaxHitPoint, 1), state.ModuleState.ToQuelt());
        _isApplyingRemoteState = false;
    }

    private static string KeyOf(EBasePlayerStateCallback type, string ricochet, string notPierced, string damaged) => type switch
    {
        EBasePlayerStateCallback.EBasePlayerStateCallbackOnRicocheted => ricochet,
        EBasePlayerStateCallback.EBasePlayerStateCallbackOnNotBreakdown => notPierced,
        EBasePlayerStateCallback.EBasePlayerStateCallbackOnDamaged => damaged,
        _ => throw Unknown(type)
    };

    private static ArgumentOutOfRangeException Unknown<T>(T value) => new(typeof(T).Name, value, null);
}

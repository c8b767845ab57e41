namespace Vantrel.Core.FPS;

public abstract class WeaponStateBase(WeaponFSM fsm)
{
    private List<DelayedCameraForce> _camForces = [];

    /// <summary>Delay in seconds up to which the camera forces have been played.</summary>
    private float _playedUntil;

    public abstract EWeaponState StateId { get; }
    public virtual float NormalizedTime => 0;

    protected WeaponFSM fsm { get; } = fsm;
    protected ArmyWeapon weapon => fsm.Weapon;
    protected WeaponMainPropertyData Numbers => weapon.weaponData.mainPropertyData;
    protected FPWeaponMiscData Misc => weapon.weaponData.fpMiscData!;

    public virtual void OnEnter(EWeaponState prevState) { }
    public virtual void OnUpdate(float dt) { }
    public virtual void OnExit(EWeaponState nextState) { }

    /// <summary>Returns the next state, or the present one if it is not over.</summary>
    public abstract EWeaponState CheckTransition();

    protected void InitDelayCameraForces(List<DelayedCameraForce> forces) => (_camForces, _playedUntil) = (forces, float.NegativeInfinity);

    protected void UpdateDelayCameraForces(float elapsed)
    {
        foreach (DelayedCameraForce force in _camForces)
        {
            if (force.delay > _playedUntil && force.delay <= elapsed)
                weapon.PlayCameraForce(force.Force);
        }

        _playedUntil = elapsed;
    }

    protected void PlayOneShot(SoundEventRef sound)
    {
        if (!sound.IsEmpty)
            SndxManager.Instance.AsyncPlayOneShot(sound, weapon.weaponModel.Transform.Position);
    }
}

public sealed class WeaponIdleState(WeaponFSM fsm) : WeaponStateBase(fsm)
{
    public override EWeaponState StateId => EWeaponState.Idle;

    public override EWeaponState CheckTransition() =>
        weapon.IsCool && fsm.ConsumeTrigger(EWeaponTrigger.FireIn) && !weapon.IsEmpty() ? EWeaponState.Fire :
        fsm.ConsumeTrigger(EWeaponTrigger.ReloadIn) || weapon.IsEmpty() ? EWeaponState.Reload :
        fsm.ConsumeTrigger(EWeaponTrigger.WieldIn) ? EWeaponState.Wield :
        EWeaponState.Idle;
}

/// <summary>Draws the weapon. The state starts the clip and ends at once: the soldier may fire while he draws.</summary>
public sealed class WeaponWieldState(WeaponFSM fsm) : WeaponStateBase(fsm)
{
    private static readonly AnimatorProperty Wield = AnimatorProperty.Id(ArmyAnimationController.PARAM_WIELD);

    public override EWeaponState StateId => EWeaponState.Wield;

    public override void OnEnter(EWeaponState prevState) => weapon.weaponAnimator.SetTrigger(Wield);

    public override EWeaponState CheckTransition() => EWeaponState.Idle;
}

/// <summary>Fires at once, and again at the weapon's rate while the trigger is held. The state lasts until the next shot could follow.</summary>
public sealed class WeaponFireState(WeaponFSM fsm) : WeaponStateBase(fsm)
{
    /// <summary>Whether a reload was requested during the interval between shots.</summary>
    private bool _reloadsNext;

    public override EWeaponState StateId => EWeaponState.Fire;

    private bool FiresOn => !weapon.IsEmpty() && fsm.HasPendingTrigger(EWeaponTrigger.FireIn);

    public override void OnEnter(EWeaponState prevState)
    {
        _reloadsNext = false;
        weapon.Player.Fire.ForceStart();
        Shoot(isBurst: false);
    }

    public override void OnUpdate(float dt)
    {
        UpdateDelayCameraForces(weapon.SinceLastShot);
        if (weapon.IsCool && FiresOn)
            Shoot(isBurst: true);
        _reloadsNext |= fsm.ConsumeTrigger(EWeaponTrigger.ReloadIn);
    }

    public override void OnExit(EWeaponState nextState) => weapon.Player.Fire.ForceStop();

    public override EWeaponState CheckTransition() => !weapon.IsCool || FiresOn ? EWeaponState.Fire : _reloadsNext ? EWeaponState.Reload : EWeaponState.Idle;

    private void Shoot(bool isBurst)
    {
        weapon.ExecuteShot(isBurst);
        InitDelayCameraForces(Misc.HandlingCamForces);
        PlayOneShot(Misc.FireP3Event);
    }
}

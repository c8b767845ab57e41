namespace Vantrel.Core.FPS;

public enum EWeaponState { Idle = 0, Fire = 1, Reload = 2, Wield = 3 }

/// <summary>State machine of one weapon. Requests are buffered, and each state decides on the next one.</summary>
public sealed class WeaponFSM
{
    /// <summary>The states, in the order of <see cref="EWeaponState"/>.</summary>
    private readonly WeaponStateBase[] _states;
    private readonly WeaponTriggerBuffer _triggerBuffer = new();
    private readonly WeaponAimLayer _aimLayer;
    private WeaponStateBase _currentState;

    public WeaponFSM(ArmyWeapon weapon)
    {
        Weapon = weapon;
        _aimLayer = new WeaponAimLayer(this);
        _states = [new WeaponIdleState(this), new WeaponFireState(this), new WeaponReloadState(this), new WeaponWieldState(this)];
        _currentState = _states[(int)EWeaponState.Idle];
    }

    public ArmyWeapon Weapon { get; }
    public EWeaponState CurrentMainState => _currentState.StateId;
    public EWeaponState PreviousMainState { get; private set; }
    public bool IsAiming => _aimLayer.IsAiming;

    /// <summary>Progress of a reload from 0 to 1; 0 if there is none.</summary>
    public float ReloadNormalizedTime => _currentState.NormalizedTime;

    public void RequestTrigger(EWeaponTrigger trigger) => _triggerBuffer.Request(trigger);
    public bool HasPendingTrigger(EWeaponTrigger trigger) => _triggerBuffer.HasPending(trigger);
    public bool ConsumeTrigger(EWeaponTrigger trigger) => _triggerBuffer.Consume(trigger);

    public void Update(float dt)
    {
        SwitchState(_currentState.CheckTransition());
        _currentState.OnUpdate(dt);
        _aimLayer.Update();
    }

    /// <summary>Starts to draw the weapon. Ends whatever it was doing before, and drops earlier requests.</summary>
    public void SwitchWeapon()
    {
        PutAway();
        _triggerBuffer.Clear();
        PreviousMainState = EWeaponState.Idle;
        RequestTrigger(EWeaponTrigger.WieldIn);
    }

    /// <summary>Lowers the weapon. A reload that has begun is lost.</summary>
    public void PutAway()
    {
        SwitchState(EWeaponState.Idle);
        _aimLayer.ExitAim();
    }

    /// <summary>Stops the sound of a reload. For a weapon whose scene has been removed.</summary>
    public void StopSounds() => (_currentState as WeaponReloadState)?.StopReloadSound();

    private void SwitchState(EWeaponState next)
    {
        if (next == CurrentMainState)
            return;

        _currentState.OnExit(next);
        (PreviousMainState, _currentState) = (CurrentMainState, _states[(int)next]);
        _currentState.OnEnter(PreviousMainState);
    }
}

/// <summary>
/// Aiming as a layer beside the main state. It cannot begin during a reload. Requests expire in a pause, in which weapons are not
/// updated, so the player's held intent counts as well.
/// </summary>
public sealed class WeaponAimLayer(WeaponFSM fsm)
{
    public bool IsAiming => Weapon.isAim.Get();

    private ArmyWeapon Weapon => fsm.Weapon;

    public void Update()
    {
        if (!IsAiming)
        {
            if (!Weapon.isReloading && (fsm.ConsumeTrigger(EWeaponTrigger.AimIn) || Weapon.Player.IsAimIntentHeld))
                EnterAim();
        }
        else if (fsm.ConsumeTrigger(EWeaponTrigger.AimOut) || !Weapon.Player.IsAimIntentHeld || Weapon.isReloading && !Weapon.weaponData.mainPropertyData.hasReloadAim)
        {
            ExitAim();
        }
    }

    public void EnterAim()
    {
        Weapon.Player.Aim.ForceStart();
        Weapon.isAim.Set(true);
    }

    public void ExitAim()
    {
        Weapon.Player.Aim.ForceStop();
        Weapon.isAim.Set(false);
    }
}

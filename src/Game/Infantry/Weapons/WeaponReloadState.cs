/*
 * Runs one reload from entry to exit, driven by a timer that WeaponFSM advances through OnUpdate.
 * OnEnter picks the empty or normal clip and resets the progress; OnUpdate then matches the
 * animator speed, plays camera forces, moves the magazine and finally refills the ammunition. The
 * refill sets _bulletReloaded, which CheckTransition turns into a change to Idle on the next FSM
 * update. PutAway can force an earlier exit, and then no ammunition is added.
 */
namespace Vantrel.Core.FPS;

/// <summary>State of a weapon during a reload. The clip is stretched to the weapon's reload time; the magazine is full only at its end.</summary>
public sealed class WeaponReloadState(WeaponFSM fsm) : WeaponStateBase(fsm)
{
    private static readonly Clip DefaultClip = new(ArmyAnimationController.PARAM_RELOAD, ArmyAnimationController.PARAM_RELOAD_SPEED);
    private static readonly Clip Empty = new(ArmyAnimationController.PARAM_EMPTY_RELOAD, ArmyAnimationController.PARAM_EMPTY_RELOAD_SPEED);

    private float _reloadTimer;
    private float _reloadDuration;
    private bool _isEmpty;
    private bool _bulletReloaded;
    private bool _animSpeedSet;
    private readonly Lifetime _reloadSound = new();
    private SoundInstance _reloadEventInstance;

    public override EWeaponState StateId => EWeaponState.Reload;
    public override float NormalizedTime => _reloadDuration > 0 ? Math.Clamp(_reloadTimer / _reloadDuration, 0, 1) : 0;

    private Clip Shown => _isEmpty ? Empty : DefaultClip;

    public override void OnEnter(EWeaponState prevState)
    {
        weapon.Player.Reload.ForceStart();
        // Must be set before Shown is read, and stays fixed for the whole reload so that duration,
        // trigger, speed and camera forces belong to the same clip.
        _isEmpty = weapon.IsEmpty() && weapon.HasEmptyReload();
        (_reloadTimer, _reloadDuration) = (0, weapon.GetReloadClipTime(_isEmpty));
        // The FSM reuses this object, so a flag left from the previous reload would make
        // CheckTransition end the new one at once.
        _bulletReloaded = _animSpeedSet = false;
        weapon.weaponAnimator.SetTrigger(Shown.Trigger);
        PlayOneShot(Misc.ReloadStartEvent);
        PlayReloadSound();
        InitDelayCameraForces(_isEmpty ? Misc.EmptyReloadLoopCamForces : Misc.ReloadLoopCamForces);
    }

    public override void OnUpdate(float dt)
    {
        if (!_animSpeedSet)
            TrySyncAnimSpeed();
        _reloadTimer += dt;
        UpdateDelayCameraForces(_reloadTimer);
        UpdateMagazine();
        if (_bulletReloaded || _reloadTimer < _reloadDuration)
            return;

        _bulletReloaded = true;
        weapon.ResetBulletCount(Numbers.clipMaxBulletCount);
        PlayOneShot(Misc.ReloadEndEvent);
    }

    public override void OnExit(EWeaponState nextState)
    {
        // An interrupted reload may stop between detaching and attaching, so the magazine model is
        // put back here, without a refill.
        weapon.AttachMagazine();
        weapon.Player.Reload.ForceStop();
        StopReloadSound();
    }

    public override EWeaponState CheckTransition() => _bulletReloaded ? EWeaponState.Idle : EWeaponState.Reload;

    public void StopReloadSound()
    {
        _reloadSound.End();
        if (SndxManager.IsValid)
            SndxManager.Instance.StopReleaseEvent(_reloadEventInstance, isImmediate: false);
        _reloadEventInstance = default;
    }

    private void PlayReloadSound()
    {
        if (Misc.ReloadSoundEvent.IsEmpty)
            return;

        Transform model = weapon.weaponModel.Transform;
        // The instance arrives through the callback, which stores it so that StopReloadSound can
        // stop it later.
        SndxManager.Instance.PostEvent(Misc.ReloadSoundEvent, model.Position, sound => SndxManager.Instance.AttachInstanceToSceneNode(_reloadEventInstance = sound, model), _reloadSound.Begin());
    }

    /// <summary>
    /// Fits the clip to the duration of the reload. Which clip plays, and so its length, is known only after the animator has taken
    /// the trigger.
    /// </summary>
    private void TrySyncAnimSpeed()
    {
        AnimatorStateInfo state = weapon.weaponAnimator.GetState(ArmyAnimationController.LAYER_UPPER_BODY);
        if (state.Name != Shown.State || state.Clip is not { } clip)
            return;

        // A 3 s clip for a 2 s reload plays at speed 1.5.
        float speed = clip.Length / _reloadDuration;
        GameLog.Info(LogModule.Battle, $"[Reload] clip={clip.Name} clipLength={clip.Length:F2}s reloadDuration={_reloadDuration:F2}s speed={speed:F2} isEmpty={_isEmpty}");
        weapon.weaponAnimator.SetFloat(Shown.Speed, speed);
        _animSpeedSet = true;
    }

    private void UpdateMagazine()
    {
        // The later threshold is tested first. With detach at 0.3 and attach at 0.7, a progress of
        // 0.8 passes both tests, and the reverse order would keep the magazine detached.
        if (NormalizedTime >= Numbers.magazineAttachTime)
            weapon.AttachMagazine();
        else if (NormalizedTime >= Numbers.magazineDetachTime)
            weapon.DetachMagazine();
    }

    /// <param name="State">Name of the animator's state, and of its trigger.</param>
    private sealed record Clip(string State, string SpeedName)
    {
        public AnimatorProperty Trigger { get; } = AnimatorProperty.Id(State);
        public AnimatorProperty Speed { get; } = AnimatorProperty.Id(SpeedName);
    }
}

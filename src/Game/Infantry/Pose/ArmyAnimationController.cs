/*
 * Translates the soldier's movement into animator parameters and swaps the clips when he changes
 * weapons. Movement arrives in two ways: OnMoveStateChanged handles a change of state, with its
 * triggers and blends, and SyncLocomotion supplies the velocity. The last state is remembered, so
 * that AssignWeaponAnimations can write its flags again after a swap.
 */
namespace Vantrel.Core.FPS;

public struct ArmyAnimationControllerConfig
{
    public Animator animator;
}

/// <summary>Tells a soldier's animator how he moves, and gives it the clips of the weapon that he holds.</summary>
public sealed class ArmyAnimationController : GameComponent<ArmyAnimationControllerConfig>
{
    /// <summary>
    /// These names have to match the parameters and states in the animator's controller.
    /// </summary>
    public const string PARAM_FIRE = "Fire", PARAM_RELOAD = "Reload", PARAM_EMPTY_RELOAD = "EmptyReload", PARAM_WIELD = "Wield", PARAM_GRENADE = "Grenade";
    public const string PARAM_RELOAD_SPEED = "ReloadSpeed", PARAM_FIRE_SPEED = "FireSpeed", PARAM_EMPTY_RELOAD_SPEED = "EmptyReloadSpeed";
    public const string PARAM_IDLE_INDEX = "IdleIndex", PARAM_FIRE_INDEX = "FireIndex";
    public const string PARAM_FORWARD = "Forward", PARAM_STRAFE = "Strafe", PARAM_SPEED = "Speed";
    public const string PARAM_GROUNDED = "Grounded", PARAM_CROUCH = "Crouch", PARAM_RUN = "Run", PARAM_SLIDING = "Sliding", PARAM_JUMP = "Jump", PARAM_SLIDE = "Slide";
    public const string STATE_RUN = "Run", STATE_CROUCH_IDLE = "CrouchIdle";
    public const int LAYER_BASE = 0, LAYER_UPPER_BODY = 1;

    /// <summary>Length of the blend out of a jump or a slide, as a fraction of its clip.</summary>
    private const float RecoveryShare = 0.15f;

    /// <summary>
    /// Must stay above Triggers: static fields are initialized in textual order, and Triggers
    /// copies Jump and Slide.
    /// </summary>
    private static readonly AnimatorProperty Forward = Id(PARAM_FORWARD), Strafe = Id(PARAM_STRAFE), Speed = Id(PARAM_SPEED), Jump = Id(PARAM_JUMP), Slide = Id(PARAM_SLIDE);
    private static readonly AnimatorProperty Grounded = Id(PARAM_GROUNDED), Crouch = Id(PARAM_CROUCH), Run = Id(PARAM_RUN), Sliding = Id(PARAM_SLIDING);
    private static readonly AnimatorProperty[] Triggers = [Id(PARAM_FIRE), Id(PARAM_RELOAD), Id(PARAM_EMPTY_RELOAD), Id(PARAM_WIELD), Jump, Slide];
    private static readonly AnimatorProperty[] Speeds = [Id(PARAM_RELOAD_SPEED), Id(PARAM_FIRE_SPEED), Id(PARAM_EMPTY_RELOAD_SPEED)];

    private EArmyMoveState _lastMoveState = EArmyMoveState.Idle;

    private Animator animator => Config.animator;

    public Animator GetAnimator() => animator;

    public void AssignWeaponAnimations(WeaponData weaponData)
    {
        WeaponDataUtility.AssignAnimations(weaponData, animator);
        ApplyMoveState(_lastMoveState);
    }

    /// <summary>
    /// A trigger stays set until a transition uses it, so a leftover reload could otherwise play
    /// later, with another weapon. The speeds return to normal; the movement flags are not touched.
    /// </summary>
    public void ResetAnimParams()
    {
        foreach (AnimatorProperty trigger in Triggers)
            animator.ResetTrigger(trigger);
        foreach (AnimatorProperty speed in Speeds)
            animator.SetFloat(speed, 1);
    }

    /// <summary>
    /// Writes all four flags each time, so none is left over from the previous state. A slide sets
    /// Crouch as well as Sliding, and only a jump clears Grounded.
    /// </summary>
    public void ApplyMoveState(EArmyMoveState state)
    {
        _lastMoveState = state;
        animator.SetBool(Grounded, state != EArmyMoveState.Jump);
        animator.SetBool(Crouch, state is EArmyMoveState.Crouch or EArmyMoveState.Slide);
        animator.SetBool(Run, state == EArmyMoveState.Run);
        animator.SetBool(Sliding, state == EArmyMoveState.Slide);
    }

    public void OnMoveStateChanged(EArmyMoveState from, EArmyMoveState to, EMoveTrigger trigger)
    {
        // Walking off a ledge is not a jump.
        if (to == EArmyMoveState.Jump && trigger != EMoveTrigger.FallEnter)
            animator.SetTrigger(Jump);

        // Landing or ending a slide blends explicitly, by the length of the clip still playing:
        // 0.8 seconds gives a blend of 0.12, and no clip gives 0.15. Any target but Crouch blends
        // to the run state, even Idle. The clip has to be read before CrossFade starts the change.
        if (from is EArmyMoveState.Slide or EArmyMoveState.Jump && to is not (EArmyMoveState.Jump or EArmyMoveState.Dead))
        {
            float seconds = RecoveryShare * (animator.GetState(LAYER_BASE).Clip?.Length ?? 1);
            animator.CrossFade(to == EArmyMoveState.Crouch ? STATE_CROUCH_IDLE : STATE_RUN, seconds, LAYER_BASE);
        }

        if (to == EArmyMoveState.Slide)
            animator.SetTrigger(Slide);
        ApplyMoveState(to);
    }

    /// <param name="velocity">In the world.</param>
    public void SyncLocomotion(Vector3 velocity)
    {
        // The animator needs directions relative to the body: a soldier who faces north and moves
        // east at 4 gets Strafe 4 and Forward 0. Speed is the length of the whole vector, so
        // falling counts too.
        Vector3 own = transform!.DirectionToLocal(velocity);
        animator.SetFloat(Forward, own.Z);
        animator.SetFloat(Strafe, own.X);
        animator.SetFloat(Speed, velocity.Length());
    }

    public override void OnRecycled()
    {
        // Otherwise the first weapon of the next soldier would bring back the flags of this one.
        _lastMoveState = EArmyMoveState.Idle;
        base.OnRecycled();
    }

    protected override void OnInit()
    {
        // A controller may lack the upper body layer, and then there is no weight to set.
        if (animator.LayerCount > LAYER_UPPER_BODY)
            animator.SetLayerWeight(LAYER_UPPER_BODY, 1);
    }

    private static AnimatorProperty Id(string name) => AnimatorProperty.Id(name);
}

public static class WeaponDataUtility
{
    /// <summary>Replaces the clips of the previous weapon by those of this one. A weapon without clips changes nothing.</summary>
    public static void AssignAnimations(WeaponData weaponData, Animator? animator)
    {
        // The map is built only if there is a controller to take it; a null or empty map leaves
        // the current clips in place.
        if (animator?.Controller is not null && weaponData.tpAnimOverrideClips?.BuildOverrideMap() is { Count: > 0 } clips)
            animator.Override(clips);
    }
}

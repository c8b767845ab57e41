/*
 * Listens to the animator's IK requests while enabled, and answers each by pinning the limbs that
 * have a goal.
 */
namespace Vantrel.Core.FPS;

/// <summary>Keeps the hands and feet of a passenger's model on their grips and pedals.</summary>
public sealed class VehiclePassageIKController : SceneComponent
{
    /// <summary>
    /// Set it before enabling and do not swap it until disabled, or the handler stays on the old
    /// animator.
    /// </summary>
    public Animator? animator;
    public Transform? leftHand;
    public Transform? rightHand;
    public Transform? leftFoot;
    public Transform? rightFoot;

    protected override void OnEnabled() => animator?.IKRequested += OnAnimatorIK;

    protected override void OnDisabled() => animator?.IKRequested -= OnAnimatorIK;

    private void OnAnimatorIK(int layerIndex)
    {
        Pin(Limb.LeftFoot, leftFoot);
        Pin(Limb.RightFoot, rightFoot);
        Pin(Limb.LeftHand, leftHand);
        Pin(Limb.RightHand, rightHand);
    }

    private void Pin(Limb limb, Transform? goal)
    {
        // Only the position is enforced; weight 0 gives the goal's rotation no influence.
        if (goal is not null)
            animator!.SetIKGoal(limb, goal.Position, goal.Rotation, positionWeight: 1, rotationWeight: 0);
    }
}

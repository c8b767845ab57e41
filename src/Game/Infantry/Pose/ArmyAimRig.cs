/*
 * Builds the aiming rig on a soldier's skeleton at run time and takes it down again. Build is the
 * way in: the constructor creates the helper nodes, then the constraints that refer to them, and
 * finally has the RigBuilder assemble the result. The nodes are exposed so that other code can
 * place them, above all AimTarget, which the spine and the right hand share. Destroy must be
 * called before the model is given to another soldier, since the nodes hang on its bones.
 */
namespace Vantrel.Core.FPS;

/// <summary>
/// The constraints that make a soldier aim: the spine turns most of the way to the target, the right hand points the
/// weapon at it, and the left hand stays on the weapon. Each aim constraint turns a proxy between two nodes that
/// remove and restore the bone's own axes.
/// </summary>
public sealed class ArmyAimRig
{
    private const float FirstAimDistance = 20, SpineShare = 0.7f, HintWeight = 0.5f;

    private ArmyAimRig(Animator animator, Transform characterRoot, Transform weaponPivot)
    {
        AimTarget = CreateNode("AimTarget", characterRoot);
        // Gives the constraints a direction before a real target is set. At the root's own
        // position the target would lie at the soldier's feet.
        AimTarget.Position = characterRoot.Position + characterRoot.Forward * FirstAimDistance;
        // Base, proxy and follower are nested: the base moves with the bone, the constraint turns
        // the proxy, and the follower is carried along. The right hand has the same chain, ending
        // in its IK target.
        SpineBase = CreateNode("SpineAimBase", animator.GetBone(HumanBone.Spine));
        SpineProxy = CreateNode("SpineAimProxy", SpineBase);
        SpineFollower = CreateNode("SpineAimFollower", SpineProxy);
        RightHandBase = CreateNode("RightHandAimBase", animator.GetBone(HumanBone.RightHand));
        RightHandProxy = CreateNode("RightHandAimProxy", RightHandBase);
        RightHandTarget = CreateNode("RightHandIK_target", RightHandProxy);
        RightElbowHint = CreateNode("RightArmIK_hint", animator.GetBone(HumanBone.RightUpperArm));
        WeaponAnchor = CreateNode("WeaponAnchor", weaponPivot);
        // The left hand's target and hint are children of this anchor, so they take on its
        // rotation and follow the weapon.
        WeaponAnchor.LocalAngles = ArmyWeaponSlotConfig.WeaponLocalRotation;
        LeftHandTarget = CreateNode("LeftHandIK_target", WeaponAnchor);
        LeftElbowHint = CreateNode("LeftArmIK_hint", WeaponAnchor);

        Builder = animator.Object.Add<RigBuilder>();
        BodyAimRig = CreateRig(Builder, characterRoot, "BodyAimRig");
        // Keep the order of the constraints, as each step uses the one before: the spine's proxy
        // turns, the spine follows it, the hand's proxy aims from there, and the arm reaches for
        // the result. Leaving out the Z axis keeps the spine from rolling about its own aim axis.
        ConfigureAim(CreateConstraint<MultiAimConstraint>(BodyAimRig, "SpineAim"), SpineProxy, SpineShare, Vector3.UnitZ, RigAxes.X | RigAxes.Y);
        ConfigureFollow(CreateConstraint<MultiRotationConstraint>(BodyAimRig, "SpineFollow"), animator.GetBone(HumanBone.Spine), SpineFollower);
        ConfigureAim(CreateConstraint<MultiAimConstraint>(BodyAimRig, "RightHandAim"), RightHandProxy, 1, Vector3.UnitX, RigAxes.All);
        RightHandIK = CreateConstraint<TwoBoneIKConstraint>(BodyAimRig, "RightHandIK");
        ConfigureTwoBoneIK(RightHandIK, animator, (HumanBone.RightUpperArm, HumanBone.RightLowerArm, HumanBone.RightHand), RightHandTarget, RightElbowHint);

        // A second layer, after the body's, because the left hand has to reach for a weapon that
        // the first layer has already moved.
        LeftHandRig = CreateRig(Builder, characterRoot, "LeftHandRig");
        LeftHandIK = CreateConstraint<TwoBoneIKConstraint>(LeftHandRig, "LeftHandIK");
        ConfigureTwoBoneIK(LeftHandIK, animator, (HumanBone.LeftUpperArm, HumanBone.LeftLowerArm, HumanBone.LeftHand), LeftHandTarget, LeftElbowHint);
        // Must come last: it assembles the layers and constraints that exist at this moment.
        Builder.Build();
    }

    public RigBuilder Builder { get; }
    public Rig BodyAimRig { get; }
    public Rig LeftHandRig { get; }
    public TwoBoneIKConstraint RightHandIK { get; }
    public TwoBoneIKConstraint LeftHandIK { get; }
    public Transform AimTarget { get; }
    public Transform SpineBase { get; }
    public Transform SpineProxy { get; }
    public Transform SpineFollower { get; }
    public Transform RightHandBase { get; }
    public Transform RightHandProxy { get; }
    public Transform RightHandTarget { get; }
    public Transform RightElbowHint { get; }
    public Transform WeaponAnchor { get; }
    public Transform LeftHandTarget { get; }
    public Transform LeftElbowHint { get; }

    public static ArmyAimRig Build(Animator animator, Transform characterRoot, Transform weaponPivot) => new(animator, characterRoot, weaponPivot);

    /// <summary>Destroys the rig's nodes at once: the model may belong to another soldier before the frame ends.</summary>
    public void Destroy()
    {
        // Only the topmost nodes are listed, since their children go with them: SpineBase takes
        // the proxy and follower, WeaponAnchor the left hand's nodes, and each rig its
        // constraints. A new node under a bone or the root has to be added here.
        foreach (Transform node in (ReadOnlySpan<Transform>)[AimTarget, SpineBase, RightHandBase, RightElbowHint, WeaponAnchor, BodyAimRig.Transform, LeftHandRig.Transform])
            DestroyNode(node);
        // The builder sits on the animator's object and may have gone with it.
        if (Builder.IsGone)
            return;

        Builder.Enabled = false;
        Builder.Remove();
    }

    /// <summary>
    /// Accepts null and nodes that have already gone, for example together with the model.
    /// </summary>
    internal static void DestroyNode(Transform? node)
    {
        if (node is { Object.IsGone: false })
            node.Object.DestroyNow();
    }

    private static Transform CreateNode(string name, Transform? parent) => Scene.Create(name, parent).Transform;

    private static Rig CreateRig(RigBuilder builder, Transform parent, string name)
    {
        Rig rig = Scene.Create(name, parent).Add<Rig>();
        // The order of the calls is the order of the layers.
        builder.Layers.Add(rig);
        return rig;
    }

    private static T CreateConstraint<T>(Rig parent, string name) where T : RigConstraint, new() => Scene.Create(name, parent.Transform).Add<T>();

    private static void ConfigureFollow(MultiRotationConstraint follow, Transform? bone, Transform leader)
    {
        follow.Constrained = bone;
        // Full weight: the bone takes over the leader's whole rotation.
        follow.Sources.Add(new RigSource(leader, 1));
    }

    /// <summary>
    /// The target sets where the hand goes; the hint only influences which way the elbow bends.
    /// </summary>
    private static void ConfigureTwoBoneIK(TwoBoneIKConstraint armIk, Animator animator, (HumanBone Root, HumanBone Mid, HumanBone Tip) arm, Transform target, Transform hint)
    {
        (armIk.Root, armIk.Mid, armIk.Tip) = (animator.GetBone(arm.Root), animator.GetBone(arm.Mid), animator.GetBone(arm.Tip));
        (armIk.Target, armIk.Hint, armIk.HintWeight) = (target, hint, HintWeight);
    }

    /// <summary>
    /// Reads AimTarget, so that node has to exist before the first call.
    /// </summary>
    private void ConfigureAim(MultiAimConstraint aim, Transform proxy, float weight, Vector3 axis, RigAxes free)
    {
        (aim.Constrained, aim.AimAxis, aim.Axes) = (proxy, axis, free);
        aim.Sources.Add(new RigSource(AimTarget, weight));
    }
}

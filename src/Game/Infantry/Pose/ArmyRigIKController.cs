/*
 * Steers a soldier's arms and upper body through the rig that OnInit builds. ApplySlotConfig turns
 * a grip's values into poses for the hand targets and elbow hints, using bone frames at rest so
 * that one grip fits models with different bone axes. SetHandIKWeights and SetAimWeight only note
 * a goal, towards which LateUpdate then moves the weights. Before OnInit has built the rig, and
 * after OnDeactivate or OnRecycled has destroyed it, calls that need it do nothing.
 */
namespace Vantrel.Core.FPS;

public struct ArmyRigIKControllerConfig
{
    public Animator animator;
    public Transform characterRoot, weaponPivot;
}

/// <summary>Owns a soldier's <see cref="ArmyAimRig"/>: tells it where to aim and where the hands hold the weapon, and fades it in and out.</summary>
public sealed class ArmyRigIKController : GameComponent<ArmyRigIKControllerConfig>, ILateUpdatable
{
    private const float WeightEpsilon = 0.001f, DefaultTransitionTime = 0.15f, MinTransitionTime = 0.01f;

    private ArmyAimRig? _rig;
    private HumanoidBoneFrame _rightUpperArm, _rightHand, _leftHand;
    private float _leftHandWeightTarget = 1, _leftHandWeightVel;
    private float _aimWeightTarget = 1, _aimWeightVel;
    /// <summary>
    /// Shared by the left hand and the aim: the latest call of SetHandIKWeights or SetAimWeight
    /// sets the pace of both fades.
    /// </summary>
    private float _weightTransitionTime = DefaultTransitionTime;

    public HumanoidBoneFrame RightHandFrame => _rightHand;
    public HumanoidBoneFrame RightUpperArmFrame => _rightUpperArm;

    public void SetAimTarget(Vector3 worldPos) => _rig?.AimTarget.Position = worldPos;

    /// <summary>Called when a weapon is drawn: both hands take it at once.</summary>
    public void SetWeaponSlot(ArmyWeaponSlotConfig? config)
    {
        if (_rig is null)
            return;

        // The goal is set along with the weights; otherwise LateUpdate would fade the left hand
        // out again if an earlier call had asked for 0.
        _rig.RightHandIK.Weight = _rig.LeftHandIK.Weight = _leftHandWeightTarget = 1;
        ApplySlotConfig(config);
    }

    public void ApplySlotConfig(ArmyWeaponSlotConfig? config)
    {
        if (_rig is null)
            return;

        config ??= ArmyWeaponSlotConfig.BaseConfig;
        // The offset is divided by the proxy's scale so that this scale cancels out: 0.1 under a
        // scale of 2 is stored as 0.05.
        _rig.RightHandTarget.SetLocalPose(
            HumanoidBoneFrame.ScaleCompensated(config.rightHandTargetOffset, _rig.RightHandProxy.Scale), _rightHand.BoneRotationFor(Turn.Euler(config.rightHandTargetEuler)));
        // Without an upper arm there is no bone to measure from, and the hint stays where it is.
        if (_rightUpperArm.IsValid)
            _rig.RightElbowHint.LocalPosition = _rightUpperArm.LocalPosition(config.rightElbowHintOffset);

        // The left arm's values are in the weapon's axes, so the anchor's scale counts here, and
        // the offsets are not turned by a rest rotation.
        Vector3 scale = _rig.WeaponAnchor.Scale;
        _rig.LeftHandTarget.SetLocalPose(HumanoidBoneFrame.ScaleCompensated(config.leftHandTargetOffset, scale), _leftHand.BoneRotationFor(Turn.Euler(config.leftHandTargetEuler)));
        _rig.LeftElbowHint.LocalPosition = HumanoidBoneFrame.ScaleCompensated(config.leftElbowHintOffset, scale);
    }

    public void SetHandIKWeights(float leftWeight, float transitionTime) => (_leftHandWeightTarget, _weightTransitionTime) = (leftWeight, transitionTime);

    public void SetAimWeight(float weight, float transitionTime) => (_aimWeightTarget, _weightTransitionTime) = (weight, transitionTime);

    public void SetIKActive(bool on)
    {
        SetEnabled(on);
        _rig?.Builder.Enabled = on;
    }

    /// <summary>
    /// Runs for invisible soldiers too: a bot that has left the picture must bring his muzzle back onto
    /// the target, or he never fires.
    /// </summary>
    public void LateUpdate(float dt)
    {
        if (_rig is null)
            return;

        Blend(ref _rig.LeftHandIK.Weight, _leftHandWeightTarget, ref _leftHandWeightVel, dt);
        Blend(ref _rig.BodyAimRig.Weight, _aimWeightTarget, ref _aimWeightVel, dt);
    }

    public override void OnDeactivate()
    {
        DestroyRig();
        base.OnDeactivate();
    }

    /// <summary>
    /// Restores the starting state for the next use, and enables the component again in case
    /// SetIKActive had turned it off.
    /// </summary>
    public override void OnRecycled()
    {
        DestroyRig();
        base.OnRecycled();
        SetEnabled(true);
        _rightUpperArm = _rightHand = _leftHand = default;
        (_leftHandWeightTarget, _aimWeightTarget, _leftHandWeightVel, _aimWeightVel, _weightTransitionTime) = (1, 1, 0, 0, DefaultTransitionTime);
    }

    protected override void OnInit()
    {
        var rest = new HumanoidRestPose(Config.animator);
        HumanoidBoneFrame spine = rest.Frame(HumanBone.Spine);
        (_rightUpperArm, _rightHand, _leftHand) = (rest.Frame(HumanBone.RightUpperArm), rest.Frame(HumanBone.RightHand), rest.Frame(HumanBone.LeftHand));

        _rig = ArmyAimRig.Build(Config.animator, Config.characterRoot, Config.weaponPivot);
        _rig.SpineBase.LocalRotation = spine.RestInv;
        _rig.SpineFollower.LocalRotation = spine.Rest;
        _rig.RightHandBase.LocalRotation = _rightHand.RestInv;
        // Null selects the base grip. This comes last because it needs both the rig and the bone
        // frames read above.
        ApplySlotConfig(null);
    }

    private void Blend(ref float weight, float target, ref float velocity, float dt)
    {
        // A weight within 0.001 of its goal is left alone. The lower limit of 0.01 keeps a
        // transition time of 0 from reaching SmoothDamp.
        if (MathF.Abs(weight - target) > WeightEpsilon)
            weight = Smoothing.SmoothDamp(weight, target, ref velocity, MathF.Max(_weightTransitionTime, MinTransitionTime), dt);
    }

    /// <summary>
    /// Clearing the reference lets this run twice, as when a soldier is deactivated and then
    /// recycled.
    /// </summary>
    private void DestroyRig()
    {
        _rig?.Destroy();
        _rig = null;
    }
}

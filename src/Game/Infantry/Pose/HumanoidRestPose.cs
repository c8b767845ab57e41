namespace Vantrel.Core.FPS;

/// <summary>
/// A bone with its rotation in the rest pose, for retargeting. The axes of bones differ between models; canonical values are
/// relative to the model's axes at rest instead, and so fit all models.
/// </summary>
public readonly struct HumanoidBoneFrame(Transform? bone, Quaternion rest)
{
    /// <summary>The bone; null if the model has none of this kind.</summary>
    public readonly Transform? Bone = bone;

    public readonly Quaternion Rest = rest, RestInv = Quaternion.Conjugate(rest);

    public bool IsValid => Bone is not null;

    /// <summary>World rotation of the bone relative to its rest pose. Only for a valid frame.</summary>
    public Quaternion CanonicalRotation => Bone!.Rotation * RestInv;

    /// <summary>Divides an offset by the scale. Along an axis with a scale of 0, the result is 0.</summary>
    public static Vector3 ScaleCompensated(Vector3 offset, Vector3 lossyScale) =>
        Vector3.ConditionalSelect(Vector3.Equals(lossyScale, Vector3.Zero), Vector3.Zero, offset / lossyScale);

    public Quaternion BoneRotationFor(Quaternion canonical) => canonical * Rest;

    /// <summary>Position below the bone for an offset in canonical axes. Only for a valid frame.</summary>
    public Vector3 LocalPosition(Vector3 canonicalOffset) => ScaleCompensated(Vector3.Transform(canonicalOffset, RestInv), Bone!.Scale);
}

/// <summary>Provides the rest pose of a model's bones, whatever its present pose.</summary>
public sealed class HumanoidRestPose
{
    private readonly Humanoid? _humanoid;

    public HumanoidRestPose(Animator animator)
    {
        _humanoid = animator.Object.Get<Humanoid>();
        if (_humanoid is null)
            GameLog.Error(LogModule.Battle, $"HumanoidRestPose: '{animator.Name}' has no valid avatar, assuming current pose is rest pose");
        else if (_humanoid.Bones.Length == 0)
            GameLog.Error(LogModule.Battle, $"HumanoidRestPose: avatar '{_humanoid.Name}' has no skeleton description, assuming current pose is rest pose");
    }

    public HumanoidBoneFrame Frame(HumanBone bone) => new(_humanoid?[bone], _humanoid?.RestRotationOf(bone) ?? Quaternion.Identity);
}

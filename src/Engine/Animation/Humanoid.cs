namespace Vantrel.Engine;

/// <summary>The bones of a person, each after its parent.</summary>
public enum HumanBone
{
    Hips, Spine, Chest, UpperChest, Neck, Head, LeftEye, RightEye, Jaw,
    LeftShoulder, LeftUpperArm, LeftLowerArm, LeftHand,
    RightShoulder, RightUpperArm, RightLowerArm, RightHand,
    LeftUpperLeg, LeftLowerLeg, LeftFoot, LeftToes,
    RightUpperLeg, RightLowerLeg, RightFoot, RightToes
}

/// <summary>Retargets the tracks of one bone to one model.</summary>
/// <param name="Before">Rotation from the figure's axes to those of the bone's parent at rest.</param>
/// <param name="After">Rotation of the bone in the figure at rest.</param>
/// <param name="Place">Matrix from a position in the clip to one below the bone's parent.</param>
internal sealed record BoneRetarget(Quaternion Before, Quaternion After, Matrix4x4 Place);

/// <summary>
/// Maps nodes of a model to the bones of a person, for animation retargeting. The model is made at rest: on the origin of this object,
/// facing Z, the arms along X with the palms down. Clips name bones as <see cref="HumanBone"/> does, turn them from that pose about the
/// figure's axes, and place the hips as if they were 1 high. So one clip fits everybody, whatever their size and bone axes.
/// </summary>
public sealed class Humanoid : SceneComponent
{
    public static readonly int BoneCount = Enum.GetValues<HumanBone>().Length;

    private static readonly Dictionary<string, HumanBone> Names =
        Enum.GetValues<HumanBone>().ToDictionary(static bone => bone.ToString(), StringComparer.OrdinalIgnoreCase);

    /// <summary>Nodes of the bones, in the order of <see cref="HumanBone"/>; null for those that the model lacks.</summary>
    public Transform?[] Bones = [];

    private RestingBone[]? _rest;

    public Transform? this[HumanBone bone] => (uint)bone < Bones.Length ? Bones[(int)bone] : null;

    /// <summary>Height of the hips above the soles, at rest; 1 if unknown.</summary>
    public float HipHeight => this[HumanBone.Hips] is not null && RestPositionOf(HumanBone.Hips).Y is > 0 and var height ? height : 1;

    private RestingBone[] Resting => _rest ??= [.. Bones.Select(Measure)];

    public static bool TryParse(ReadOnlySpan<char> name, out HumanBone bone) => Names.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(name, out bone);

    /// <summary>Rotation of a bone in the figure at rest; none if the model lacks it.</summary>
    public Quaternion RestRotationOf(HumanBone bone) => this[bone] is null ? Quaternion.Identity : RetargetOf(bone).After;

    /// <summary>Resets all bones to the rest pose.</summary>
    public void Rest()
    {
        for (int bone = 0; bone < Bones.Length; bone++)
            Rest((HumanBone)bone);
    }

    internal void Rest(HumanBone bone) => this[bone]?.SetLocalPose(Resting[(int)bone].Position, Resting[(int)bone].Rotation);

    internal Vector3 RestPositionOf(HumanBone bone) => Resting[(int)bone].InFigure;

    internal BoneRetarget RetargetOf(HumanBone bone) => Resting[(int)bone].Fit;

    private RestingBone Measure(Transform? bone)
    {
        if (bone?.Parent is not { } parent)
            return default;

        // Use local values only: far from the world's origin, world positions are too coarse for this.
        Matrix4x4 toFigure = Matrix4x4.Identity;
        Quaternion turn = Quaternion.Identity;
        for (Transform? above = parent; above is not null && above != Transform; above = above.Parent)
        {
            toFigure *= Matrix4x4.CreateScale(above.LocalScale) * Matrix4x4.CreateFromQuaternion(above.LocalRotation) * Matrix4x4.CreateTranslation(above.LocalPosition);
            turn = above.LocalRotation * turn;
        }

        Vector3 inFigure = Vector3.Transform(bone.LocalPosition, toFigure);
        Matrix4x4 back = Matrix4x4.Invert(toFigure, out Matrix4x4 inverse) ? inverse : Matrix4x4.Identity;
        return new RestingBone(bone.LocalPosition, bone.LocalRotation, inFigure,
            new BoneRetarget(Quaternion.Conjugate(turn), turn * bone.LocalRotation, Matrix4x4.CreateScale(inFigure.Y) * back));
    }

    private readonly record struct RestingBone(Vector3 Position, Quaternion Rotation, Vector3 InFigure, BoneRetarget Fit);
}

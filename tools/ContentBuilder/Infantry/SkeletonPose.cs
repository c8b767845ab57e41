namespace Vantrel.ContentBuilder;

/// <summary>Position and rotation.</summary>
public readonly record struct RigidTransform(Vector3 Position, Quaternion Rotation)
{
    public RigidTransform(Vector3 position, float pitch = 0, float yaw = 0, float roll = 0) : this(position, Turn.Euler(pitch, yaw, roll)) { }

    public Vector3 this[Vector3 local] => Position + Vector3.Transform(local, Rotation);

    public static RigidTransform operator *(RigidTransform outer, RigidTransform inner) => new(outer[inner.Position], outer.Rotation * inner.Rotation);

    public static RigidTransform Between(RigidTransform a, RigidTransform b, float share) =>
        new(Vector3.Lerp(a.Position, b.Position, share), Quaternion.Slerp(a.Rotation, b.Rotation, share));

    /// <summary>Eases from each pose to the next. Their times must ascend.</summary>
    public static RigidTransform Along(float time, params (float Time, RigidTransform At)[] stops)
    {
        int next = Math.Max(1, Array.FindLastIndex(stops[..^1], stop => stop.Time <= time) + 1);
        return Between(stops[next - 1].At, stops[next].At, Noise.SmoothStep(stops[next - 1].Time, stops[next].Time, time));
    }

    public RigidTransform Moved(float x, float y, float z) => this with { Position = Position + new Vector3(x, y, z) };
}

/// <summary>
/// One pose of the <see cref="Skeleton"/>, put together from the hips outwards. Positions and rotations are relative to the figure, not to the
/// parent bone.
/// </summary>
public sealed class SkeletonPose
{
    private const float KeysASecond = 30;

    /// <summary>Fraction of the hand's twist that the forearm takes, so that the wrist is not wrung.</summary>
    private const float ForearmShare = 0.55f;

    private readonly Dictionary<int, Quaternion> _turns = [];
    private Vector3? _hips;

    /// <summary>Samples a clip from the poses at fractions of its length. It moves only the bones that the poses set.</summary>
    public static AnimationClip BakeClip(string name, float seconds, bool loops, Func<float, SkeletonPose> poseAt)
    {
        int steps = Math.Clamp((int)Round(seconds * KeysASecond), 8, 90);
        float[] times = [.. Enumerable.Range(0, steps + 1).Select(key => key * seconds / steps)];
        SkeletonPose[] poses = [.. Enumerable.Range(0, steps + 1).Select(key => poseAt(key / (float)steps))];
        return new AnimationClip(name, seconds)
        {
            Loops = loops,
            Nodes = [.. poses[0]._turns.Keys.Order().Select(bone => new NodeTrack(Skeleton.PathOf(bone))
            {
                Position = Skeleton.Bones[bone].Parent < 0 ? KeysOf(pose => pose._hips!.Value / Skeleton.HipHeight) : null,
                Rotation = KeysOf(pose => Quaternion.Normalize(Quaternion.Conjugate(pose.TurnOf(Skeleton.Bones[bone].Parent)) * pose._turns[bone]))
            })]
        };

        Keyframes<T> KeysOf<T>(Func<SkeletonPose, T> read) where T : struct
        {
            T[] values = [.. poses.Select(read)];
            return values.Distinct().Count() == 1 ? new Keyframes<T>([0], [values[0]]) : new Keyframes<T>(times, values);
        }
    }

    public SkeletonPose Hips(RigidTransform hips)
    {
        _hips = hips.Position;
        return Set(HumanBone.Hips, hips.Rotation);
    }

    public SkeletonPose Set(HumanBone bone, Quaternion turn)
    {
        _turns[Skeleton.NumberOf(bone)] = turn;
        return this;
    }

    /// <summary>Adds the bones of a pose that was made for an upright spine, and turns them with the spine of this pose.</summary>
    public SkeletonPose Under(SkeletonPose upper)
    {
        Quaternion spine = TurnOf(Skeleton.NumberOf(HumanBone.Spine));
        foreach ((int bone, Quaternion turn) in upper._turns)
            _turns[bone] = spine * turn;
        return this;
    }

    /// <param name="side">-1 for the left one, 1 for the right.</param>
    /// <param name="knee">Direction in which the knee points.</param>
    public SkeletonPose Leg(int side, RigidTransform ankle, Vector3 knee)
    {
        HumanBone thigh = side < 0 ? HumanBone.LeftUpperLeg : HumanBone.RightUpperLeg;
        SolveTwoBoneIK(thigh, ankle.Position, knee, Vector3.UnitZ);
        return Set(thigh + 2, ankle.Rotation);
    }

    /// <param name="side">-1 for the left one, 1 for the right.</param>
    /// <param name="elbow">Direction in which the elbow points.</param>
    public SkeletonPose Arm(int side, RigidTransform wrist, Vector3 elbow)
    {
        HumanBone arm = side < 0 ? HumanBone.LeftUpperArm : HumanBone.RightUpperArm;
        SolveTwoBoneIK(arm, wrist.Position, elbow, -Vector3.UnitZ);

        Quaternion forearm = TurnOf(Skeleton.NumberOf(arm + 1)), bent = Quaternion.Conjugate(forearm) * wrist.Rotation;
        float twist = Turn.Delta(0, 2 * Atan2(bent.X, bent.W) * Turn.ToDegrees);
        return Set(arm + 1, forearm * Turn.Euler(twist * ForearmShare, 0, 0)).Set(arm + 2, wrist.Rotation);
    }

    /// <summary>Two-bone IK. The joint between the bones stays a hinge.</summary>
    private void SolveTwoBoneIK(HumanBone first, Vector3 goal, Vector3 bend, Vector3 bendAtRest)
    {
        Vector3 upper = RestOf(first + 1) - RestOf(first), lower = RestOf(first + 2) - RestOf(first + 1), start = PlaceOf(Skeleton.NumberOf(first));
        Vector3 joint = TwoBoneIK.FindJoint(start, goal, upper.Length(), lower.Length(), bend);
        Vector3 hinge = Vector3.Cross(goal - start, bend), hingeAtRest = Vector3.Cross(upper + lower, bendAtRest);
        Set(first, Turn.Look(joint - start, hinge) * Quaternion.Conjugate(Turn.Look(upper, hingeAtRest)));
        Set(first + 1, Turn.Look(goal - joint, hinge) * Quaternion.Conjugate(Turn.Look(lower, hingeAtRest)));

        static Vector3 RestOf(HumanBone bone) => Skeleton.Bones[Skeleton.NumberOf(bone)].Rest;
    }

    /// <summary>Skinning matrix of each bone, for a person of the usual height.</summary>
    public Matrix4x4[] GetSkinningMatrices() => [.. Skeleton.Bones.Select((bone, number) =>
    {
        Matrix4x4.Invert(bone.Made, out Matrix4x4 home);
        return home * Matrix4x4.CreateFromQuaternion(TurnOf(number)) * Matrix4x4.CreateTranslation(PlaceOf(number));
    })];

    private Quaternion TurnOf(int bone) => bone < 0 ? Quaternion.Identity : _turns.TryGetValue(bone, out Quaternion turn) ? turn : TurnOf(Skeleton.Bones[bone].Parent);

    private Vector3 PlaceOf(int number) => Skeleton.Bones[number] is { Parent: >= 0 } bone
        ? PlaceOf(bone.Parent) + Vector3.Transform(bone.Rest - Skeleton.Bones[bone.Parent].Rest, TurnOf(bone.Parent))
        : _hips ?? Skeleton.Bones[number].Rest;
}

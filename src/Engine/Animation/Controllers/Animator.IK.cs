namespace Vantrel.Engine;

public enum Limb { LeftHand, RightHand, LeftFoot, RightFoot }

// Inverse kinematics for a person's hands, feet and head, applied after the clips.
public sealed partial class Animator
{
    /// <summary>Largest rotation of the head, in degrees from its direction in the clip.</summary>
    private const float MaxHeadTurn = 80;

    private const float NeckShare = 0.35f;

    private static readonly (HumanBone Upper, HumanBone Lower, HumanBone End)[] Limbs =
    [
        (HumanBone.LeftUpperArm, HumanBone.LeftLowerArm, HumanBone.LeftHand), (HumanBone.RightUpperArm, HumanBone.RightLowerArm, HumanBone.RightHand),
        (HumanBone.LeftUpperLeg, HumanBone.LeftLowerLeg, HumanBone.LeftFoot), (HumanBone.RightUpperLeg, HumanBone.RightLowerLeg, HumanBone.RightFoot)
    ];

    private readonly Goal[] _goals = new Goal[Limbs.Length];
    private Humanoid? _humanoid;
    private Vector3 _lookAt;
    private float _lookWeight;

    /// <summary>
    /// Raised after the clips have posed a person, with the index of the first layer, 0. Handlers set the goals, which hold for this pose only.
    /// </summary>
    public event Action<int>? IKRequested;

    /// <summary>Node of a person's bone. Null if the model is no person or lacks the bone.</summary>
    public Transform? GetBone(HumanBone bone) => (_humanoid ??= Object.Get<Humanoid>())?[bone];

    /// <summary>Moves a wrist or an ankle to a position in the world, as far as the limb reaches.</summary>
    /// <param name="limb">The hand or foot.</param>
    /// <param name="position">World position of the wrist or ankle.</param>
    /// <param name="rotation">Z is where fingers or toes point, Y the back of the hand or foot.</param>
    /// <param name="positionWeight">0 leaves the position to the clips.</param>
    /// <param name="rotationWeight">0 leaves the rotation to the clips.</param>
    public void SetIKGoal(Limb limb, Vector3 position, Quaternion rotation, float positionWeight, float rotationWeight) =>
        _goals[(int)limb] = new Goal(position, rotation, positionWeight, rotationWeight);

    /// <summary>Turns neck and head towards a position in the world.</summary>
    public void SetLookAt(Vector3 position, float weight) => (_lookAt, _lookWeight) = (position, weight);

    /// <summary>Resets the bones that goals turn: clips may not move them back.</summary>
    private void ResetIKBones()
    {
        if (_humanoid is not { } person)
            return;

        person.Rest(HumanBone.Neck);
        person.Rest(HumanBone.Head);
        foreach ((HumanBone upper, HumanBone lower, HumanBone end) in Limbs)
        {
            person.Rest(upper);
            person.Rest(lower);
            person.Rest(end);
        }
    }

    private void SolveIKGoals()
    {
        if (_humanoid is not { } person)
            return;

        IKRequested?.Invoke(0);
        for (int limb = 0; limb < _goals.Length; limb++)
            Reach(person, (Limb)limb, _goals[limb]);
        if (_lookWeight > 0 && person[HumanBone.Head] is { } head)
            Look(person, head);

        Array.Clear(_goals);
        _lookWeight = 0;
    }

    private void Reach(Humanoid person, Limb limb, in Goal goal)
    {
        (HumanBone Upper, HumanBone Lower, HumanBone End) bones = Limbs[(int)limb];
        if (person[bones.Upper] is not { } upper || person[bones.Lower] is not { } lower || person[bones.End] is not { } end)
            return;

        bool isHand = limb is Limb.LeftHand or Limb.RightHand;
        if (goal.PositionWeight > 0)
        {
            Vector3 bend = Transform.DirectionToWorld(isHand ? -Vector3.UnitZ : Vector3.UnitZ);
            TwoBoneIK.Solve(upper, lower, end, Vector3.Lerp(end.Position, goal.Position, goal.PositionWeight), bend);
        }

        if (goal.RotationWeight > 0)
        {
            // A goal's Z is where fingers or toes point. At rest, the fingers point sideways.
            Quaternion forward = isHand ? Turn.Euler(0, limb == Limb.LeftHand ? 90 : -90, 0) : Quaternion.Identity;
            end.Rotation = Quaternion.Slerp(end.Rotation, goal.Rotation * forward * person.RetargetOf(bones.End).After, goal.RotationWeight);
        }
    }

    private void Look(Humanoid person, Transform head)
    {
        Quaternion facing = head.Rotation * Quaternion.Conjugate(person.RetargetOf(HumanBone.Head).After);
        Quaternion wanted = Turn.Look(_lookAt - head.Position, Transform.Up);
        float angle = 2 * MathF.Acos(MathF.Min(1, MathF.Abs(Quaternion.Dot(facing, wanted)))) * Turn.ToDegrees;
        Quaternion turn = Quaternion.Slerp(facing, wanted, _lookWeight * MathF.Min(1, MaxHeadTurn / MathF.Max(angle, 1))) * Quaternion.Conjugate(facing);

        Quaternion final = turn * head.Rotation;
        if (person[HumanBone.Neck] is { } neck)
            neck.Rotation = Quaternion.Slerp(Quaternion.Identity, turn, NeckShare) * neck.Rotation;
        head.Rotation = final;
    }

    private readonly record struct Goal(Vector3 Position, Quaternion Rotation, float PositionWeight, float RotationWeight);
}

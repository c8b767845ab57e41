namespace Vantrel.Engine;

/// <summary>
/// Two-bone inverse kinematics: moves the tip of an arm or a leg to a target, and turns the joint between its two bones towards a hint.
/// </summary>
public sealed class TwoBoneIKConstraint : RigConstraint
{
    /// <summary>Distance in metres. The joint is not turned towards a hint nearer than this to the line between root and tip.</summary>
    private const float MinHintDistance = 0.02f;

    public Transform? Root, Mid, Tip;

    /// <summary>Both may be children of the limb: their poses are read before the limb moves.</summary>
    public Transform? Target, Hint;

    public float TargetPositionWeight = 1, TargetRotationWeight = 1, HintWeight = 1;

    internal override IEnumerable<Transform?> Turned => [Root, Mid, Tip];

    internal override void Apply(float weight)
    {
        if (Root is null || Mid is null || Tip is null || Target is null)
            return;

        Vector3 start = Root.Position, goal = Vector3.Lerp(Tip.Position, Target.Position, weight * TargetPositionWeight), toHint = (Hint?.Position ?? start) - start;
        Quaternion turn = Quaternion.Slerp(Tip.Rotation, Target.Rotation, weight * TargetRotationWeight);
        TwoBoneIK.Solve(Root, Mid, Tip, goal, toHint == Vector3.Zero ? Root.Forward : Vector3.Normalize(toHint) / 10);

        if (goal != start)
        {
            Vector3 axis = Vector3.Normalize(goal - start), joint = Aside(Mid.Position - start, axis), hint = Aside(toHint, axis);
            if (hint.Length() > MinHintDistance)
                Root.Rotation = Turn.About(axis, Turn.Signed(joint, hint, axis) * weight * HintWeight) * Root.Rotation;
        }

        Tip.Rotation = turn;
    }

    private static Vector3 Aside(Vector3 vector, Vector3 axis) => vector - axis * Vector3.Dot(vector, axis);
}

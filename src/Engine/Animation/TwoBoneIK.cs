namespace Vantrel.Engine;

/// <summary>Analytic two-bone inverse kinematics, by the law of cosines: bends an arm or a leg so that its end reaches a position.</summary>
public static class TwoBoneIK
{
    /// <summary>Position of the joint between two bones of these lengths that lead from a start towards a goal.</summary>
    /// <param name="start">Shoulder or hip.</param>
    /// <param name="goal">Where the limb should end. If that is out of reach, the limb only points there.</param>
    /// <param name="upper">Length of the first bone.</param>
    /// <param name="lower">Length of the second.</param>
    /// <param name="bend">Direction in which the joint bends.</param>
    public static Vector3 FindJoint(Vector3 start, Vector3 goal, float upper, float lower, Vector3 bend)
    {
        float distance = Vector3.Distance(start, goal);
        if (distance < 1e-5f)
            return start + Vector3.Normalize(bend) * upper;

        Vector3 along = (goal - start) / distance, aside = bend - along * Vector3.Dot(bend, along);
        aside = aside.LengthSquared() > 1e-10f ? Vector3.Normalize(aside) : Vector3.Transform(Vector3.UnitX, Turn.Look(along));
        float projection = Math.Clamp((upper * upper - lower * lower + distance * distance) / (2 * distance), -upper, upper);
        return start + along * projection + aside * MathF.Sqrt(upper * upper - projection * projection);
    }

    /// <summary>
    /// Bends a limb towards a goal. The joint stays on the side where it is; <paramref name="bend"/> decides for a limb that is straight.
    /// </summary>
    public static void Solve(Transform upper, Transform lower, Transform end, Vector3 goal, Vector3 bend)
    {
        Vector3 start = upper.Position, joint = lower.Position, tip = end.Position;
        Vector3 side = joint - (start + tip) / 2 + bend * 0.02f;
        Vector3 wanted = FindJoint(start, goal, Vector3.Distance(start, joint), Vector3.Distance(joint, tip), side);
        upper.Rotation = Turn.FromTo(joint - start, wanted - start) * upper.Rotation;
        lower.Rotation = Turn.FromTo(end.Position - wanted, goal - wanted) * lower.Rotation;
    }
}

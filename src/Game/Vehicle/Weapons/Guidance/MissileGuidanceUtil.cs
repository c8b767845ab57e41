namespace Vantrel.Core;

/// <summary>How missiles turn.</summary>
public static class MissileGuidanceUtil
{
    /// <summary>A line of sight that has swung by more than 45° belongs to another target.</summary>
    private const float ReacquireCosThreshold = 0.707f;
    private const float MinTurn = 0.001f * Turn.ToRadians;

    /// <summary>
    /// Proportional navigation: the missile turns some times as fast as its line of sight does. When that line stands still,
    /// the two will meet.
    /// </summary>
    /// <param name="prevLOS">The line of sight of the last move, or zero; becomes that of this one.</param>
    /// <param name="position">Of the missile.</param>
    /// <param name="rotation">Of the missile.</param>
    /// <param name="destination">Where the target is now.</param>
    /// <param name="maxRotateDegree">In degrees per second.</param>
    /// <param name="dt">Seconds of a move.</param>
    /// <param name="navigationConstant">How many times as fast.</param>
    public static Quaternion ComputeProNav(
        ref Vector3 prevLOS, Vector3 position, Quaternion rotation, Vector3 destination, float maxRotateDegree, float dt, float navigationConstant)
    {
        Vector3 before = prevLOS;
        prevLOS = VectorMath.NormalizeOrZero(destination - position);
        if (Vector3.Dot(before, prevLOS) < ReacquireCosThreshold)
            return rotation;

        Vector3 turn = navigationConstant * Vector3.Cross(before, prevLOS);
        float angle = turn.Length();
        if (angle <= MinTurn)
            return rotation;

        Vector3 heading = Vector3.Transform(Vector3.UnitZ, Quaternion.CreateFromAxisAngle(turn / angle, angle) * rotation);
        return TurnTowards(rotation, heading, maxRotateDegree * dt);
    }

    /// <summary>Turns to look along a way, without rolling, by so many degrees at most.</summary>
    public static Quaternion TurnTowards(Quaternion rotation, Vector3 direction, float maxDegrees)
    {
        Quaternion goal = Turn.Look(direction, Vector3.Transform(Vector3.UnitY, rotation));
        float degrees = Turn.Between(Vector3.Transform(Vector3.UnitZ, rotation), direction);
        return degrees <= maxDegrees ? goal : Quaternion.Slerp(rotation, goal, maxDegrees / degrees);
    }
}

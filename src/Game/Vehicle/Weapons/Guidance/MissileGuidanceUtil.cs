namespace Vantrel.Core;

/// <summary>Steering of missiles.</summary>
public static class MissileGuidanceUtil
{
    /// <summary>Cosine of 45°: a line of sight that has turned farther since the last move belongs to another target.</summary>
    private const float ReacquireCosThreshold = 0.707f;
    private const float MinTurn = 0.001f * Turn.ToRadians;

    /// <summary>
    /// Proportional navigation: the missile turns at a multiple of the rate at which its line of
    /// sight rotates. If that line does not rotate, missile and target are on a collision course.
    /// </summary>
    /// <param name="prevLOS">The line of sight of the last move, or zero. Set to the current one.</param>
    /// <param name="position">Position of the missile.</param>
    /// <param name="rotation">Rotation of the missile.</param>
    /// <param name="destination">Current position of the target.</param>
    /// <param name="maxRotateDegree">In degrees per second.</param>
    /// <param name="dt">Duration of a move.</param>
    /// <param name="navigationConstant">Turn rate of the missile, as a multiple of that of the line of sight.</param>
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

    /// <summary>Turns towards a direction without rolling, by this angle at most.</summary>
    public static Quaternion TurnTowards(Quaternion rotation, Vector3 direction, float maxDegrees)
    {
        Quaternion goal = Turn.Look(direction, Vector3.Transform(Vector3.UnitY, rotation));
        float degrees = Turn.Between(Vector3.Transform(Vector3.UnitZ, rotation), direction);
        return degrees <= maxDegrees ? goal : Quaternion.Slerp(rotation, goal, maxDegrees / degrees);
    }
}

namespace Vantrel.Core;

/// <summary>
/// Ballistic formulas for constant gravity and linear drag: x = v (1 − e^(−kt)) / k. Aiming, shells
/// in flight and range displays all use them, so that they agree. Gravity is positive and pulls down.
/// </summary>
public static class BallisticSolver
{
    /// <summary>Flight time to a distance that the shell never reaches.</summary>
    public const float Unreachable = float.MaxValue;

    /// <summary>Drag below this counts as none, since the other formulas divide by it.</summary>
    private const float MinDrag = 1e-6f;

    /// <summary>Horizontal distance and drop of a shot fired level.</summary>
    public static Vector2 XY(float t, float gravity, float velocity, float drag)
    {
        if (drag <= MinDrag)
            return new Vector2(velocity * t, gravity / 2 * t * t);

        float lost = 1 - MathF.Exp(-drag * t);
        return new Vector2(velocity / drag * lost, gravity / drag * t - gravity / (drag * drag) * lost);
    }

    public static float TimeAtDistance(float horizontalDist, float velocity, float drag)
    {
        if (velocity <= 0)
            return 0;
        if (drag <= MinDrag)
            return horizontalDist / velocity;

        float dragFactor = horizontalDist * drag / velocity;
        return dragFactor >= 1 ? Unreachable : -MathF.Log(1 - dragFactor) / drag;
    }

    public static float SpeedAtDistance(float shellVelocity, float drag, float distance)
    {
        if (drag <= MinDrag || shellVelocity <= 0)
            return shellVelocity;

        float time = TimeAtDistance(distance, shellVelocity, drag);
        return time >= Unreachable ? 0 : shellVelocity * MathF.Exp(-drag * time);
    }

    /// <summary>Angle in degrees by which a shot fired level drops over this distance; 45 if it does not fly that far.</summary>
    public static float DropAngle(float distance, float velocity, float gravity, float drag)
    {
        float time = TimeAtDistance(distance, velocity, drag);
        if (time >= Unreachable)
            return 45;

        Vector2 position = XY(time, gravity, velocity, drag);
        return MathF.Atan(position.Y / MathF.Max(position.X, 0.01f)) * Turn.ToDegrees;
    }

    /// <summary>Range over level ground, for an elevation in degrees.</summary>
    public static float GetRange(float angle, float velocity, float gravity, float drag)
    {
        const int Halvings = 20;
        Vector3 start = Vector3.Transform(Vector3.UnitZ * velocity, Turn.Euler(-angle, 0, 0));

        // Upper bound: the flight time in a vacuum.
        (float up, float down) = (0, 2 * start.Y / gravity);
        for (int i = 0; i < Halvings; i++)
        {
            float middle = (up + down) / 2;
            (up, down) = Position(middle, gravity, start, drag).Y > 0 ? (middle, down) : (up, middle);
        }

        return Position(down, gravity, start, drag).Z;
    }

    /// <summary>Launch direction in a vacuum: tan θ = (v² ± √(v⁴ − g (g x² + 2 y v²))) / (g x).</summary>
    /// <param name="isHigh">Whether to take the high arc of the two solutions.</param>
    public static bool TrySolveVacuumDirection(Vector3 initialPosition, Vector3 targetPosition, float velocity, float gravity, bool isHigh, out Vector3 direction)
    {
        // In double: for a flat shot, the difference of two large numbers is very small.
        Vector3 offset = targetPosition - initialPosition;
        float distance = new Vector2(offset.X, offset.Z).Length();
        double square = (double)velocity * velocity;
        double discriminant = square * square - gravity * ((double)gravity * distance * distance + 2 * offset.Y * square);
        if (discriminant < 0)
        {
            direction = Vector3.UnitZ;
            return false;
        }

        double root = isHigh ? Math.Sqrt(discriminant) : -Math.Sqrt(discriminant);
        (float sin, float cos) = MathF.SinCos((float)Math.Atan2(square + root, gravity * distance));
        Vector3 level = distance > 1e-5f ? offset with { Y = 0 } / distance : Vector3.Zero;
        direction = VectorMath.NormalizeOrZero(level * cos + Vector3.UnitY * sin);
        return true;
    }

    /// <summary>
    /// Finds the high arc with drag, by bisection of the launch angle.
    /// Correcting the aim by the miss does not converge on high arcs.
    /// </summary>
    public static bool TrySolveHighArc(Vector3 offset, float velocity, float gravity, float drag, out Vector3 direction)
    {
        const int Halvings = 20;
        Vector3 level = VectorMath.NormalizeOrZero(offset with { Y = 0 });
        float distance = (offset with { Y = 0 }).Length();
        (float low, float high) = (float.DegreesToRadians(42), float.DegreesToRadians(89.9f));
        bool reaches = FliesOver(low);
        for (int i = 0; i < Halvings; i++)
        {
            float middle = (low + high) / 2;
            (low, high) = FliesOver(middle) ? (middle, high) : (low, middle);
        }

        direction = Raised(low);
        return reaches && level != Vector3.Zero;

        Vector3 Raised(float angle) => level * MathF.Cos(angle) + Vector3.UnitY * MathF.Sin(angle);

        bool FliesOver(float angle) =>
            TimeAtDistance(distance, velocity * MathF.Cos(angle), drag) is < Unreachable and var time && Position(time, gravity, Raised(angle) * velocity, drag).Y >= offset.Y;
    }

    /// <summary>Offset from the muzzle after t seconds.</summary>
    public static Vector3 Position(float t, float gravity, Vector3 velocity, float drag)
    {
        float climb = velocity.Y;
        Vector3 level = velocity with { Y = 0 };
        if (drag <= MinDrag)
            return level * t + Vector3.UnitY * (climb * t - gravity * t * t / 2);

        float lost = 1 - MathF.Exp(-drag * t);
        float fall = gravity / drag;
        return level * (lost / drag) + Vector3.UnitY * ((climb + fall) * lost / drag - fall * t);
    }
}

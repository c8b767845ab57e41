namespace Vantrel.Engine;

/// <summary>Rotations and angles in degrees, for a world with X right, Y up and Z forward.</summary>
public static class Turn
{
    public const float ToRadians = MathF.PI / 180;
    public const float ToDegrees = 180 / MathF.PI;

    /// <summary>Rolls about Z, then pitches about X (positive looks down), then yaws about Y (positive turns right).</summary>
    public static Quaternion Euler(float x, float y, float z) =>
        Quaternion.CreateFromYawPitchRoll(y * ToRadians, x * ToRadians, z * ToRadians);

    public static Quaternion Euler(Vector3 degrees) => Euler(degrees.X, degrees.Y, degrees.Z);

    /// <summary>The angles from which <see cref="Euler(Vector3)"/> makes this rotation, each in -180 to 180.</summary>
    public static Vector3 Angles(Quaternion q)
    {
        float sinPitch = 2 * (q.W * q.X - q.Y * q.Z);
        if (MathF.Abs(sinPitch) > 0.99999f)
        {
            // Gimbal lock: straight up or down, yaw and roll are one and the same turn. Call it yaw.
            float yaw = MathF.Atan2(-2 * (q.X * q.Z - q.W * q.Y), 1 - 2 * (q.Y * q.Y + q.Z * q.Z));
            return new Vector3(MathF.CopySign(90, sinPitch), yaw * ToDegrees, 0);
        }

        return new Vector3(
            MathF.Asin(sinPitch),
            MathF.Atan2(2 * (q.X * q.Z + q.W * q.Y), 1 - 2 * (q.X * q.X + q.Y * q.Y)),
            MathF.Atan2(2 * (q.X * q.Y + q.W * q.Z), 1 - 2 * (q.X * q.X + q.Z * q.Z))) * ToDegrees;
    }

    /// <summary>The rotation whose Z axis points along <paramref name="forward"/>, with its Y axis as near to <paramref name="up"/> as can be.</summary>
    public static Quaternion Look(Vector3 forward, Vector3? up = null)
    {
        if (forward.LengthSquared() < 1e-12f)
            return Quaternion.Identity;

        Vector3 z = Vector3.Normalize(forward);
        Vector3 x = Vector3.Cross(up ?? Vector3.UnitY, z);
        if (x.LengthSquared() < 1e-8f)
            x = Vector3.Cross(MathF.Abs(z.Y) > 0.9f ? Vector3.UnitZ : Vector3.UnitY, z);
        x = Vector3.Normalize(x);
        Vector3 y = Vector3.Cross(z, x);
        return Quaternion.CreateFromRotationMatrix(new Matrix4x4(
            x.X, x.Y, x.Z, 0,
            y.X, y.Y, y.Z, 0,
            z.X, z.Y, z.Z, 0,
            0, 0, 0, 1));
    }

    /// <summary>Rotation by an angle in degrees about an axis of any length.</summary>
    public static Quaternion About(Vector3 axis, float degrees) =>
        axis == Vector3.Zero ? Quaternion.Identity : Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), degrees * ToRadians);

    /// <summary>The smallest rotation that takes one direction into another.</summary>
    public static Quaternion FromTo(Vector3 from, Vector3 to)
    {
        float lengths = MathF.Sqrt(from.LengthSquared() * to.LengthSquared()), near = lengths + Vector3.Dot(from, to);
        if (lengths < 1e-15f)
            return Quaternion.Identity;
        return near > 1e-6f * lengths
            ? Quaternion.Normalize(new Quaternion(Vector3.Cross(from, to), near))
            : new Quaternion(Vector3.Transform(Vector3.UnitX, Look(from)), 0);
    }

    /// <summary>Whether two rotations differ by no more than rounding does: some ten-thousandths of a degree.</summary>
    public static bool IsSame(Quaternion a, Quaternion b)
    {
        const float rounding = 4e-12f;
        return MathF.Min((a - b).LengthSquared(), (a + b).LengthSquared()) < rounding;
    }

    /// <summary>The shortest way from one angle to another, in -180 to 180.</summary>
    public static float Delta(float from, float to)
    {
        float delta = (to - from) % 360;
        return delta > 180 ? delta - 360 : delta < -180 ? delta + 360 : delta;
    }

    /// <summary>Turns towards an angle by at most <paramref name="step"/> degrees, the shorter way round.</summary>
    public static float Towards(float from, float to, float step)
    {
        float delta = Delta(from, to);
        return MathF.Abs(delta) <= step ? to : from + MathF.CopySign(step, delta);
    }

    /// <summary>
    /// Signed angle from <paramref name="a"/> to <paramref name="b"/> about an axis perpendicular to both: from -180 to 180, like
    /// <see cref="Euler(Vector3)"/>.
    /// </summary>
    public static float Signed(Vector3 a, Vector3 b, Vector3 axis) => MathF.CopySign(Between(a, b), Vector3.Dot(axis, Vector3.Cross(a, b)));

    /// <summary>
    /// Angle between two vectors; 0 if one of them has no length. Computed by the tangent, since the cosine does not tell small angles
    /// apart.
    /// </summary>
    public static float Between(Vector3 a, Vector3 b) => MathF.Atan2(Vector3.Cross(a, b).Length(), Vector3.Dot(a, b)) * ToDegrees;
}

namespace Vantrel.Core;

/// <summary>The pose of an object at one moment, to detect whether it has moved.</summary>
internal readonly record struct ViewPose(Vector3 Position, Quaternion Rotation)
{
    /// <summary>Rotations with a greater dot product count as equal: so close to 1, floats are too imprecise to calculate the angle.</summary>
    private const float MinRotationDot = 0.999999f;

    public static ViewPose Of(Transform transform) => new(transform.Position, transform.Rotation);

    public static bool IsSameLens(float a, float b) => MathF.Abs(a - b) <= 1e-6f * MathF.Max(a, b);

    public bool IsNear(ViewPose other, float metres, float degrees)
    {
        float dot = MathF.Abs(Quaternion.Dot(Rotation, other.Rotation));
        return Vector3.DistanceSquared(Position, other.Position) <= metres * metres && (dot > MinRotationDot || 2 * MathF.Acos(dot) * Turn.ToDegrees <= degrees);
    }
}

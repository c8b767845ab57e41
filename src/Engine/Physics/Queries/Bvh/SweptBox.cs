using System.Runtime.Intrinsics;

namespace Vantrel.Engine;

/// <summary>
/// Swept AABB, prepared for slab tests against eight boxes. Without extents it is a ray, without direction an overlap test. Distances are
/// counted in lengths of the direction.
/// </summary>
internal readonly struct SweptBox
{
    // Growing the tested boxes by this box's extents equals moving the sweep's origin: forwards for their lower sides, back for the upper
    // ones.
    public readonly Vector256<float> LowX, LowY, LowZ, HighX, HighY, HighZ;
    public readonly Vector256<float> InverseX, InverseY, InverseZ;

    /// <param name="extents">From the centre of the moving box to its sides.</param>
    public SweptBox(Vector3 from, Vector3 dir, Vector3 extents)
    {
        Origin = from;
        Direction = dir;
        Extents = extents;
        Vector3 low = from + extents;
        Vector3 high = from - extents;
        LowX = Vector256.Create(low.X);
        LowY = Vector256.Create(low.Y);
        LowZ = Vector256.Create(low.Z);
        HighX = Vector256.Create(high.X);
        HighY = Vector256.Create(high.Y);
        HighZ = Vector256.Create(high.Z);
        InverseX = Vector256.Create(Inverse(dir.X));
        InverseY = Vector256.Create(Inverse(dir.Y));
        InverseZ = Vector256.Create(Inverse(dir.Z));
    }

    public Vector3 Origin { get; }
    public Vector3 Direction { get; }
    public Vector3 Extents { get; }

    public static SweptBox Around(in Bounds box) => new(box.Center, Vector3.Zero, box.Extents);

    /// <summary>Bounds of the sweep up to a distance.</summary>
    public Bounds BoundsUpTo(float distance)
    {
        Vector3 to = Origin + Direction * distance;
        return new Bounds(Vector3.Min(Origin, to) - Extents, Vector3.Max(Origin, to) + Extents);
    }

    /// <summary>Bounds of the part of the sweep that touches a box.</summary>
    public Bounds BoundsWithin(in Bounds box, float distance)
    {
        float enter = 0;
        float leave = distance;
        for (int axis = 0; axis < 3; axis++)
        {
            float per = Inverse(Direction[axis]);
            float a = (box.Min[axis] - Extents[axis] - Origin[axis]) * per;
            float b = (box.Max[axis] + Extents[axis] - Origin[axis]) * per;
            enter = MathF.Max(enter, MathF.Min(a, b));
            leave = MathF.Min(leave, MathF.Max(a, b));
        }

        Vector3 from = Origin + Direction * enter;
        Vector3 to = Origin + Direction * MathF.Max(enter, leave);
        return new Bounds(Vector3.Min(from, to) - Extents, Vector3.Max(from, to) + Extents);
    }

    /// <summary>Transforms the sweep into another space. Its box grows to hold the rotated one.</summary>
    /// <param name="origin">Origin of that space.</param>
    /// <param name="toLocal">Transforms directions into it.</param>
    /// <param name="margin">Metres that the box grows on all sides.</param>
    public SweptBox ToLocal(Vector3 origin, in Matrix4x4 toLocal, float margin = 0)
    {
        Vector3 side = Extents + new Vector3(margin);
        var extents = new Vector3(
            MathF.Abs(toLocal.M11) * side.X + MathF.Abs(toLocal.M21) * side.Y + MathF.Abs(toLocal.M31) * side.Z,
            MathF.Abs(toLocal.M12) * side.X + MathF.Abs(toLocal.M22) * side.Y + MathF.Abs(toLocal.M32) * side.Z,
            MathF.Abs(toLocal.M13) * side.X + MathF.Abs(toLocal.M23) * side.Y + MathF.Abs(toLocal.M33) * side.Z);
        return new SweptBox(Vector3.TransformNormal(Origin - origin, toLocal), Vector3.TransformNormal(Direction, toLocal), extents);
    }

    // With a true zero, a ray along the side of a box would give NaN.
    private static float Inverse(float value) => 1 / (MathF.Abs(value) < 1e-12f ? MathF.CopySign(1e-12f, value) : value);
}

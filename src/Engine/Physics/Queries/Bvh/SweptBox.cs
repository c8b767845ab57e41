using System.Runtime.Intrinsics;

namespace Vantrel.Engine;

/// <summary>
/// A box that flies along a line, ready to be compared with eight others at once: a ray if it has no size, an area at rest if it
/// has no direction. Distances are counted in lengths of the direction.
/// </summary>
internal readonly struct SweptBox
{
    // The other boxes grow by this one's size, which is the same as moving their sides against the line's start.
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

    /// <summary>The box around the first part of the way.</summary>
    public Bounds BoundsUpTo(float distance)
    {
        Vector3 to = Origin + Direction * distance;
        return new Bounds(Vector3.Min(Origin, to) - Extents, Vector3.Max(Origin, to) + Extents);
    }

    /// <summary>The box around the part of the way on which this beam touches a box.</summary>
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

    /// <summary>The same beam in another space; its box grows to hold the turned one.</summary>
    /// <param name="origin">Where that space begins.</param>
    /// <param name="toLocal">Turns directions into it.</param>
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

    // A true zero would turn "on the border" into "not a number".
    private static float Inverse(float value) => 1 / (MathF.Abs(value) < 1e-12f ? MathF.CopySign(1e-12f, value) : value);
}

using System.Runtime.Intrinsics;

namespace Vantrel.Engine;

/// <summary>
/// A box that flies along a line, ready to be compared with eight others at once: a ray if it has no size, an area at rest if it
/// has no direction. Distances are counted in lengths of the direction.
/// </summary>
internal readonly struct Beam
{
    // The other boxes grow by this one's size, which is the same as moving their sides against the line's start.
    public readonly Vector256<float> LowX, LowY, LowZ, HighX, HighY, HighZ;
    public readonly Vector256<float> PerX, PerY, PerZ;

    /// <param name="reach">From the centre of the moving box to its sides.</param>
    public Beam(Vector3 from, Vector3 dir, Vector3 reach)
    {
        From = from;
        Direction = dir;
        Reach = reach;
        Vector3 low = from + reach;
        Vector3 high = from - reach;
        LowX = Vector256.Create(low.X);
        LowY = Vector256.Create(low.Y);
        LowZ = Vector256.Create(low.Z);
        HighX = Vector256.Create(high.X);
        HighY = Vector256.Create(high.Y);
        HighZ = Vector256.Create(high.Z);
        PerX = Vector256.Create(Inverse(dir.X));
        PerY = Vector256.Create(Inverse(dir.Y));
        PerZ = Vector256.Create(Inverse(dir.Z));
    }

    public Vector3 From { get; }
    public Vector3 Direction { get; }
    public Vector3 Reach { get; }

    public static Beam Around(in Bounds box) => new(box.Center, Vector3.Zero, box.Extents);

    /// <summary>The box around the first part of the way.</summary>
    public Bounds BoundsUpTo(float distance)
    {
        Vector3 to = From + Direction * distance;
        return new Bounds(Vector3.Min(From, to) - Reach, Vector3.Max(From, to) + Reach);
    }

    /// <summary>The box around the part of the way on which this beam touches a box.</summary>
    public Bounds BoundsWithin(in Bounds box, float distance)
    {
        float enter = 0;
        float leave = distance;
        for (int axis = 0; axis < 3; axis++)
        {
            float per = Inverse(Direction[axis]);
            float a = (box.Min[axis] - Reach[axis] - From[axis]) * per;
            float b = (box.Max[axis] + Reach[axis] - From[axis]) * per;
            enter = MathF.Max(enter, MathF.Min(a, b));
            leave = MathF.Min(leave, MathF.Max(a, b));
        }

        Vector3 from = From + Direction * enter;
        Vector3 to = From + Direction * MathF.Max(enter, leave);
        return new Bounds(Vector3.Min(from, to) - Reach, Vector3.Max(from, to) + Reach);
    }

    /// <summary>The same beam in another space; its box grows to hold the turned one.</summary>
    /// <param name="origin">Where that space begins.</param>
    /// <param name="toLocal">Turns directions into it.</param>
    /// <param name="room">Metres that the box grows on all sides.</param>
    public Beam SeenFrom(Vector3 origin, in Matrix4x4 toLocal, float room = 0)
    {
        Vector3 side = Reach + new Vector3(room);
        var reach = new Vector3(
            MathF.Abs(toLocal.M11) * side.X + MathF.Abs(toLocal.M21) * side.Y + MathF.Abs(toLocal.M31) * side.Z,
            MathF.Abs(toLocal.M12) * side.X + MathF.Abs(toLocal.M22) * side.Y + MathF.Abs(toLocal.M32) * side.Z,
            MathF.Abs(toLocal.M13) * side.X + MathF.Abs(toLocal.M23) * side.Y + MathF.Abs(toLocal.M33) * side.Z);
        return new Beam(Vector3.TransformNormal(From - origin, toLocal), Vector3.TransformNormal(Direction, toLocal), reach);
    }

    // A true zero would turn "on the border" into "not a number".
    private static float Inverse(float way) => 1 / (MathF.Abs(way) < 1e-12f ? MathF.CopySign(1e-12f, way) : way);
}

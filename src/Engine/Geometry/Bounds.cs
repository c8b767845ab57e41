/*
 * Stores a box as its two extreme corners and derives new boxes from it without changing it.
 * Building starts from the inverted Empty and widens it by Union. Size and Transformed test
 * IsEmpty first, because arithmetic on the infinite corners would give negative infinity or NaN.
 */
namespace Vantrel.Engine;

/// <summary>Axis-aligned bounding box (AABB). <see cref="Empty"/> holds nothing and grows with the first point.</summary>
public readonly record struct Bounds(Vector3 Min, Vector3 Max)
{
    /// <summary>
    /// The first union replaces both infinities: with (2, 3, 4), Min and Max both become that
    /// point.
    /// </summary>
    public static readonly Bounds Empty = new(new Vector3(float.PositiveInfinity), new Vector3(float.NegativeInfinity));

    /// <summary>
    /// NaN for Empty, since opposite infinities are added; test IsEmpty before using it.
    /// </summary>
    public Vector3 Center => (Min + Max) * 0.5f;
    public Vector3 Size => IsEmpty ? Vector3.Zero : Max - Min;
    public Vector3 Extents => Size * 0.5f;
    /// <summary>
    /// Looks at X alone, so a box inverted only in Y or Z does not count as empty.
    /// </summary>
    public bool IsEmpty => Min.X > Max.X;

    public static Bounds FromCenter(Vector3 center, Vector3 size) => new(center - size * 0.5f, center + size * 0.5f);

    public static Bounds Of(ReadOnlySpan<Vector3> points)
    {
        Bounds bounds = Empty;
        foreach (Vector3 point in points)
            bounds = bounds.Union(point);
        return bounds;
    }

    public Bounds Union(Vector3 point) => new(Vector3.Min(Min, point), Vector3.Max(Max, point));
    public Bounds Union(in Bounds other) => new(Vector3.Min(Min, other.Min), Vector3.Max(Max, other.Max));
    public Bounds Grown(float by) => IsEmpty ? this : new(Min - new Vector3(by), Max + new Vector3(by));

    public bool Contains(Vector3 p) =>
        p.X >= Min.X && p.Y >= Min.Y && p.Z >= Min.Z && p.X <= Max.X && p.Y <= Max.Y && p.Z <= Max.Z;

    /// <summary>
    /// Inclusive: boxes that merely touch overlap.
    /// </summary>
    public bool Overlaps(in Bounds other) =>
        Min.X <= other.Max.X && Max.X >= other.Min.X && Min.Y <= other.Max.Y && Max.Y >= other.Min.Y &&
        Min.Z <= other.Max.Z && Max.Z >= other.Min.Z;

    /// <summary>The bounding box of this box after a transformation by <paramref name="matrix"/>.</summary>
    public Bounds Transformed(in Matrix4x4 matrix)
    {
        if (IsEmpty)
            return this;

        Vector3 e = Extents;
        Vector3 center = Vector3.Transform(Center, matrix);
        // Absolute values keep the axes' contributions from cancelling, so all eight turned
        // corners fit. Half extents (1, 1, 1) turned 45° about Z become about (1.41, 1.41, 1).
        var extents = new Vector3(
            MathF.Abs(matrix.M11) * e.X + MathF.Abs(matrix.M21) * e.Y + MathF.Abs(matrix.M31) * e.Z,
            MathF.Abs(matrix.M12) * e.X + MathF.Abs(matrix.M22) * e.Y + MathF.Abs(matrix.M32) * e.Z,
            MathF.Abs(matrix.M13) * e.X + MathF.Abs(matrix.M23) * e.Y + MathF.Abs(matrix.M33) * e.Z);
        return new Bounds(center - extents, center + extents);
    }
}

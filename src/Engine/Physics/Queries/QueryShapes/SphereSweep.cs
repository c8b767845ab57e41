namespace Vantrel.Engine;

/// <summary>
/// Finds when a moving sphere first touches something that it does not touch yet. Calls with a <c>distance</c> report
/// only nearer contacts, and then lower it.
/// </summary>
internal static class SphereSweep
{
    /// <summary>
    /// Sweeps against a triangle, or against the parallelogram with the same corner and sides. Its rims are tested by
    /// <see cref="ToSegment"/>.
    /// </summary>
    public static bool ToPlate(Vector3 from, Vector3 dir, float radius, Vector3 corner, Vector3 side, Vector3 otherSide, bool isTriangle, ref float distance, ref Vector3 normal)
    {
        Vector3 face = Vector3.Cross(side, otherSide);
        float area = face.Length();
        if (area < 1e-12f)
            return false;

        face /= area;
        float height = Vector3.Dot(from - corner, face);
        if (height < 0)
        {
            height = -height;
            face = -face;
        }

        // A ball this close to the plane that touches nothing yet can only run into a rim.
        float approach = -Vector3.Dot(dir, face);
        if (height <= radius || approach <= 1e-9f)
            return false;

        float at = (height - radius) / approach;
        if (at >= distance)
            return false;

        Vector3 touch = from + dir * at - corner;
        Vector3 across = Vector3.Cross(side, otherSide);
        float u = Vector3.Dot(Vector3.Cross(touch, otherSide), across) / (area * area);
        float v = Vector3.Dot(Vector3.Cross(side, touch), across) / (area * area);
        if (u < 0 || v < 0 || (isTriangle ? u + v > 1 : u > 1 || v > 1))
            return false;

        distance = at;
        normal = face;
        return true;
    }

    /// <summary>
    /// Sweeps against a segment, which is a ray against a capsule of the sphere's radius (Ericson, "Real-Time Collision Detection", 5.3.7).
    /// </summary>
    public static bool ToSegment(Vector3 from, Vector3 dir, float radius, Vector3 a, Vector3 b, ref float distance, ref Vector3 normal)
    {
        if (!ToSegment(from, dir, radius, a, b, out float at) || at >= distance)
            return false;

        distance = at;
        Vector3 center = from + dir * at;
        normal = Vector3.Normalize(center - Nearest.OnSegment(center, a, b));
        return true;
    }

    /// <summary>Where a ray enters the capsule around a segment; false if it misses, leaves or starts inside.</summary>
    public static bool ToSegment(Vector3 from, Vector3 dir, float radius, Vector3 a, Vector3 b, out float at)
    {
        // Computed from where the ray passes the segment's end: over hundreds of metres, rounding of the squares would swallow the radius.
        float near = Vector3.Dot(a - from, dir) / Vector3.Dot(dir, dir);
        Vector3 edge = b - a;
        Vector3 start = from - a + dir * near;
        float edgeEdge = Vector3.Dot(edge, edge);
        float edgeDir = Vector3.Dot(edge, dir);
        float edgeStart = Vector3.Dot(edge, start);
        float dirDir = Vector3.Dot(dir, dir);

        // First the infinite cylinder, as a quadratic equation k2 t² + 2 k1 t + k0 = 0.
        float k2 = edgeEdge * dirDir - edgeDir * edgeDir;
        if (k2 <= 1e-9f * edgeEdge * dirDir)
        {
            // Parallel to the segment, or no segment at all: only the caps count.
            bool isFirst = ToPoint(from, dir, radius, a, out float first);
            bool isSecond = ToPoint(from, dir, radius, b, out float second);
            at = isFirst && isSecond ? MathF.Min(first, second) : isFirst ? first : second;
            return isFirst || isSecond;
        }

        float k1 = edgeEdge * Vector3.Dot(start, dir) - edgeStart * edgeDir;
        float k0 = edgeEdge * Vector3.Dot(start, start) - edgeStart * edgeStart - radius * radius * edgeEdge;
        float root = k1 * k1 - k2 * k0;
        at = 0;
        if (root < 0)
            return false;

        float t = (-k1 - MathF.Sqrt(root)) / k2;
        float along = edgeStart + t * edgeDir;
        if (along <= 0 || along >= edgeEdge)
            return ToPoint(from, dir, radius, along <= 0 ? a : b, out at);

        at = near + t;
        return at >= 0;
    }

    private static bool ToPoint(Vector3 from, Vector3 dir, float radius, Vector3 point, out float at)
    {
        float k2 = Vector3.Dot(dir, dir);
        float near = Vector3.Dot(point - from, dir) / k2;
        float root = radius * radius - (from - point + dir * near).LengthSquared();
        at = root < 0 ? -1 : near - MathF.Sqrt(root / k2);
        return at >= 0;
    }
}

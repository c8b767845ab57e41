namespace Vantrel.Engine;

/// <summary>Moving balls and capsules against triangles, exactly.</summary>
internal static class Sweeps
{
    /// <summary>
    /// When a ball that moves along <paramref name="dir"/> first touches a triangle. Reports only contacts nearer than
    /// <paramref name="distance"/>, and then lowers it.
    /// </summary>
    public static bool Sphere(Vector3 from, Vector3 dir, float radius, Vector3 a, Vector3 b, Vector3 c, ref float distance, ref Vector3 normal)
    {
        Vector3 face = Vector3.Cross(b - a, c - a);
        float area = face.Length();
        if (area < 1e-12f)
            return false;

        face /= area;
        float height = Vector3.Dot(from - a, face);
        if (height < 0)
        {
            face = -face;
            height = -height;
        }

        float approach = -Vector3.Dot(dir, face);
        if (height <= radius || approach > 1e-9f)
        {
            float at = height <= radius ? 0 : (height - radius) / approach;
            Vector3 touch = from + dir * at - face * MathF.Min(height, radius);
            if (at <= distance && IsAbove(touch, a, b, c, face))
            {
                distance = at;
                normal = face;
                return true;
            }
        }

        bool isHit = Edge(from, dir, radius, a, b, ref distance, ref normal);
        isHit |= Edge(from, dir, radius, b, c, ref distance, ref normal);
        isHit |= Edge(from, dir, radius, c, a, ref distance, ref normal);
        return isHit;
    }

    /// <summary>A capsule meets a triangle when a ball meets the triangle stretched along the capsule's axis.</summary>
    public static bool Capsule(Vector3 from, Vector3 axis, Vector3 dir, float radius, Vector3 a, Vector3 b, Vector3 c, ref float distance, ref Vector3 normal)
    {
        bool isHit = Sphere(from, dir, radius, a, b, c, ref distance, ref normal);
        if (axis == Vector3.Zero)
            return isHit;

        Vector3 a2 = a - axis, b2 = b - axis, c2 = c - axis;
        isHit |= Sphere(from, dir, radius, a2, b2, c2, ref distance, ref normal);
        isHit |= Quad(a, b, a2, b2, ref distance, ref normal);
        isHit |= Quad(b, c, b2, c2, ref distance, ref normal);
        isHit |= Quad(c, a, c2, a2, ref distance, ref normal);
        return isHit;

        bool Quad(Vector3 p, Vector3 q, Vector3 p2, Vector3 q2, ref float distance, ref Vector3 normal) =>
            Sphere(from, dir, radius, p, q, q2, ref distance, ref normal) | Sphere(from, dir, radius, p, q2, p2, ref distance, ref normal);
    }

    private static bool IsAbove(Vector3 p, Vector3 a, Vector3 b, Vector3 c, Vector3 normal)
    {
        float x = Vector3.Dot(Vector3.Cross(b - a, p - a), normal);
        float y = Vector3.Dot(Vector3.Cross(c - b, p - b), normal);
        float z = Vector3.Dot(Vector3.Cross(a - c, p - c), normal);
        return x >= 0 && y >= 0 && z >= 0 || x <= 0 && y <= 0 && z <= 0;
    }

    /// <summary>A ball against an edge is a ray against a capsule around that edge.</summary>
    private static bool Edge(Vector3 from, Vector3 dir, float radius, Vector3 a, Vector3 b, ref float distance, ref Vector3 normal)
    {
        Vector3 edge = b - a;
        Vector3 start = from - a;
        float edgeEdge = Vector3.Dot(edge, edge);
        float edgeDir = Vector3.Dot(edge, dir);
        float edgeStart = Vector3.Dot(edge, start);
        float dirStart = Vector3.Dot(dir, start);
        float k2 = edgeEdge * Vector3.Dot(dir, dir) - edgeDir * edgeDir;
        float k1 = edgeEdge * dirStart - edgeStart * edgeDir;
        float k0 = edgeEdge * Vector3.Dot(start, start) - edgeStart * edgeStart - radius * radius * edgeEdge;
        if (k2 <= 1e-12f)
            return Point(from, dir, radius, a, ref distance, ref normal) | Point(from, dir, radius, b, ref distance, ref normal);

        float root = k1 * k1 - k2 * k0;
        if (root < 0)
            return false;

        float at = (-k1 - MathF.Sqrt(root)) / k2;
        float along = edgeStart + at * edgeDir;
        if (along <= 0 || along >= edgeEdge)
            return Point(from, dir, radius, along <= 0 ? a : b, ref distance, ref normal);
        if (at < 0 || at >= distance)
            return false;

        distance = at;
        normal = Vector3.Normalize(from + dir * at - (a + edge * (along / edgeEdge)));
        return true;
    }

    private static bool Point(Vector3 from, Vector3 dir, float radius, Vector3 point, ref float distance, ref Vector3 normal)
    {
        Vector3 start = from - point;
        float k2 = Vector3.Dot(dir, dir);
        float k1 = Vector3.Dot(start, dir);
        float root = k1 * k1 - k2 * (Vector3.Dot(start, start) - radius * radius);
        if (root < 0 || k2 < 1e-20f)
            return false;

        float at = (-k1 - MathF.Sqrt(root)) / k2;
        if (at < 0 || at >= distance)
            return false;

        distance = at;
        normal = Vector3.Normalize(start + dir * at);
        return true;
    }
}

namespace Vantrel.ContentBuilder;

/// <summary>A signed distance function (SDF): the distance of a position from the surface of a body, negative inside.</summary>
public delegate float Sdf(Vector3 place);

/// <summary>Soft bodies as signed distance functions, and operations that blend them.</summary>
public static class SdfShapes
{
    public static Sdf Sphere(Vector3 center, float radius) => p => Vector3.Distance(p, center) - radius;

    public static Sdf Ellipsoid(Vector3 center, Vector3 radii) => p =>
    {
        float scaled = ((p - center) / radii).Length(), slope = ((p - center) / (radii * radii)).Length();
        return slope > 1e-6f ? scaled * (scaled - 1) / slope : -radii.X;
    };

    /// <summary>A tapered capsule: the radius changes from one end to the other.</summary>
    public static Sdf TaperedCapsule(Vector3 from, Vector3 to, float thick, float thin) => p =>
    {
        float share = Math.Clamp(Vector3.Dot(p - from, to - from) / Vector3.DistanceSquared(from, to), 0, 1);
        return Vector3.Distance(p, Vector3.Lerp(from, to, share)) - float.Lerp(thick, thin, share);
    };

    /// <summary>Capsules from point to point.</summary>
    public static Sdf CapsuleChain(float radius, params Vector3[] points) => SmoothUnion(0, [.. points.Zip(points.Skip(1), (a, b) => TaperedCapsule(a, b, radius, radius))]);

    /// <summary>A box with rounded edges. Its reach is half its size.</summary>
    public static Sdf RoundedBox(Vector3 center, Vector3 reach, float rounding) => p =>
    {
        Vector3 outside = Vector3.Abs(p - center) - reach + new Vector3(rounding);
        return Vector3.Max(outside, Vector3.Zero).Length() + Min(Max(outside.X, Max(outside.Y, outside.Z)), 0) - rounding;
    };

    /// <summary>Union of bodies with a polynomial smooth minimum, which fills the creases between them.</summary>
    public static Sdf SmoothUnion(float blend, params Sdf[] solids) => p =>
    {
        float distance = solids[0](p);
        for (int i = 1; i < solids.Length; i++)
            distance = SmoothMin(distance, solids[i](p), blend);
        return distance;
    };

    public static Sdf SmoothSubtract(this Sdf solid, Sdf hollow, float blend) => p => -SmoothMin(-solid(p), hollow(p), blend);

    /// <summary>The part that lies in both bodies.</summary>
    public static Sdf SmoothIntersect(this Sdf solid, Sdf region, float blend) => p => -SmoothMin(-solid(p), -region(p), blend);

    public static Sdf Grown(this Sdf solid, float by) => p => solid(p) - by;

    /// <summary>Mirrors the right side to the left.</summary>
    public static Sdf Mirrored(this Sdf solid) => p => solid(p with { X = Abs(p.X) });

    public static Sdf Moved(this Sdf solid, Vector3 to) => p => solid(p - to);

    public static Sdf Turned(this Sdf solid, Vector3 degrees)
    {
        Quaternion back = Quaternion.Conjugate(Turn.Euler(degrees));
        return p => solid(Vector3.Transform(p, back));
    }

    public static Vector3 NormalAt(this Sdf solid, Vector3 p, float step)
    {
        float Slope(Vector3 way) => solid(p + way * step) - solid(p - way * step);
        var slope = new Vector3(Slope(Vector3.UnitX), Slope(Vector3.UnitY), Slope(Vector3.UnitZ));
        return slope == Vector3.Zero ? Vector3.UnitY : Vector3.Normalize(slope);
    }

    /// <summary>Sphere tracing (Hart): where a ray from the front meets the body.</summary>
    public static Vector3 SphereTraceFront(this Sdf solid, float x, float y)
    {
        var p = new Vector3(x, y, 0.4f);
        for (int step = 0; step < 48 && p.Z > -0.4f; step++)
            p.Z -= solid(p) * 0.8f;
        return p;
    }

    private static float SmoothMin(float a, float b, float blend)
    {
        float shared = blend - Abs(a - b);
        return Min(a, b) - (shared > 0 ? shared * shared / (4 * blend) : 0);
    }
}

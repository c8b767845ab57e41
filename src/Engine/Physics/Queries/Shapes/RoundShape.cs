namespace Vantrel.Engine;

/// <summary>A ball, or a capsule along one axis. Its pose has no scale: the radius is in world units.</summary>
internal sealed class RoundShape : ColliderShape
{
    private const int Sides = 16;
    private const int RingsPerCap = 4;

    private MeshShape? _faces;

    /// <param name="half">From the middle to the centre of one cap; zero for a ball.</param>
    public RoundShape(float radius, Vector3 half)
    {
        Radius = radius;
        Half = half;
        Vector3 extents = Vector3.Abs(half) + new Vector3(radius);
        Bounds = new Bounds(-extents, extents);
    }

    public float Radius { get; }
    public Vector3 Half { get; }
    public override Bounds Bounds { get; }

    /// <summary>Splits a matrix into the pose of the shape, which has no scale, and the scale along the object's axes.</summary>
    public static Vector3 TakeScale(in Matrix4x4 objectToWorld, Vector3 center, out Matrix4x4 shapeToWorld)
    {
        ref readonly Matrix4x4 m = ref objectToWorld;
        var x = new Vector3(m.M11, m.M12, m.M13);
        var y = new Vector3(m.M21, m.M22, m.M23);
        var z = new Vector3(m.M31, m.M32, m.M33);
        var scale = new Vector3(x.Length(), y.Length(), z.Length());
        Vector3 position = Vector3.Transform(center, m);
        x /= scale.X;
        y /= scale.Y;
        z /= scale.Z;
        shapeToWorld = new Matrix4x4(x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, position.X, position.Y, position.Z, 1);
        return scale;
    }

    /// <summary>Keeps the known shape if it still has the right size.</summary>
    public static ColliderShape Fit(ref RoundShape? known, float radius, Vector3 half)
    {
        if (!(radius > 0))
            return EmptyShape.Instance;

        // The scale of a rotated object varies in its last digits; that is no new size.
        if (known is null || MathF.Abs(known.Radius - radius) > 1e-5f * radius || Vector3.Distance(known.Half, half) > 1e-5f * radius)
            known = new RoundShape(radius, half);
        return known;
    }

    public override void Cast(in Vector3 from, in Vector3 dir, float tolerance, ref HitList hits)
    {
        if (SphereSweep.ToSegment(from, dir, Radius, -Half, Half, out float enter))
            hits.AddLocal(enter, Outwards(from + dir * enter), isBack: false);
        if (!hits.IncludeBackFaces)
            return;

        // The exit point is the entry point of a ray that comes back from beyond.
        float beyond = (Vector3.Distance(from, Vector3.Zero) + Bounds.Max.Length()) * 2 / dir.Length();
        if (SphereSweep.ToSegment(from + dir * beyond, -dir, Radius, -Half, Half, out float back) && back <= beyond)
            hits.AddLocal(beyond - back, -Outwards(from + dir * (beyond - back)), isBack: true);

        Vector3 Outwards(Vector3 point) => point - Nearest.OnSegment(point, -Half, Half);
    }

    public override bool Contains(Vector3 point) =>
        Vector3.DistanceSquared(point, Nearest.OnSegment(point, -Half, Half)) <= Radius * Radius;

    /// <summary>Centres of the caps; the same point twice for a ball.</summary>
    public (Vector3 A, Vector3 B) EndsIn(in Matrix4x4 toWorld) => (Vector3.Transform(-Half, toWorld), Vector3.Transform(Half, toWorld));

    public Vector3 OnSurface(Vector3 point)
    {
        Vector3 inner = Nearest.OnSegment(point, -Half, Half);
        return inner + Vector3.Normalize(point - inner) * Radius;
    }

    /// <summary>Approximates the shape by triangles, for the solver's fixed ground and the navigation baker.</summary>
    public override void CollectFaces(in SweptBox sweep, float distance, List<Face> into) =>
        (_faces ??= MeshShape.Of(Triangulate())).CollectFaces(sweep, distance, into);

    public override TriangleEdges GetInternalEdges(int face) => TriangleEdges.All;

    private List<Vector3> Triangulate()
    {
        // Rings from pole to pole; the two in the middle are the ends of a capsule's straight part.
        int rings = RingsPerCap * 2 + 1;
        Quaternion upright = Half.X != 0 ? Turn.Euler(0, 0, -90) : Half.Z != 0 ? Turn.Euler(90, 0, 0) : Quaternion.Identity;
        var corners = new List<Vector3>(rings * Sides * 6);
        for (int ring = 0; ring < rings; ring++)
        {
            for (int side = 0; side < Sides; side++)
            {
                Vector3 a = Point(ring, side), b = Point(ring, side + 1), c = Point(ring + 1, side), d = Point(ring + 1, side + 1);
                if (ring > 0 && a != c)
                    corners.AddRange([a, b, c]);
                if (ring < rings - 1 && b != d)
                    corners.AddRange([b, d, c]);
            }
        }

        return corners;

        Vector3 Point(int ring, int side)
        {
            bool isUpper = ring <= RingsPerCap;
            (float sinDown, float cosDown) = MathF.SinCos(MathF.PI / 2 * (isUpper ? ring : ring - 1) / RingsPerCap);
            (float sin, float cos) = MathF.SinCos(2 * MathF.PI * (side % Sides) / Sides);
            Vector3 onBall = Vector3.Transform(new Vector3(sinDown * cos, cosDown, sinDown * sin) * Radius, upright);
            return onBall + (isUpper ? Half : -Half);
        }
    }
}

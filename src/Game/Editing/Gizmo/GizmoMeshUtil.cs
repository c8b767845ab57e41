namespace Vantrel.Core;

/// <summary>Meshes of the gizmo's handles and of other markers. For handles, a length of 1 is the length of the gizmo.</summary>
public static class GizmoMeshUtil
{
    private const int MaxArcSegments = 128;
    private const float DegreesPerArcSegment = 4;

    /// <summary>A cone along Y, with its base at the origin.</summary>
    public static Mesh BuildCone(float radius, float height, int segments)
    {
        int foot = segments + 2;
        return new Mesh(
            [Vector3.UnitY * height, .. Circle(segments).Select(at => new Vector3(at.X, 0, at.Y) * radius), Vector3.Zero],
            [.. Enumerable.Range(1, segments).SelectMany(static k => (int[])[0, k, k + 1]), .. Enumerable.Range(1, segments).SelectMany(k => (int[])[foot, k + 1, k])]);
    }

    public static Mesh BuildCube(float size)
    {
        float h = size / 2;
        return new Mesh(
            [new(-h, -h, -h), new(-h, h, -h), new(h, h, -h), new(h, -h, -h), new(-h, -h, h), new(-h, h, h), new(h, h, h), new(h, -h, h)],
            [0, 1, 2, 0, 2, 3, 4, 6, 5, 4, 7, 6, 0, 4, 5, 0, 5, 1, 3, 2, 6, 3, 6, 7, 1, 5, 6, 1, 6, 2, 0, 3, 7, 0, 7, 4]);
    }

    /// <summary>Three squares that meet at the origin.</summary>
    public static Mesh BuildQuad(float size) => new(
        [.. SquareOf(0, size, Vector3.UnitX, Vector3.UnitY), .. SquareOf(0, size, Vector3.UnitZ, Vector3.UnitY), .. SquareOf(0, size, Vector3.UnitX, Vector3.UnitZ)],
        [0, 2, 1, 0, 3, 2, 4, 6, 5, 4, 7, 6, 8, 9, 10, 8, 10, 11]);

    public static Mesh BuildPlaneQuad(float offset, float size, Vector3 axis1, Vector3 axis2) => new(SquareOf(offset, size, axis1, axis2), [0, 1, 2, 0, 2, 3, 0, 2, 1, 0, 3, 2]);

    /// <summary>The vertices of a square in the plane of two axes, in order.</summary>
    private static Vector3[] SquareOf(float offset, float size, Vector3 axis1, Vector3 axis2)
    {
        Vector3 corner = (axis1 + axis2) * offset;
        return [corner, corner + axis1 * size, corner + (axis1 + axis2) * size, corner + axis2 * size];
    }

    private static ReadOnlySpan<int> LineCorners => [0, 2, 1, 1, 2, 3];

    /// <summary>
    /// A line with a constant width on screen, to which the shader widens it. The normals hold the line's direction, U the side of the line.
    /// </summary>
    public static DynamicMesh BuildBillboardLine(Vector3 from, Vector3 to)
    {
        var line = new DynamicMesh(vertices: 4, indices: 6) { IndexCount = 6 };
        LineCorners.CopyTo(line.Indices);
        line.IndicesChanged(0, 6);
        UpdateBillboardLine(line, from, to);
        return line;
    }

    public static void UpdateBillboardLine(DynamicMesh mesh, Vector3 from, Vector3 to)
    {
        Vector3 direction = from == to ? Vector3.UnitX : Vector3.Normalize(to - from);
        for (int i = 0; i < 4; i++)
            (mesh.Positions[i], mesh.Normals[i], mesh.Uv[i]) = (i < 2 ? from : to, direction, new Vector2(i % 2 * 2 - 1, 0));
        mesh.VerticesChanged(0, 4);
        mesh.SetBounds(Bounds.Of(mesh.Positions).Grown(0.1f));
    }

    /// <summary>Many lines with a constant width on screen, in one static mesh.</summary>
    public static Mesh BuildBillboardLines(IReadOnlyList<(Vector3 From, Vector3 To)> lines)
    {
        (Vector3[] positions, Vector3[] normals, Vector2[] uv, int[] indices) = (new Vector3[lines.Count * 4], new Vector3[lines.Count * 4], new Vector2[lines.Count * 4], new int[lines.Count * 6]);
        for (int i = 0; i < positions.Length; i++)
        {
            (Vector3 from, Vector3 to) = lines[i / 4];
            (positions[i], normals[i], uv[i]) = (i % 4 < 2 ? from : to, from == to ? Vector3.UnitX : Vector3.Normalize(to - from), new Vector2(i % 2 * 2 - 1, 0));
        }

        for (int i = 0; i < indices.Length; i++)
            indices[i] = i / 6 * 4 + LineCorners[i % 6];
        return new Mesh(positions, indices) { Normals = normals, Uv = uv };
    }

    /// <summary>Creates an empty mesh for <see cref="UpdateArcFan"/>.</summary>
    public static DynamicMesh BuildArcFan()
    {
        var fan = new DynamicMesh(MaxArcSegments + 2, MaxArcSegments * 3);
        for (int segment = 0; segment < MaxArcSegments; segment++)
            (fan.Indices[segment * 3 + 1], fan.Indices[segment * 3 + 2]) = (segment + 1, segment + 2);
        fan.IndicesChanged(0, fan.Indices.Length);
        return fan;
    }

    /// <summary>Updates the sector of a disc that a direction sweeps when it is rotated about an axis.</summary>
    public static void UpdateArcFan(DynamicMesh mesh, Vector3 axis, Vector3 startDir, float angleDeg, float radius)
    {
        int segments = Math.Clamp((int)MathF.Ceiling(MathF.Abs(angleDeg) / DegreesPerArcSegment), 1, MaxArcSegments);
        for (int i = 0; i <= segments; i++)
            mesh.Positions[i + 1] = Vector3.Transform(startDir, Turn.About(axis, i * angleDeg / segments)) * radius;
        mesh.IndexCount = segments * 3;
        mesh.VerticesChanged(0, segments + 2);
        mesh.SetBounds(Bounds.FromCenter(Vector3.Zero, new Vector3(2 * radius)));
    }

    /// <summary>A flat ring that extends by the thickness both inwards and outwards from the radius, so it is twice as wide.</summary>
    public static Mesh BuildRing(float radius, int segments, Vector3 normal, float thickness)
    {
        Quaternion lie = Turn.FromTo(Vector3.UnitZ, normal);
        return BuildBand(segments, at => Vector3.Transform(new Vector3(at, 0), lie) is var outward ? (outward * (radius - thickness), outward * (radius + thickness)) : default);
    }

    /// <summary>A cylinder along Y, closed at both ends.</summary>
    public static Mesh BuildCylinder(float radius, float height, int segments)
    {
        (Vector3[] corners, int[] triangles) = BuildRevolution([new(0, height / 2), new(radius, height / 2), new(radius, -height / 2), new(0, -height / 2)], segments);
        return new Mesh(corners, triangles);
    }

    /// <summary>A ball with a diameter of 1.</summary>
    public static Mesh BuildBall()
    {
        const int rings = 10, sides = 16;
        IEnumerable<Vector2> between = Enumerable.Range(1, rings - 1).Select(static i => new Vector2(MathF.Sin(i * MathF.PI / rings), MathF.Cos(i * MathF.PI / rings)));
        (Vector3[] normals, int[] triangles) = BuildRevolution([Vector2.UnitY, .. between, -Vector2.UnitY], sides);
        return new Mesh([.. normals.Select(static normal => normal / 2)], triangles) { Normals = normals };
    }

    /// <summary>Surface of revolution about Y. A line that begins and ends on the axis gives a closed mesh.</summary>
    /// <param name="line">Points of the line: distance from the axis, and height.</param>
    /// <param name="sides">Number of segments in each ring.</param>
    private static (Vector3[] Corners, int[] Triangles) BuildRevolution(Vector2[] line, int sides)
    {
        var triangles = new List<int>();
        for (int ring = 0; ring < line.Length - 1; ring++)
        {
            for (int i = 0; i < sides; i++)
            {
                int corner = ring * (sides + 1) + i, below = corner + sides + 1;

                // A ring on the axis is a single point.
                if (line[ring].X > 0)
                    triangles.AddRange([corner, corner + 1, below + 1]);
                if (line[ring + 1].X > 0)
                    triangles.AddRange([corner, below + 1, below]);
            }
        }

        return ([.. line.SelectMany(point => Circle(sides).Select(at => new Vector3(at.X * point.X, point.Y, at.Y * point.X)))], [.. triangles]);
    }

    /// <summary>Points on a circle. The last point equals the first, which closes the circle.</summary>
    private static IEnumerable<Vector2> Circle(int segments) =>
        Enumerable.Range(0, segments + 1).Select(i => new Vector2(MathF.Cos(i * MathF.Tau / segments), MathF.Sin(i * MathF.Tau / segments)));

    private static Mesh BuildBand(int segments, Func<Vector2, (Vector3 First, Vector3 Second)> edgesAt) => new(
        [.. Circle(segments).Select(edgesAt).SelectMany(static edges => (Vector3[])[edges.First, edges.Second])],
        [.. Enumerable.Range(0, segments).Select(static i => 2 * i).SelectMany(static a => (int[])[a, a + 1, a + 2, a + 2, a + 1, a + 3])]);
}

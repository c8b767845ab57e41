/*
 * Builds vertices and triangles from parts that are described by short lists of numbers. For each
 * copy of a part, the constructor sets offset, side, colour and target list in fields and then
 * calls Add, which picks the shape. AddSlab extrudes outlines and AddTurned makes round bodies,
 * both laying grids with AddSheet. AddCorner and AddTriangle read the fields, so these must be set
 * before Add runs. ToMesh joins the two triangle lists into one index array with two sub-meshes.
 */
namespace Vantrel.ContentBuilder;

/// <summary>Turns the parts of a hand weapon into a mesh: metal in its first part, wood and the like in the second.</summary>
public sealed class WeaponModel
{
    /// <summary>
    /// The flag picks the sub-mesh and so the material: sand and olive count as metal, hole does
    /// not. A part must name a key exactly, including case.
    /// </summary>
    public static readonly IReadOnlyDictionary<string, (string Colour, bool IsMetal)> Stuffs = new Dictionary<string, (string, bool)>
    {
        ["steel"] = ("#41403c", true),
        ["bright"] = ("#85878a", true),
        ["brass"] = ("#a8873f", true),
        ["hole"] = ("#08080a", false),
        ["walnut"] = ("#56402d", false),
        ["birch"] = ("#6e4f33", false),
        ["resin"] = ("#33261f", false),
        ["canvas"] = ("#6b6444", false),
        ["sand"] = ("#6b6348", true),
        ["olive"] = ("#4b5236", true)
    };

    /// <summary>Edges of an outline that meet at fewer degrees are shaded as one curve.</summary>
    private const float SmoothBelow = 42;

    private readonly List<(Vector3 Place, Vector3 Normal, Vector3 Colour)> _vertices = [];
    /// <summary>
    /// Index 0 is metal and 1 the rest; both lists point into the one list of vertices.
    /// </summary>
    private readonly List<int>[] _triangles = [[], []];
    private readonly Func<Vector3, Vector3> _place;

    // Offset, colour, side and triangle list of the part that is being added.
    private Vector3 _shift, _colour;
    private float _side;
    private List<int> _into = [];

    /// <param name="place">Converts the millimetres of the file to the metres of the mesh.</param>
    public WeaponModel(IEnumerable<WeaponPart> parts, Func<Vector3, Vector3> place)
    {
        _place = place;
        foreach (WeaponPart part in parts)
        {
            if (!Stuffs.TryGetValue(part.Of, out (string Colour, bool IsMetal) stuff))
                throw new ContentException($"No part can be made of '{part.Of}'. Choose one of {string.Join(", ", Stuffs.Keys)}.");

            (_colour, _into) = (PersonFile.Paint(stuff.Colour), _triangles[stuff.IsMetal ? 0 : 1]);
            for (int copy = 0; copy < part.Times * (part.Both ? 2 : 1); copy++)
            {
                (_shift, _side) = (part.At + part.Step * (copy % part.Times), copy < part.Times ? 1 : -1);
                Add(part);
            }
        }
    }

    /// <summary>Returns the finished mesh, with texture coordinates that make the grain of its materials run along the weapon.</summary>
    public Mesh ToMesh(string name) => new([.. _vertices.Select(corner => corner.Place)], [.. _triangles[0], .. _triangles[1]])
    {
        Name = name,
        SubMeshes = [.. new SubMesh[] { new(0, _triangles[0].Count), new(_triangles[0].Count, _triangles[1].Count) }],
        Normals = [.. _vertices.Select(corner => corner.Normal)],
        Uv = [.. _vertices.Select(corner => new Vector2(corner.Place.Z, corner.Place.Y + corner.Place.X * 0.8f) * 4)],
        Colors = [.. _vertices.Select(corner => new Color(corner.Colour.X, corner.Colour.Y, corner.Colour.Z))]
    };

    /// <summary>
    /// [0, 10, 50, 10] gives (0, 10) and (50, 10). Slabs and wires read a pair as place along the
    /// weapon and height, turned bodies as place along the axis and radius.
    /// </summary>
    private static Vector2[] Pairs(float[] numbers) => numbers.Length >= 4 && numbers.Length % 2 == 0
        ? [.. numbers.Chunk(2).Select(pair => new Vector2(pair[0], pair[1]))]
        : throw new ContentException($"[{string.Join(", ", numbers)}] is not a shape: it needs two numbers for each of its points.");

    /// <summary>
    /// Positive when b lies counter-clockwise from a; the winding check and the ear test rely on
    /// this sign.
    /// </summary>
    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;

    /// <summary>Triangulates a counter-clockwise outline by ear clipping.</summary>
    private static IEnumerable<(int, int, int)> ClipEars(Vector2[] outline)
    {
        List<int> left = [.. Enumerable.Range(0, outline.Length)];
        while (left.Count > 2)
        {
            // If no corner passes, -1 becomes 0 and the first corner is cut anyway. Each round
            // removes one corner, so the loop ends, after 4 triangles for 6 corners.
            int at = Math.Max(0, Enumerable.Range(0, left.Count).FirstOrDefault(i => IsEar(Around(i)), -1));
            yield return Around(at);
            left.RemoveAt(at);
        }

        (int, int, int) Around(int i) => (left[(i + left.Count - 1) % left.Count], left[i], left[(i + 1) % left.Count]);

        bool IsEar((int A, int B, int C) ear)
        {
            (Vector2 a, Vector2 b, Vector2 c) = (outline[ear.A], outline[ear.B], outline[ear.C]);
            // The corner must be convex with no remaining point strictly inside. The ear's own
            // corners give a product of 0 and so do not count.
            return Cross(b - a, c - b) > 0 && !left.Any(i => Cross(b - a, outline[i] - a) > 0 && Cross(c - b, outline[i] - b) > 0 && Cross(a - c, outline[i] - c) > 0);
        }
    }

    private void Add(WeaponPart part)
    {
        // The limit keeps a flat strip between the two roundings: Wide 20 and Round 12 give a half
        // of 10 and an edge of 9.
        float half = part.Wide / 2, edge = Min(part.Round, half * 0.9f);
        if (part.Side.Length > 0)
        {
            AddSlab(Pairs(part.Side), half, edge);
        }
        else if (part.Tube.Length > 0)
        {
            AddTurned(Pairs(part.Tube), new RigidTransform(default));
        }
        else if (part.Disc > 0)
        {
            // With Wide 10, Disc 20 and Round 2 the profile is (-5, 18), (-3, 20), (3, 20), (5,
            // 18): a rim with both edges bevelled.
            AddTurned([new(-half, part.Disc - edge), new(edge - half, part.Disc), new(half - edge, part.Disc), new(half, part.Disc - edge)],
                new RigidTransform(default, part.Axis == "y" ? 90 : 0, part.Axis == "x" ? 90 : 0));
        }
        else
        {
            // A part with no shape at all ends up here too, and its empty Wire fails in Pairs.
            Vector3[] points = [.. Pairs(part.Wire).Select(point => new Vector3(0, point.Y, point.X))];
            // Each rod reaches a quarter of Wide past both its ends, so that rods overlap where
            // the wire bends.
            foreach ((Vector3 from, Vector3 to) in points.Zip(points.Skip(1)))
                AddTurned([new(-half / 2, half), new(Vector3.Distance(from, to) + half / 2, half)], new RigidTransform(from, Turn.Look(to - from)));
        }
    }

    /// <summary>Adds a solid of revolution with closed ends.</summary>
    private void AddTurned(Vector2[] profile, RigidTransform pose)
    {
        // Points of radius 0 close both ends. If the profile already starts or ends at 0, the
        // doubled point is skipped below, as it has no slope to give a normal.
        Vector2[] closed = [profile[0] with { Y = 0 }, .. profile, profile[^1] with { Y = 0 }];
        // Rounder bodies get more sides: radius 3 gives the minimum of 6, radius 20 gives 15.
        int sides = Math.Clamp((int)(Sqrt(profile.Max(point => point.Y)) * 3.4f), 6, 28);
        foreach ((Vector2 from, Vector2 to) in closed.Zip(closed.Skip(1)).Where(stretch => stretch.First != stretch.Second))
        {
            AddSheet(sides, 1, (column, row) =>
            {
                (float sin, float cos) = SinCos(Tau * column / sides);
                Vector2 at = row == 0 ? from : to, slope = to - from;
                // The normal is the slope turned by a right angle. It points outwards only if the
                // profile runs towards growing X.
                return (pose[new Vector3(cos * at.Y, sin * at.Y, at.X)], Vector3.Transform(new Vector3(cos * slope.X, sin * slope.X, -slope.Y), pose.Rotation));
            });
        }
    }

    private void AddSlab(Vector2[] outline, float half, float edge)
    {
        int count = outline.Length, steps = edge > 3 ? 3 : 1;
        // A negative sum means clockwise. The normals below and ClipEars need counter-clockwise
        // order.
        if (Enumerable.Range(0, count).Sum(i => Cross(outline[i], outline[(i + 1) % count])) < 0)
            Array.Reverse(outline);

        // Normal of the edge that begins at each corner, and the direction in which each corner moves when the outline grows.
        Vector2[] normals = [.. Enumerable.Range(0, count).Select(i => Vector2.Normalize(outline[(i + 1) % count] - outline[i])).Select(way => new Vector2(way.Y, -way.X))];
        // Moving a corner by this vector shifts both its edges by 1: a right angle gives a length
        // of 1.41. The floor of 0.6 keeps sharp corners from shooting out, at no more than about
        // 1.83.
        Vector2[] outwards = [.. Enumerable.Range(0, count).Select(i => (normals[i] + Before(i)) / Max(0.6f, 1 + Vector2.Dot(normals[i], Before(i))))];
        for (int i = 0; i < count; i++)
        {
            // Rows go across the width. With half 10, edge 4 and 3 steps, rows 0 to 3 curve from X
            // -10 to -6, and rows 4 to 7 from 6 to 10.
            AddSheet(1, 2 * steps + 1, (end, row) =>
            {
                int corner = (i + end) % count;
                // A smooth corner gives both neighbouring sheets the same normal; at a sharp one
                // each keeps that of its own edge.
                bool isSmooth = Vector2.Dot(normals[corner], Before(corner)) > Cos(SmoothBelow * Turn.ToRadians);
                (float sin, float cos) = SinCos(PI / 2 * (row <= steps ? row - steps : row - steps - 1) / steps);
                Vector2 at = outline[corner] - outwards[corner] * edge * (1 - cos), normal = (isSmooth ? Vector2.Normalize(outwards[corner]) : normals[i]) * cos;
                return (new Vector3((row <= steps ? edge - half : half - edge) + edge * sin, at.Y, at.X), new Vector3(sin, normal.Y, normal.X));
            });
        }

        foreach (float side in (float[])[-1, 1])
        {
            int first = _vertices.Count;
            foreach (Vector2 at in outline.Zip(outwards, (point, way) => point - way * edge))
                AddCorner(new Vector3(side * half, at.Y, at.X), Vector3.UnitX * side);
            // The indices come from the full outline but fit the inset corners, which were added
            // in the same order.
            foreach ((int a, int b, int c) in ClipEars(outline))
                AddTriangle(first + a, first + b, first + c);
        }

        Vector2 Before(int corner) => normals[(corner + count - 1) % count];
    }

    private void AddSheet(int columns, int rows, Func<int, int, (Vector3 Place, Vector3 Normal)> at)
    {
        int first = _vertices.Count;
        for (int i = 0; i < (columns + 1) * (rows + 1); i++)
        {
            (int row, int column) = Math.DivRem(i, columns + 1);
            (Vector3 place, Vector3 normal) = at(column, row);
            AddCorner(place, normal);
            if (row == 0 || column == 0)
                continue;

            // With 1 column, the fourth corner closes a cell from corners 0, 1, 3 and 0, 3, 2,
            // counted from first.
            int corner = first + i, below = corner - columns - 1;
            AddTriangle(below - 1, below, corner);
            AddTriangle(below - 1, corner, corner - 1);
        }
    }

    private void AddCorner(Vector3 place, Vector3 normal)
    {
        // Mirroring comes after the shift, so the offset changes sides too. Normals skip _place,
        // which may therefore only move and scale evenly.
        var mirror = new Vector3(_side, 1, 1);
        _vertices.Add((_place((place + _shift) * mirror), Vector3.Normalize(normal * mirror), _colour));
    }

    /// <summary>Orders the corners so that the triangle faces along its normals.</summary>
    private void AddTriangle(int a, int b, int c)
    {
        // Mirrored copies and the two faces of a slab come in with opposite windings, so the
        // normals decide the order. Triangles with almost no area, as at the centre of a closed
        // end, are dropped.
        Vector3 face = Vector3.Cross(_vertices[b].Place - _vertices[a].Place, _vertices[c].Place - _vertices[a].Place);
        if (face.LengthSquared() > 1e-16f)
            _into.AddRange(Vector3.Dot(face, _vertices[a].Normal + _vertices[b].Normal + _vertices[c].Normal) > 0 ? [a, b, c] : [a, c, b]);
    }
}

using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Engine.Tests;

/// <summary>Tests that edited solids stay solids: closed, and with their faces outwards.</summary>
public sealed class PolyMeshTests
{
    private static readonly Dictionary<string, Vector2[]> Outlines = new()
    {
        ["cube"] = [new(-0.5f, -0.5f), new(-0.5f, 0.5f), new(0.5f, 0.5f), new(0.5f, -0.5f)],
        ["cylinder"] = [.. Enumerable.Range(0, 16).Select(static i => new Vector2(MathF.Sin(i * MathF.PI / 8), MathF.Cos(i * MathF.PI / 8)) * 0.5f)],
        ["angle"] = [new(0, 0), new(0, 2), new(1, 2), new(1, 1), new(2, 1), new(2, 0)],
        // Not star-shaped: no point inside sees all corners.
        ["trough"] = [new(0, 0), new(0, 2), new(1, 2), new(1, 1), new(2, 1), new(2, 2), new(3, 2), new(3, 0)]
    };

    private static readonly Dictionary<string, Func<PolyMesh, bool>> Edits = new()
    {
        ["extrude the lid"] = static mesh => mesh.Extrude([mesh.Faces[0]], 0.2f),
        ["extrude the lid and a wall"] = static mesh => mesh.Extrude([mesh.Faces[0], mesh.Faces[2]], 0.2f),
        ["extrude all"] = static mesh => mesh.Extrude(mesh.Faces, 0.2f),
        ["push the middle of the lid in"] = static mesh => mesh.Bevel(mesh.EdgesOf(mesh.Faces[0]), 0.05f) && mesh.Extrude([mesh.Faces[0]], -0.1f),
        ["bevel one edge"] = static mesh => mesh.Bevel([mesh.EdgesOf(mesh.Faces[0]).First()], 0.05f),
        ["bevel two edges that meet"] = static mesh => mesh.Bevel(mesh.EdgesOf(mesh.Faces[0]).Take(2), 0.05f),
        ["bevel around the lid"] = static mesh => mesh.Bevel(mesh.EdgesOf(mesh.Faces[0]), 0.05f),
        ["bevel every edge"] = static mesh => mesh.Bevel(mesh.Faces.SelectMany(mesh.EdgesOf), 0.03f),
        ["bevel face after face"] = static mesh => mesh.Faces.Take(3).ToArray().All(face => mesh.Bevel(mesh.EdgesOf(face), 0.03f)),
        ["halve an edge"] = static mesh => mesh.ConnectEdges([mesh.EdgesOf(mesh.Faces[0]).First()]),
        ["cut around a wall"] = static mesh => mesh.ConnectEdges(mesh.EdgesOf(mesh.Faces[2])),
        ["cut the lid between corners"] = static mesh => mesh.ConnectVertexes(mesh.Faces[0].DistinctIndexes),
        ["subdivide the lid"] = static mesh => mesh.ConnectFaces([mesh.Faces[0]]),
        ["subdivide all"] = static mesh => mesh.ConnectFaces(mesh.Faces),
        ["subdivide twice, then bevel all"] = static mesh =>
            mesh.ConnectFaces(mesh.Faces) && mesh.ConnectFaces(mesh.Faces) && mesh.Bevel(mesh.Faces.SelectMany(mesh.EdgesOf), 0.01f),
        ["merge an edge"] = static mesh => mesh.EdgesOf(mesh.Faces[0]).First() is var edge && mesh.Merge([edge.A, edge.B], toFirst: false),
        ["delete the lid and fill"] = static mesh => mesh.Delete([mesh.Faces[0]]) && Fill(mesh),
        ["delete a wall and the floor and fill"] = static mesh => mesh.Delete([mesh.Faces[1], mesh.Faces[3]]) && Fill(mesh),
        ["delete a corner and fill"] = static mesh => mesh.DeleteVertexes([mesh.Faces[0].Indexes[0]]) && Fill(mesh)
    };

    public static TheoryData<string, string> AllEdits()
    {
        var cases = new TheoryData<string, string>();
        foreach (string body in Outlines.Keys)
        {
            foreach (string edit in Edits.Keys)
            {
                // Skip this case: when a corner of the trough is deleted, the rim of the hole is too crooked for a single face.
                if (body != "trough" || edit != "delete a corner and fill")
                    cases.Add(body, edit);
            }
        }

        return cases;
    }

    [Theory, MemberData(nameof(AllEdits))]
    public void A_body_stays_a_body(string body, string edit)
    {
        PolyMesh mesh = PolyMesh.Prism(Outlines[body], height: 1);
        AssertIsBody(mesh);

        Assert.True(Edits[edit](mesh));

        AssertIsBody(mesh);
        var loaded = new PolyMesh(mesh.Positions, mesh.Faces.Select(static face => new PolyFace([.. face.Indexes])));
        AssertIsBody(loaded);
        Assert.Equal(mesh.HalfEdges().Count, loaded.HalfEdges().Count);
    }

    [Fact]
    public void Extruding_a_side_of_a_cube_adds_its_volume()
    {
        PolyMesh mesh = PolyMesh.Prism(Outlines["cube"], height: 1);
        mesh.Extrude([mesh.Faces[2]], 0.2f);
        Assert.Equal(1.2f, Volume(mesh), 1e-5f);

        // Two adjacent sides are extruded together, with the edge between them.
        mesh = PolyMesh.Prism(Outlines["cube"], height: 1);
        mesh.Extrude([mesh.Faces[0], mesh.Faces[2]], 0.2f);
        Assert.Equal(1.44f, Volume(mesh), 1e-5f);
    }

    [Fact]
    public void What_cannot_be_done_changes_nothing()
    {
        PolyMesh mesh = PolyMesh.Prism(Outlines["cube"], height: 1);
        Vector3[] positions = [.. mesh.Positions];
        PolyEdge edge = mesh.EdgesOf(mesh.Faces[0]).First();

        Assert.False(mesh.Bevel(mesh.EdgesOf(mesh.Faces[0]), 0.6f));
        Assert.False(mesh.Bevel([edge], -1));
        Assert.False(mesh.Extrude([], 1));
        Assert.False(mesh.Extrude(mesh.Faces, float.NaN));
        Assert.False(mesh.Merge([edge.A], toFirst: true));
        Assert.False(mesh.Merge([.. Enumerable.Range(0, 24)], toFirst: true));
        Assert.False(mesh.ConnectVertexes([edge.A, edge.B]));
        Assert.Null(mesh.CreatePolygon([edge.A, edge.B]));

        Assert.Equal(positions, mesh.Positions);
        Assert.Equal(6, mesh.Faces.Count);
    }

    [Fact]
    public void A_part_is_added_where_it_stands_even_mirrored()
    {
        PolyMesh mesh = PolyMesh.Prism(Outlines["cube"], height: 1);
        mesh.Add(PolyMesh.Prism(Outlines["angle"], height: 1), Matrix4x4.CreateScale(-1, 2, 1) * Matrix4x4.CreateTranslation(-5, 0, 0));
        AssertIsBody(mesh);
        Assert.Equal(1 + 6, Volume(mesh), 1e-4f);
        Assert.Equal(-7, mesh.Positions.Min(static position => position.X), 1e-5f);
    }

    [Fact]
    public void Corners_that_pass_others_on_the_way_do_not_take_them_along()
    {
        PolyMesh mesh = PolyMesh.Prism(Outlines["cube"], height: 1);
        int low = Enumerable.Range(0, 24).First(i => mesh.Positions[i] == new Vector3(-0.5f));
        for (int step = 0; step < 4; step++)
            mesh.Translate([low], Vector3.UnitY * 0.5f);
        Assert.Equal(3, mesh.Coincident([low]).Count);
        Assert.Equal(1.5f, mesh.Positions.Max(static position => position.Y));
    }

    [Fact]
    public void The_front_of_the_nearest_face_is_picked()
    {
        PolyMesh mesh = PolyMesh.Prism(Outlines["cube"], height: 1);
        Assert.Same(mesh.Faces[0], mesh.Pick(new Ray(new Vector3(0.1f, 5, 0.1f), -Vector3.UnitY)));
        Assert.Null(mesh.Pick(new Ray(new Vector3(0.6f, 5, 0), -Vector3.UnitY)));
        mesh.Delete([mesh.Faces[0]]);
        Assert.Null(mesh.Pick(new Ray(new Vector3(0, -5, 0), Vector3.UnitY) with { Origin = new Vector3(0, -0.4f, 0) }));
    }

    [Fact]
    public void Faces_of_one_group_round_off_and_the_others_stay_flat()
    {
        PolyMesh mesh = PolyMesh.Prism(Outlines["cylinder"], height: 1);
        foreach (PolyFace wall in mesh.Faces.Skip(2))
            wall.SmoothingGroup = 1;
        mesh.Faces[0].SubMesh = 1;

        Mesh drawn = new PolySurface(mesh).ToMesh();
        Assert.Equal([14 * 3 + 16 * 6, 14 * 3], drawn.SubMeshes.Select(static part => part.Count));
        for (int i = 0; i < drawn.Indices.Length; i++)
        {
            (Vector3 position, Vector3 normal) = (drawn.Positions[drawn.Indices[i]], drawn.Normals[drawn.Indices[i]]);
            Vector3 expected = MathF.Abs(normal.Y) > 0.5f ? new Vector3(0, MathF.Sign(position.Y), 0) : Vector3.Normalize(position with { Y = 0 });
            Assert.True((normal - expected).Length() < 1e-3f, $"{normal} at {position}");
        }

        // Seen from the front, the texture runs to the right and upwards, and its size is that of the face.
        for (int i = 0; i < drawn.Indices.Length; i += 3)
        {
            (int a, int b, int c) = (drawn.Indices[i], drawn.Indices[i + 1], drawn.Indices[i + 2]);
            Vector2 first = drawn.Uv[b] - drawn.Uv[a], second = drawn.Uv[c] - drawn.Uv[a];
            float area = Vector3.Cross(drawn.Positions[b] - drawn.Positions[a], drawn.Positions[c] - drawn.Positions[a]).Length();
            Assert.Equal(-area, first.X * second.Y - first.Y * second.X, 1e-4f);
        }
    }

    [Fact]
    public void A_drag_shows_what_the_finished_mesh_will_show()
    {
        PolyMesh mesh = PolyMesh.Prism(Outlines["angle"], height: 1);
        var surface = new PolySurface(mesh);
        DynamicMesh shown = surface.ToDynamicMesh();
        mesh.Translate(mesh.Faces[0].Indexes, new Vector3(0.1f, 0.4f, 0));
        surface.Refresh(shown);

        mesh.Weld();
        Mesh finished = new PolySurface(mesh).ToMesh();
        Assert.Equal(finished.Positions, shown.Positions);
        Assert.Equal(finished.Normals, shown.Normals);
        Assert.Equal(finished.Bounds, shown.Bounds);
    }

    private static bool Fill(PolyMesh mesh)
    {
        while (mesh.HalfEdges().FirstOrDefault(static side => side.Opposite is null) is { } first)
        {
            List<int> rim = [];
            HalfEdge side = first;
            do
            {
                rim.Add(side.Local.A);
                side = side.Next;
                while (side.Opposite is { } other)
                    side = other.Next;
            }
            while (side != first);
            Assert.NotNull(mesh.CreatePolygon(rim));
        }

        return true;
    }

    private static float Volume(PolyMesh mesh) => mesh.Faces.SelectMany(static face => face.Indexes.Chunk(3))
        .Sum(three => Vector3.Dot(mesh.Positions[three[0]], Vector3.Cross(mesh.Positions[three[1]], mesh.Positions[three[2]])) / 6);

    private static void AssertIsBody(PolyMesh mesh)
    {
        Assert.All(mesh.Positions, static position => Assert.True(float.IsFinite(position.LengthSquared())));
        Assert.DoesNotContain(mesh.HalfEdges(), static side => side.Opposite is null);
        foreach (PolyFace face in mesh.Faces)
        {
            // A point just in front of each triangle is outside the body, and one just behind it is inside.
            foreach (int[] three in face.Indexes.Chunk(3))
            {
                Vector3 a = mesh.Positions[three[0]], b = mesh.Positions[three[1]], c = mesh.Positions[three[2]];
                Vector3 normal = Vector3.Cross(b - a, c - a);
                Assert.True(normal.Length() > 1e-7f, "a triangle without area");
                Vector3 way = Vector3.Normalize(normal) * 1e-3f, middle = a * 0.3f + b * 0.33f + c * 0.37f;
                Assert.False(Contains(mesh, middle + way), "a face looks inwards");
                Assert.True(Contains(mesh, middle - way), "a face looks inwards");
            }
        }
    }

    private static bool Contains(PolyMesh mesh, Vector3 point)
    {
        Vector3 way = Vector3.Normalize(new Vector3(0.317f, 0.871f, 0.229f));
        int crossed = 0;
        foreach (int[] three in mesh.Faces.SelectMany(static face => face.Indexes.Chunk(3)))
        {
            Vector3 a = mesh.Positions[three[0]] - point, b = mesh.Positions[three[1]] - point, c = mesh.Positions[three[2]] - point;
            float ab = Vector3.Dot(Vector3.Cross(a, b), way), bc = Vector3.Dot(Vector3.Cross(b, c), way), ca = Vector3.Dot(Vector3.Cross(c, a), way);
            Vector3 normal = Vector3.Cross(b - a, c - a);
            if ((ab > 0) == (bc > 0) && (bc > 0) == (ca > 0) && Vector3.Dot(normal, a) / Vector3.Dot(normal, way) > 0)
                crossed++;
        }

        return crossed % 2 == 1;
    }
}

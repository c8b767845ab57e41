namespace Vantrel.ContentBuilder;

/// <summary>Skin weights: how much each bone of the <see cref="Skeleton"/> moves a position.</summary>
public delegate IEnumerable<(int Bone, float Weight)> SkinWeights(Vector3 place);

/// <summary>A part of a person with a surface of its own.</summary>
/// <param name="Cell">Approximate length of its edges at the finest level of detail.</param>
/// <param name="Material">The first or the second material of its mesh.</param>
public sealed record BodyPiece(Sdf Solid, float Cell, int Material, Func<Vector3, Vector3> Paint, SkinWeights Weights)
{
    /// <summary>Number of its levels of detail, from the finest on.</summary>
    public int Levels { get; init; } = SkinMesh.Levels;

    /// <summary>Parts that lie deep inside this body are never seen, and left out.</summary>
    public Sdf? Cover { get; init; }
}

public readonly record struct BodyVertex(Vector3 Position, Vector3 Normal, Vector3 Colour, SkinWeights Weights);

/// <summary>The skinned mesh of a person in the making, with two materials and up to four bones a vertex.</summary>
public sealed class SkinMesh
{
    public const int Levels = 3;

    /// <summary>Repeats of the texture of cloth or leather in a metre.</summary>
    private const float Repeats = 7;

    /// <summary>Factor that darkens all colours: they are chosen for how they look in the sun, which is brighter than white.</summary>
    private const float Dimming = 0.66f;

    private static readonly float[] Coarseness = [1.15f, 2.6f, 4.4f];

    private readonly List<int>[] _triangles = [[], []];

    public List<BodyVertex> Vertices { get; } = [];

    /// <param name="pieces">Parts of the person. Those that lack this level are left out.</param>
    /// <param name="level">0 is the finest.</param>
    /// <param name="whole">The whole person: folds and creases near it are darker.</param>
    public static SkinMesh Of(IEnumerable<BodyPiece> pieces, int level, Sdf whole)
    {
        var mesh = new SkinMesh();
        foreach ((int material, BodyVertex[] corners, int[] triangles) in pieces.Where(piece => level < piece.Levels).AsParallel().AsOrdered().Select(Wrap).ToArray())
            mesh.Add(material, corners, triangles);
        return mesh;

        (int, BodyVertex[], int[]) Wrap(BodyPiece piece)
        {
            float cell = piece.Cell * Coarseness[level];
            (Vector3[] points, int[] triangles) = new SurfaceNets(piece.Solid, cell).Where(point => piece.Cover is not { } cover || cover(point) > -cell * 0.6f);
            return (piece.Material, [.. points.Select(point => Corner(piece, point, cell))], triangles);
        }

        BodyVertex Corner(BodyPiece piece, Vector3 point, float cell)
        {
            Vector3 normal = piece.Solid.NormalAt(point, cell * 0.4f);
            float open = (Math.Clamp(whole(point + normal * 0.008f) / 0.008f, 0, 1) + Math.Clamp(whole(point + normal * 0.03f) / 0.03f, 0, 1)) / 2;
            return new BodyVertex(point, normal, piece.Paint(point) * (0.35f + 0.65f * open), piece.Weights);
        }
    }

    public SkinMesh Copy()
    {
        var copy = new SkinMesh();
        copy.Add(0, Vertices, _triangles[0]);
        copy._triangles[1].AddRange(_triangles[1]);
        return copy;
    }

    /// <summary>Adds a sheet of rows and columns. It is seen from the side on which columns run to the left and rows upwards.</summary>
    public void AddSheet(int material, int rows, int columns, Func<int, int, BodyVertex> cornerAt)
    {
        IEnumerable<int> firsts = Enumerable.Range(0, (rows - 1) * columns).Where(i => i % columns < columns - 1);
        Add(material, Enumerable.Range(0, rows * columns).Select(i => cornerAt(i / columns, i % columns)),
            firsts.SelectMany(i => (int[])[i, i + 1, i + columns + 1, i, i + columns + 1, i + columns]));
    }

    /// <param name="name">Name of the mesh.</param>
    /// <param name="scale">Scale of the person.</param>
    /// <param name="shapes">The same mesh with other expressions.</param>
    public Mesh ToMesh(string name, float scale, params (string Name, SkinMesh Mesh)[] shapes)
    {
        (int Bone, float Weight)[][] pulls = [.. Vertices.Select(Strongest)];
        return new Mesh([.. Vertices.Select(corner => corner.Position * scale)], [.. _triangles[0], .. _triangles[1]])
        {
            Name = name,
            SubMeshes = [new SubMesh(0, _triangles[0].Count), new SubMesh(_triangles[0].Count, _triangles[1].Count)],
            Normals = [.. Vertices.Select(corner => corner.Normal)],
            Uv = [.. Vertices.Select(corner => new Vector2(corner.Position.X + corner.Position.Z * 0.7f, corner.Position.Y - corner.Position.Z * 0.4f) * Repeats)],
            Colors = [.. Vertices.Select(corner => new Color(corner.Colour.X * Dimming, corner.Colour.Y * Dimming, corner.Colour.Z * Dimming))],
            Bones = [.. Skeleton.Bones.Select(bone => new Bone(bone.Name, Home(bone.Made, scale)))],
            BoneNumbers = [.. pulls.Select(p => new BoneNumbers((ushort)p[0].Bone, (ushort)p[1].Bone, (ushort)p[2].Bone, (ushort)p[3].Bone))],
            BoneWeights = [.. pulls.Select(p => new Vector4(p[0].Weight, p[1].Weight, p[2].Weight, p[3].Weight) / p.Sum(pull => pull.Weight))],
            BlendShapes = [.. shapes.Select(shape => new BlendShape(shape.Name, [.. shape.Mesh.Vertices.Zip(Vertices, (to, from) => (to.Position - from.Position) * scale)]))]
        };
    }

    private static (int Bone, float Weight)[] Strongest(BodyVertex corner) =>
        [.. corner.Weights(corner.Position).Where(pull => pull.Weight > 0).OrderByDescending(pull => pull.Weight).Concat(Enumerable.Repeat((0, 0f), 3)).Take(4)];

    private static Matrix4x4 Home(Matrix4x4 made, float scale)
    {
        Matrix4x4.Invert(made with { Translation = made.Translation * scale }, out Matrix4x4 home);
        return home;
    }

    private void Add(int material, IEnumerable<BodyVertex> corners, IEnumerable<int> triangles)
    {
        int first = Vertices.Count;
        Vertices.AddRange(corners);
        _triangles[material].AddRange(triangles.Select(corner => first + corner));
    }
}

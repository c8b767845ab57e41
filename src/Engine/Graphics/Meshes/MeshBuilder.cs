namespace Vantrel.Engine;

/// <summary>Builds a mesh from simple shapes.</summary>
public sealed class MeshBuilder
{
    private readonly List<Vector3> _positions = [];
    private readonly List<Vector3> _normals = [];
    private readonly List<Vector4> _tangents = [];
    private readonly List<Vector2> _uv = [];
    private readonly List<Color> _colors = [];
    private readonly List<int> _indices = [];

    /// <summary>Colour of the vertices that are added from now on.</summary>
    public Color Color { get; set; } = Color.White;

    public int AddVertex(Vector3 position, Vector3 normal, Vector2 uv, Vector4 tangent = default)
    {
        _positions.Add(position);
        _normals.Add(normal);
        _tangents.Add(tangent);
        _uv.Add(uv);
        _colors.Add(Color);
        return _positions.Count - 1;
    }

    /// <summary>Corners run clockwise seen from the front.</summary>
    public void AddTriangle(int a, int b, int c) => _indices.AddRange([a, b, c]);

    /// <summary>Adds a parallelogram from its lower left corner; the vectors point to the right and upwards as seen from the front.</summary>
    /// <param name="parts">Number of strips in each direction.</param>
    public void AddQuad(Vector3 corner, Vector3 right, Vector3 up, int parts = 1)
    {
        Vector3 normal = Vector3.Normalize(Vector3.Cross(up, right));
        var tangent = new Vector4(Vector3.Normalize(right), 1);
        int first = _positions.Count;
        for (int y = 0; y <= parts; y++)
        {
            for (int x = 0; x <= parts; x++)
            {
                var uv = new Vector2((float)x / parts, (float)y / parts);
                AddVertex(corner + right * uv.X + up * uv.Y, normal, uv, tangent);
            }
        }

        for (int y = 0; y < parts; y++)
        {
            for (int x = 0; x < parts; x++)
            {
                int at = first + y * (parts + 1) + x;
                AddTriangle(at, at + parts + 1, at + parts + 2);
                AddTriangle(at, at + parts + 2, at + 1);
            }
        }
    }

    /// <param name="top">Scale of the upper face.</param>
    public void AddBox(Vector3 center, Vector3 size, float top = 1)
    {
        Vector3 half = size / 2;
        Span<Vector3> p = stackalloc Vector3[8];
        for (int i = 0; i < 8; i++)
        {
            float scale = (i & 2) != 0 ? top : 1;
            p[i] = center + half * new Vector3((i & 1) != 0 ? scale : -scale, (i & 2) != 0 ? 1 : -1, (i & 4) != 0 ? scale : -scale);
        }

        Face(p[0], p[1], p[2], p[3]);
        Face(p[5], p[4], p[7], p[6]);
        Face(p[4], p[0], p[6], p[2]);
        Face(p[1], p[5], p[3], p[7]);
        Face(p[2], p[3], p[6], p[7]);
        Face(p[4], p[5], p[0], p[1]);
    }

    /// <summary>
    /// Adds a surface of revolution. Each point of the outline has a radius and a position along the axis. The positions increase in the
    /// direction of the axis; the other way round, the surface faces inwards.
    /// </summary>
    public void AddLathe(Vector3 start, Vector3 axis, int segments, params ReadOnlySpan<(float Radius, float Along)> outline)
    {
        Vector3 u = Vector3.Normalize(Vector3.Cross(MathF.Abs(axis.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX, axis));
        Vector3 v = Vector3.Cross(axis, u);
        for (int part = 0; part + 1 < outline.Length; part++)
        {
            (float r0, float t0) = outline[part];
            (float r1, float t1) = outline[part + 1];
            int first = _positions.Count;
            for (int i = 0; i <= segments; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / segments);
                Vector3 outwards = u * cos + v * sin;
                Vector3 normal = Vector3.Normalize(outwards * (t1 - t0) - axis * (r1 - r0));
                var tangent = new Vector4(v * cos - u * sin, 1);
                AddVertex(start + outwards * r0 + axis * t0, normal, new Vector2((float)i / segments, 0), tangent);
                AddVertex(start + outwards * r1 + axis * t1, normal, new Vector2((float)i / segments, 1), tangent);
            }

            for (int i = 0; i < segments; i++)
            {
                int at = first + i * 2;
                AddTriangle(at, at + 3, at + 1);
                AddTriangle(at, at + 2, at + 3);
            }
        }
    }

    public Mesh Build(string name = "") => new([.. _positions], [.. _indices])
    {
        Name = name,
        Normals = [.. _normals],
        Tangents = [.. _tangents],
        Uv = [.. _uv],
        Colors = [.. _colors]
    };

    /// <summary>Adds a face from its corners as seen from the front: lower left and right, upper left and right.</summary>
    private void Face(Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        Vector3 normal = Vector3.Normalize(Vector3.Cross(c - a, b - a));
        var tangent = new Vector4(Vector3.Normalize(b - a), 1);
        int first = AddVertex(a, normal, Vector2.Zero, tangent);
        AddVertex(b, normal, Vector2.UnitX, tangent);
        AddVertex(c, normal, Vector2.UnitY, tangent);
        AddVertex(d, normal, Vector2.One, tangent);
        AddTriangle(first, first + 2, first + 3);
        AddTriangle(first, first + 3, first + 1);
    }
}

namespace Vantrel.ContentBuilder;

/// <summary>A simple model of a single material, made of solids of revolution, boxes and curved surfaces.</summary>
public sealed class PlainModel
{
    private readonly List<Vector3> _positions = [], _normals = [];
    private readonly List<Vector2> _places = [];
    private readonly List<int> _indices = [];

    /// <summary>Turns an outline around Z. Its outer side must run from the rear to the front.</summary>
    public PlainModel Revolve((float Z, float Radius)[] outline, Matrix4x4? pose = null, int sides = 14)
    {
        for (int i = 1; i < outline.Length; i++)
        {
            ((float z0, float r0), (float z1, float r1)) = (outline[i - 1], outline[i]);
            Sheet(sides, 1, (u, v) =>
            {
                (float sin, float cos) = SinCos(2 * PI * u);
                float radius = float.Lerp(r0, r1, v);
                return (new Vector3(cos * radius, sin * radius, float.Lerp(z0, z1, v)), new Vector3(cos * (z1 - z0), sin * (z1 - z0), r0 - r1), Vector2.Zero);
            }, pose);
        }

        return this;
    }

    public PlainModel Ball(Vector3 centre, Vector3 radii) => Sheet(16, 10, (u, v) =>
    {
        Vector3 way = OnBall(u, v);
        return (centre + way * radii, way / radii, Vector2.Zero);
    });

    public PlainModel Box(Vector3 centre, Vector3 size, Matrix4x4? pose = null)
    {
        foreach (Vector3 axis in (Vector3[])[Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ, -Vector3.UnitX, -Vector3.UnitY, -Vector3.UnitZ])
        {
            Vector3 across = new(axis.Z, axis.X, axis.Y), along = Vector3.Cross(axis, across);
            Sheet(1, 1, (u, v) => (centre + (axis / 2 + across * (u - 0.5f) + along * (v - 0.5f)) * size, axis, Vector2.Zero), pose);
        }

        return this;
    }

    /// <summary>Four fins in a cross around Z.</summary>
    public PlainModel Fins(float z, float chord, float span)
    {
        foreach (float roll in (float[])[PI / 4, -PI / 4])
            Box(new Vector3(0, 0, z), new Vector3(span, span / 40, chord), Matrix4x4.CreateRotationZ(roll));
        return this;
    }

    /// <summary>Adds a curved surface, given as a function of two parameters from 0 to 1. Its front is where its normals point.</summary>
    public PlainModel Sheet(int columns, int rows, Func<float, float, (Vector3 Place, Vector3 Normal, Vector2 Uv)> at, Matrix4x4? pose = null)
    {
        int first = _positions.Count;
        for (int row = 0; row <= rows; row++)
        {
            for (int column = 0; column <= columns; column++)
            {
                (Vector3 place, Vector3 normal, Vector2 uv) = at((float)column / columns, (float)row / rows);
                _positions.Add(Vector3.Transform(place, pose ?? Matrix4x4.Identity));
                _normals.Add(Vector3.Normalize(Vector3.TransformNormal(normal, pose ?? Matrix4x4.Identity)));
                _places.Add(uv);
                if (row == 0 || column == 0)
                    continue;

                int corner = first + row * (columns + 1) + column, below = corner - columns - 1;
                Triangle(below - 1, below, corner);
                Triangle(below - 1, corner, corner - 1);
            }
        }

        return this;
    }

    public Mesh ToMesh(string name) => new([.. _positions], [.. _indices]) { Name = name, Normals = [.. _normals], Uv = [.. _places] };

    /// <summary>Point on a ball of radius 1. From 0 to 1, the parameters lead once around Y, and from the bottom to the top.</summary>
    public static Vector3 OnBall(float around, float up) => Vector3.Transform(Vector3.UnitZ, Turn.Euler(90 - 180 * up, 360 * around, 0));

    private void Triangle(int a, int b, int c)
    {
        Vector3 face = Vector3.Cross(_positions[b] - _positions[a], _positions[c] - _positions[a]);
        if (face.LengthSquared() > 1e-14f)
            _indices.AddRange(Vector3.Dot(face, _normals[a] + _normals[b] + _normals[c]) > 0 ? [a, b, c] : [a, c, b]);
    }
}

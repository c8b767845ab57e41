namespace Vantrel.ContentBuilder;

/// <summary>Flat rectangles under pictures that repeat.</summary>
public sealed class TileMesh(string name)
{
    private readonly List<Vector3> _vertices = [], _normals = [];
    private readonly List<Vector4> _tangents = [];
    private readonly List<Vector2> _places = [];
    private readonly List<int> _indices = [];

    /// <param name="corner">Lower left corner of the rectangle, as seen from the front.</param>
    /// <param name="right">Offset from there to the lower right corner.</param>
    /// <param name="up">Offset from there to the upper left corner.</param>
    /// <param name="width">Metres after which the picture repeats to the right.</param>
    /// <param name="height">Metres after which it repeats upwards.</param>
    public void Add(Vector3 corner, Vector3 right, Vector3 up, float width, float height)
    {
        int first = _vertices.Count;
        Vector3 normal = Vector3.Normalize(Vector3.Cross(up, right));
        for (int i = 0; i < 4; i++)
        {
            int x = i % 2, y = i / 2;
            _vertices.Add(corner + right * x + up * y);
            _normals.Add(normal);
            _tangents.Add(new Vector4(Vector3.Normalize(right), -1));
            _places.Add(new Vector2(x * right.Length() / width, y * up.Length() / height));
        }

        _indices.AddRange([first, first + 2, first + 1, first + 1, first + 2, first + 3]);
    }

    public Mesh ToMesh() => new([.. _vertices], [.. _indices])
    {
        Name = name,
        Normals = [.. _normals],
        Tangents = [.. _tangents],
        Uv = [.. _places]
    };
}

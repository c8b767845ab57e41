namespace Vantrel.Engine;

/// <summary>Triangles that share a material: a run of <see cref="Mesh.Indices"/>.</summary>
public readonly record struct SubMesh(int Start, int Count);

/// <summary>
/// Corners and triangles. Front faces run clockwise seen from outside. The arrays are the readable copy:
/// physics, damage and editors use it, with or without a graphics card.
/// </summary>
public sealed class Mesh : EngineObject
{
    public Mesh(Vector3[] positions, int[] indices)
    {
        Positions = positions;
        Indices = indices;
        SubMeshes = [new SubMesh(0, indices.Length)];
        Bounds = Bounds.Of(positions);
    }

    public Vector3[] Positions { get; }
    public int[] Indices { get; }

    /// <summary>Empty, or one for each position; so are all the others below.</summary>
    public Vector3[] Normals { get; init; } = [];
    public Vector4[] Tangents { get; init; } = [];

    /// <summary>V runs upwards.</summary>
    public Vector2[] Uv { get; init; } = [];
    public Vector2[] Uv2 { get; init; } = [];
    public Color[] Colors { get; init; } = [];

    public SubMesh[] SubMeshes { get; init; }
    public Bounds Bounds { get; init; }

    /// <summary>What the graphics device keeps for this mesh.</summary>
    internal object? DeviceData { get; set; }
}

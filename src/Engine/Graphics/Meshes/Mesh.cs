namespace Vantrel.Engine;

/// <summary>The triangles of a mesh that share a material: a range of <see cref="Mesh.Indices"/>.</summary>
public readonly record struct SubMesh(int Start, int Count);

/// <summary>
/// A node that moves part of a mesh. <see cref="InverseBindPose"/> transforms from the mesh's bind pose into the node's space.
/// </summary>
public readonly record struct Bone(string Name, Matrix4x4 InverseBindPose);

/// <summary>Indices of the four bones that move a vertex.</summary>
public readonly record struct BoneNumbers(ushort A, ushort B, ushort C, ushort D);

/// <summary>Offsets of a mesh's positions and normals, for another shape such as a closed eye or an open mouth.</summary>
public sealed record BlendShape(string Name, Vector3[] Positions)
{
    /// <summary>Empty, or one for each position.</summary>
    public Vector3[] Normals { get; init; } = [];
}

/// <summary>
/// Vertices and triangles. Front faces run clockwise seen from outside. The arrays stay readable: physics, damage and editors use them,
/// with or without a graphics device.
/// </summary>
public class Mesh : EngineObject, IDisposable
{
    private protected Bounds _bounds;

    public Mesh(Vector3[] positions, int[] indices)
    {
        Positions = positions;
        Indices = indices;
        SubMeshes = [new SubMesh(0, indices.Length)];
        _bounds = Bounds.Of(positions);
    }

    public Vector3[] Positions { get; }
    public int[] Indices { get; }

    /// <summary>One for each position, or empty. The same holds for all arrays down to <see cref="BoneWeights"/>.</summary>
    public Vector3[] Normals { get; init; } = [];
    public Vector4[] Tangents { get; init; } = [];

    /// <summary>Texture coordinates; V runs upwards.</summary>
    public Vector2[] Uv { get; init; } = [];
    public Vector2[] Uv2 { get; init; } = [];
    public Color[] Colors { get; init; } = [];

    /// <summary>The <see cref="Bones"/> that move each position, with their weights, which add up to 1.</summary>
    public BoneNumbers[] BoneNumbers { get; init; } = [];
    public Vector4[] BoneWeights { get; init; } = [];

    /// <summary>Empty for a rigid mesh.</summary>
    public Bone[] Bones { get; init; } = [];
    public BlendShape[] BlendShapes { get; init; } = [];

    public SubMesh[] SubMeshes { get; init; }

    /// <summary>Factor on the cost of the triangles in a <see cref="SceneBudget"/>.</summary>
    internal int CostFactor { get; init; } = 1;
    public Bounds Bounds { get => _bounds; init => _bounds = value; }

    /// <summary>The mesh's cost in a <see cref="SceneBudget"/>.</summary>
    internal long Cost => SubMeshes.Length - 1 + (long)CostFactor * Indices.Length / (3 * SceneBudget.Triangles);

    /// <summary>For each bone the bounds of the vertices that it moves, in the bind pose.</summary>
    internal Bounds[] BoneBounds => field ??= MeasureBones();

    /// <summary>The graphics device's data for this mesh.</summary>
    internal MeshResource? DeviceData { get; set; }

    /// <summary>Frees the mesh's GPU memory. If the mesh is only dropped, the memory is freed some time later.</summary>
    public void Dispose()
    {
        DeviceData?.Dispose();
        DeviceData = null;
        IsGone = true;
    }

    private Bounds[] MeasureBones()
    {
        Bounds[] boxes = [.. Bones.Select(static _ => Bounds.Empty)];
        for (int i = 0; i < BoneNumbers.Length; i++)
        {
            ReadOnlySpan<ushort> bones = [BoneNumbers[i].A, BoneNumbers[i].B, BoneNumbers[i].C, BoneNumbers[i].D];
            for (int k = 0; k < bones.Length; k++)
            {
                if (BoneWeights[i][k] > 0)
                    boxes[bones[k]] = boxes[bones[k]].Union(Positions[i]);
            }
        }

        return boxes;
    }
}

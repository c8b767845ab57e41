namespace Vantrel.Engine;

/// <summary>Triangles that share a material: a run of <see cref="Mesh.Indices"/>.</summary>
public readonly record struct SubMesh(int Start, int Count);

/// <summary>A node that moves part of a mesh. <see cref="InverseBindPose"/> takes a corner of the resting mesh into the node's space.</summary>
public readonly record struct Bone(string Name, Matrix4x4 InverseBindPose);

/// <summary>Numbers of the four bones that move a corner.</summary>
public readonly record struct BoneNumbers(ushort A, ushort B, ushort C, ushort D);

/// <summary>A second form of a mesh, as a way to go for each position and normal: a closed eye, an open mouth.</summary>
public sealed record BlendShape(string Name, Vector3[] Positions)
{
    /// <summary>Empty, or one for each position.</summary>
    public Vector3[] Normals { get; init; } = [];
}

/// <summary>
/// Corners and triangles. Front faces run clockwise seen from outside. The arrays are the readable copy:
/// physics, damage and editors use it, with or without a graphics card.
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

    /// <summary>Empty, or one for each position; so are all the others below.</summary>
    public Vector3[] Normals { get; init; } = [];
    public Vector4[] Tangents { get; init; } = [];

    /// <summary>V runs upwards.</summary>
    public Vector2[] Uv { get; init; } = [];
    public Vector2[] Uv2 { get; init; } = [];
    public Color[] Colors { get; init; } = [];

    /// <summary>Which of <see cref="Bones"/> move a position, and how much each: the four weights add up to 1.</summary>
    public BoneNumbers[] BoneNumbers { get; init; } = [];
    public Vector4[] BoneWeights { get; init; } = [];

    /// <summary>Empty for a stiff mesh.</summary>
    public Bone[] Bones { get; init; } = [];
    public BlendShape[] BlendShapes { get; init; } = [];

    public SubMesh[] SubMeshes { get; init; }

    /// <summary>How many times more than others it takes of a <see cref="SceneBudget"/>.</summary>
    internal int CostFactor { get; init; } = 1;
    public Bounds Bounds { get => _bounds; init => _bounds = value; }

    /// <summary>What it takes of a <see cref="SceneBudget"/> each time that it is shown or met.</summary>
    internal long Cost => SubMeshes.Length - 1 + (long)CostFactor * Indices.Length / (3 * SceneBudget.Triangles);

    /// <summary>For each bone the box around the resting corners that it moves.</summary>
    internal Bounds[] BoneBounds => field ??= MeasureBones();

    /// <summary>What the graphics device keeps for this mesh.</summary>
    internal MeshResource? DeviceData { get; set; }

    /// <summary>Frees it on the graphics card. Dropping a mesh does the same a little later.</summary>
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

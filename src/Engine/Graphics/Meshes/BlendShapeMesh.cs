namespace Vantrel.Engine;

/// <summary>
/// One figure's own copy of a mesh, with its blend shapes applied. The CPU does this, because faces are small and change seldom.
/// </summary>
internal sealed class BlendShapeMesh
{
    private readonly Mesh _source;
    private readonly float[] _shown;

    public BlendShapeMesh(Mesh source)
    {
        _source = source;
        _shown = new float[source.BlendShapes.Length];
        Mesh = new DynamicMesh(source.Positions.Length, source.Indices.Length)
        {
            Name = source.Name,
            Tangents = source.Tangents,
            Uv = source.Uv,
            Colors = source.Colors,
            Bones = source.Bones,
            BoneNumbers = source.BoneNumbers,
            BoneWeights = source.BoneWeights,
            SubMeshes = source.SubMeshes,
            Bounds = source.Bounds
        };
        source.Indices.CopyTo(Mesh.Indices, 0);
        Rest();
    }

    public DynamicMesh Mesh { get; }

    /// <summary>Applies the weights: one for each shape, or none at all. Does nothing if they have not changed.</summary>
    public void Take(ReadOnlySpan<float> weights)
    {
        if (weights.Length != _shown.Length || weights.SequenceEqual(_shown))
            return;

        weights.CopyTo(_shown);
        Rest();
        for (int shape = 0; shape < weights.Length; shape++)
        {
            if (weights[shape] == 0)
                continue;
            Add(_source.BlendShapes[shape].Positions, weights[shape], Mesh.Positions);
            Add(_source.BlendShapes[shape].Normals, weights[shape], Mesh.Normals);
        }

        Mesh.VerticesChanged(0, Mesh.Positions.Length);
    }

    private static void Add(Vector3[] ways, float weight, Vector3[] to)
    {
        for (int i = 0; i < ways.Length; i++)
            to[i] += ways[i] * weight;
    }

    private void Rest()
    {
        _source.Positions.CopyTo(Mesh.Positions, 0);
        _source.Normals.CopyTo(Mesh.Normals, 0);
    }
}

namespace Vantrel.Core;

/// <summary>A mesh that a part has made from its figures, waiting to be merged with its like.</summary>
public sealed class ProceduralMeshCache
{
    public int armor;
    public bool isIntermittent;
    public required Mesh mesh;
    public List<Material>? sharedMaterials;

    /// <summary>Where the mesh stands.</summary>
    public required Transform meshTRS;
    public required DIYRuntimeBindingData binding;
}

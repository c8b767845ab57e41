namespace Vantrel.Core;

/// <summary>A procedural mesh of a part, to be merged with similar ones.</summary>
public sealed class ProceduralMeshCache
{
    public int armor;
    public bool isIntermittent;
    public required Mesh mesh;
    public List<Material>? sharedMaterials;

    /// <summary>Transform of the mesh.</summary>
    public required Transform meshTRS;
    public required DIYRuntimeBindingData binding;
}

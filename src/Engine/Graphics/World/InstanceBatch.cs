namespace Vantrel.Engine;

/// <summary>Items with the same mesh and material, so that one command can draw many of them.</summary>
internal sealed class InstanceBatch(MaterialBinding binding, Mesh mesh, int subMesh, bool isSkinned)
{
    public MaterialBinding Binding => binding;
    public Mesh Mesh => mesh;
    public int SubMesh => subMesh;
    public bool IsSkinned => isSkinned;
    public int Users { get; set; }

    /// <summary>For the view that is being sorted: the pass that draws the batch, null if there is none.</summary>
    public PassBinding? Pass { get; set; }

    /// <summary>Whether the items are drawn one by one, the furthest first, in the view that is being sorted.</summary>
    public bool IsSorted { get; set; }
}

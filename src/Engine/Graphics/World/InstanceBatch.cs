namespace Vantrel.Engine;

/// <summary>Items that are the same mesh with the same material. However many there are, they are one command.</summary>
internal sealed class InstanceBatch(MaterialBinding binding, Mesh mesh, int subMesh, bool isSkinned)
{
    public MaterialBinding Binding => binding;
    public Mesh Mesh => mesh;
    public int SubMesh => subMesh;
    public bool IsSkinned => isSkinned;
    public int Users { get; set; }

    /// <summary>For the view that is being sorted: how it is drawn there, null if not at all.</summary>
    public PassBinding? Pass { get; set; }

    /// <summary>For the view that is being sorted: each of its items is drawn in its turn, the furthest first.</summary>
    public bool IsSorted { get; set; }
}

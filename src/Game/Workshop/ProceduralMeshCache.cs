using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>The model of a part that vehicles are built from.</summary>
public class DIYBaseReference : SceneComponent
{
    /// <summary>Copies that were made for this part alone. They go with it.</summary>
    [NotStored] public List<Material> ownedMaterials = [];

    protected override void OnRemoved() => AssetShaderManager.DestroyOwnedMaterials(ownedMaterials);
}

/// <summary>A part as it has been placed on a vehicle.</summary>
public sealed class DIYRuntimeBindingData
{
    public required SceneObject instanceObject;
    public required DIYBaseReference reference;
}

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

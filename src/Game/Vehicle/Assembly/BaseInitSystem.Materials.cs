using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

// What units and their parts are painted with.
public abstract partial class BaseInitSystem
{
    /// <summary>Copies that were made for this unit alone. They go with it.</summary>
    protected readonly List<Material> _ownedMaterials = [];

    /// <summary>Paint that takes camouflage and dirt.</summary>
    [NotForLua]
    public static Task ApplySRPMat(IEnumerable<CoreRPMatComponent>? coreRPMatComponents, IEnumerable<SceneComponent> meshRenderers, bool isSmoothness, List<Material> ownedMaterials) =>
        AssetShaderManager.AsyncApplySrpMat(coreRPMatComponents, meshRenderers, eCoreRPShaderType.VehicleCamouflage, isSmoothness, enableForParticles: false, ownedMaterials);

    [NotForLua]
    public static Task ApplyInteriorMat(IEnumerable<CoreRPMatComponent>? coreRPMatComponents, IEnumerable<SceneComponent> meshRenderers, bool isSmoothness, List<Material> ownedMaterials) =>
        AssetShaderManager.AsyncApplySrpMat(coreRPMatComponents, meshRenderers, eCoreRPShaderType.VehicleInterior, isSmoothness, enableForParticles: false, ownedMaterials);

    /// <summary>Plain materials, shared with everybody who has the same.</summary>
    [NotForLua]
    public static Task ApplySRPLitMat(IEnumerable<CoreRPMatComponent>? coreRPMatComponents, IEnumerable<SceneComponent> meshRenderers, bool isSmoothness) =>
        AssetShaderManager.AsyncApplySharedSrpMat(coreRPMatComponents, meshRenderers, eCoreRPShaderType.Lit, isSmoothness, enableForParticles: false);
}

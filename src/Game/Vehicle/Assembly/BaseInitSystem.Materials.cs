using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

// Materials of units and their parts.
public abstract partial class BaseInitSystem
{
    /// <summary>Copies that belong to this unit alone, and are disposed of with it.</summary>
    protected readonly List<Material> _ownedMaterials = [];

    /// <summary>Applies materials that can show camouflage and dirt.</summary>
    [NotForLua]
    public static Task ApplySRPMat(IEnumerable<CoreRPMatComponent>? coreRPMatComponents, IEnumerable<SceneComponent> meshRenderers, bool isSmoothness, List<Material> ownedMaterials) =>
        AssetShaderManager.AsyncApplySrpMat(coreRPMatComponents, meshRenderers, eCoreRPShaderType.VehicleCamouflage, isSmoothness, enableForParticles: false, ownedMaterials);

    [NotForLua]
    public static Task ApplyInteriorMat(IEnumerable<CoreRPMatComponent>? coreRPMatComponents, IEnumerable<SceneComponent> meshRenderers, bool isSmoothness, List<Material> ownedMaterials) =>
        AssetShaderManager.AsyncApplySrpMat(coreRPMatComponents, meshRenderers, eCoreRPShaderType.VehicleInterior, isSmoothness, enableForParticles: false, ownedMaterials);

    /// <summary>Applies plain materials, which several units share.</summary>
    [NotForLua]
    public static Task ApplySRPLitMat(IEnumerable<CoreRPMatComponent>? coreRPMatComponents, IEnumerable<SceneComponent> meshRenderers, bool isSmoothness) =>
        AssetShaderManager.AsyncApplySharedSrpMat(coreRPMatComponents, meshRenderers, eCoreRPShaderType.Lit, isSmoothness, enableForParticles: false);
}

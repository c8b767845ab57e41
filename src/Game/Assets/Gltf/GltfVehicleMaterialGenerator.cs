namespace Vantrel.Core.AssetSystem;

/// <summary>Gives imported models the material of vehicles, so that they take camouflage and dirt.</summary>
public sealed class GltfVehicleMaterialGenerator(Material sourceMaterial)
{
    /// <summary>The material of meshes that have none in their file.</summary>
    public Material DefaultMaterial => sourceMaterial;

    public Material GenerateMaterial(ImportedMaterial foreign)
    {
        var material = new Material(sourceMaterial) { Name = foreign.Name };
        material.Set(AssetShaderManager.BaseMapID, foreign.BaseMap);
        material.Set(AssetShaderManager.BaseColorID, foreign.BaseColor);
        material.Set(AssetShaderManager.BumpMapID, foreign.NormalMap);
        material.SetKeyword(AssetShaderManager.KeywordEnableNormal, foreign.NormalMap is not null);
        if (foreign.MetallicRoughness is { } surface)
            material.Set(AssetShaderManager.MaskMapID, GltfManager.Instance.GenerateMask(surface, foreign.Occlusion, foreign.Metallic, foreign.Roughness, foreign.OcclusionStrength));
        return material;
    }
}

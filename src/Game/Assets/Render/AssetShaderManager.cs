namespace Vantrel.Core.AssetSystem;

/// <summary>What a model is made of, as far as its shader is concerned.</summary>
public enum eCoreRPShaderType { VehicleCamouflage = 0, Transparency = 1, Lit = 2, Custom = 3, VehicleInterior = 4 }

/// <summary>
/// Gives models materials of the game's own: their pictures and colours stay, shader and switches become those that the
/// player's settings ask for.
/// </summary>
public static class AssetShaderManager
{
    public const string KeywordEnableNormal = "_ENABLE_NORMAL";

    private const int UploadPriority = 1;
    private const int HiddenShapes = 1 << SceneLayers.HitBoxLayer | 1 << SceneLayers.InternalHitBoxLayer;

    private static readonly ShaderProperty BaseMap = ShaderProperty.Id("_BaseMap"), BumpMap = ShaderProperty.Id("_BumpMap"), MaskMap = ShaderProperty.Id("_MaskMap");
    private static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor"), DefaultSmooth = ShaderProperty.Id("_DefaultSmooth");

    /// <summary>Each model gets copies of its own, so that its camouflage and dirt are its own as well.</summary>
    /// <param name="isSmoothness">False for things that must not shine.</param>
    public static async Task AsyncApplySrpMat(IEnumerable<MeshRenderer> renderers, eCoreRPShaderType shaderType, bool isSmoothness)
    {
        string target = TargetFor(shaderType);
        if (await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<Material>(target) is not { } pattern)
        {
            ResourceLog.Error($"Failed to resolve target material for shader type {shaderType}, skipping {target}");
            return;
        }

        var converted = new Dictionary<Material, Material>();
        foreach (MeshRenderer renderer in renderers)
        {
            if ((HiddenShapes >> renderer.Object.Layer & 1) == 0)
                renderer.Materials = [.. renderer.Materials.Select(ConvertOnce)];
        }

        Material ConvertOnce(Material source)
        {
            if (!converted.TryGetValue(source, out Material? copy))
                converted.Add(source, copy = Convert(source, pattern, isSmoothness));
            return copy;
        }
    }

    /// <summary>Whether the material's shader knows the switch, on or off.</summary>
    public static bool HasKeyword(Material material, string keyword) => material.Shader.Keywords.Contains(keyword);

    private static string TargetFor(eCoreRPShaderType type) => type switch
    {
        eCoreRPShaderType.Transparency => "transparent.mat",
        eCoreRPShaderType.Lit => "lit.mat",
        eCoreRPShaderType.VehicleInterior => "vehicleinterior.mat",
        _ => CommonDataManager.Instance.GetRPNGraphic().vehicleShader switch
        {
            EVehicleShader.UnLit => "unlit.mat",
            EVehicleShader.SimpleLit => "vehiclesimplelit.mat",
            _ => "vehiclelit.mat"
        }
    };

    private static Material Convert(Material source, Material pattern, bool isSmoothness)
    {
        var copy = new Material(pattern) { Name = source.Name };
        copy.Set(BaseMap, source.GetTexture(BaseMap));
        copy.Set(BaseColor, source.Has(BaseColor) ? source.GetColor(BaseColor) : Color.White);
        if (source.GetTexture(MaskMap) is { } mask)
            copy.Set(MaskMap, mask);
        if (!isSmoothness)
            copy.Set(DefaultSmooth, 0);

        Texture? normals = source.GetTexture(BumpMap);
        copy.Set(BumpMap, normals);

        // They start on their way now, and not when the model is first seen: it would be white for some frames.
        UploadQueue uploads = SceneHost.Current.Service<RenderPipeline>().Device.Uploads;
        foreach (ShaderProperty picture in (ShaderProperty[])[BaseMap, MaskMap, BumpMap])
        {
            if (copy.GetTexture(picture) is { } texture)
                uploads.Add(texture, UploadPriority);
        }

        if (HasKeyword(copy, KeywordEnableNormal))
            copy.SetKeyword(KeywordEnableNormal, normals is not null);
        return copy;
    }
}

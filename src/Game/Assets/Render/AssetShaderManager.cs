namespace Vantrel.Core.AssetSystem;

/// <summary>The type of a model's material, which decides its shader.</summary>
public enum eCoreRPShaderType { VehicleCamouflage = 0, Transparency = 1, Lit = 2, Custom = 3, VehicleInterior = 4 }

/// <summary>Replaces a shader by name. The materials stay as they are otherwise.</summary>
public sealed class ShaderNameRemapping
{
    public string originShaderName = "";
    public Shader? targetShader;
}

/// <summary>Converts materials of models to shaders that suit the game's renderer and the player's settings.</summary>
public sealed partial class AssetShaderManager : IManager<AssetShaderManager>
{
    public const string KeywordEnableNormal = "_ENABLE_NORMAL";

    public static readonly ShaderProperty BaseMapID = ShaderProperty.Id("_BaseMap"), BumpMapID = ShaderProperty.Id("_BumpMap"), MaskMapID = ShaderProperty.Id("_MaskMap");
    public static readonly ShaderProperty BaseColorID = ShaderProperty.Id("_BaseColor"), SmoothnessID = ShaderProperty.Id("_Smoothness");
    public static readonly ShaderProperty MainTexID = ShaderProperty.Id("_MainTex"), MainColorID = ShaderProperty.Id("_Color");

    public List<ShaderNameRemapping> shaderNameRemappings = [];

    private readonly Dictionary<Material, Material> _globalInstanceMatMap = [];

    /// <summary>Converts a model's materials into copies of its own, so that camouflage and dirt do not affect other models.</summary>
    /// <param name="coreRPMatComponents">Define the materials that are not of the default type.</param>
    /// <param name="isSmoothness">False for surfaces that must not shine.</param>
    /// <param name="ownedMaterials">Receives the copies, for <see cref="DestroyOwnedMaterials"/>.</param>
    public static Task AsyncApplySrpMat(IEnumerable<CoreRPMatComponent>? coreRPMatComponents, IEnumerable<SceneComponent?> renderers,
        eCoreRPShaderType defaultShaderType, bool isSmoothness, bool enableForParticles, List<Material> ownedMaterials) =>
        Apply(new Conversion(ParamsOf(coreRPMatComponents), defaultShaderType, isSmoothness), renderers, enableForParticles, [], ownedMaterials);

    /// <summary>Converts materials into copies that models share. Callers must not destroy them.</summary>
    public static Task AsyncApplySharedSrpMat(IEnumerable<CoreRPMatComponent>? coreRPMatComponents, IEnumerable<SceneComponent?> renderers,
        eCoreRPShaderType defaultShaderType, bool isSmoothness, bool enableForParticles) =>
        Apply(new Conversion(ParamsOf(coreRPMatComponents), defaultShaderType, isSmoothness), renderers, enableForParticles, Instance._globalInstanceMatMap, null);

    public static void DestroyOwnedMaterials(List<Material> ownedMaterials)
    {
        foreach (Material? material in ownedMaterials)
            material?.Dispose();
        ownedMaterials.Clear();
    }

    /// <summary>Whether the material's shader has the keyword, on or off.</summary>
    public static bool HasKeyword(Material material, string keyword) => material.Shader.Keywords.Contains(keyword);

    public static Shader? GetOverrideShader(string shaderName) => Instance.shaderNameRemappings.Find(known => known.originShaderName == shaderName)?.targetShader;

    /// <summary>Clears the shared copies, so that later conversions use the current settings. Existing models keep their materials.</summary>
    public static void Clear() => Instance._globalInstanceMatMap.Clear();

    public static Task<Material?> GetDefaultTargetMaterial(eCoreRPShaderType type)
    {
        string? path = type switch
        {
            eCoreRPShaderType.Transparency => "transparent.mat",
            eCoreRPShaderType.Lit => "lit.mat",
            eCoreRPShaderType.VehicleInterior => "vehicleinterior.mat",
            eCoreRPShaderType.VehicleCamouflage or eCoreRPShaderType.Custom => CommonDataManager.Instance.GetRPNGraphic().vehicleShader switch
            {
                EVehicleShader.UnLit => "unlit.mat",
                EVehicleShader.SimpleLit => "vehiclesimplelit.mat",
                _ => "vehiclelit.mat"
            },
            _ => null
        };
        return path is null ? Task.FromResult<Material?>(null) : ShaderMaterialManager.Instance.AsyncLoadCacheMaterial(path);
    }

    private static async Task Apply(
        Conversion conversion, IEnumerable<SceneComponent?> renderers, bool enableForParticles, Dictionary<Material, Material> copies, List<Material>? owned)
    {
        foreach (SceneComponent? renderer in renderers.ToArray())
        {
            if (!renderer.Exists())
                continue;

            (renderer as MeshRenderer)?.RenderingLayers = 1;
            (renderer as SkinnedMeshRenderer)?.RenderingLayers = 1;
            if (renderer is ParticleSystem or TrailRenderer && !enableForParticles || (RayUtil.ArmourMask >> renderer.Object.Layer & 1) != 0)
                continue;

            Material[] slots = MaterialSlots.Of(renderer);
            for (int i = 0; i < slots.Length; i++)
            {
                // Skip missing materials: a file may refer to one that no package contains.
                if (slots[i] is not { } source)
                    continue;

                if (!copies.TryGetValue(source, out Material? copy))
                {
                    copy = GetOverrideShader(source.Shader.Name) is { } other ? new Material(source) { Shader = other } : await conversion.Convert(source);
                    copy.Name = "";
                    copies.TryAdd(source, copy);
                    owned?.Add(copy);
                }

                slots[i] = copy;
            }

            if (slots.Length > 0 && renderer.Exists())
                MaterialSlots.Set(renderer, slots);
        }
    }

    /// <summary>If several components define a material, the first one wins.</summary>
    private static Dictionary<Material, CoreRPMatParam> ParamsOf(IEnumerable<CoreRPMatComponent>? components)
    {
        var all = new Dictionary<Material, CoreRPMatParam>();
        foreach (CoreRPMatComponent? component in components ?? [])
        {
            if (component is null)
                continue;

            if (component.isComponentBased)
            {
                IReadOnlyList<Material> slots = component.Object.Get<MeshRenderer>()?.Materials ?? [];
                foreach (IndexCoreRPMatParam param in component.indexCoreRPMatParams)
                    Add(slots.ElementAtOrDefault(param.index), param);
            }
            else if (component.arrayCoreRPMatParams is { } linked)
            {
                foreach (ArrayCoreRPMatParam param in linked)
                    Add(param.linkedMaterial, param);
            }
            else
            {
                GameLog.Info(LogModule.Resource, "CoreRPMatData is missing.");
            }
        }

        return all;

        void Add(Material? material, CoreRPMatParam param)
        {
            if (material is not null)
                all.TryAdd(material, param);
        }
    }
}

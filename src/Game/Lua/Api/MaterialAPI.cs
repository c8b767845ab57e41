using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>What surfaces look like.</summary>
[LuaApi]
public static class MaterialAPI
{
    /// <summary>Loads the material of a MaterialConfig. There is none if it cannot be loaded.</summary>
    /// <param name="guid">GUID of the MaterialConfig.</param>
    public static async Task<Material?> GetMaterial(string guid) =>
        ConfigManager.Instance.GetMemoryData(guid, nameof(MaterialConfig)) is { } package && package.LoadConfig() is MaterialConfig config
            ? await package.LoadAssetAsync<Material>(config.material.GetFileName())
            : null;

    /// <summary>Covers an object and all below it with a material.</summary>
    public static void SetMaterial(SceneObject target, Material material)
    {
        foreach (MeshRenderer renderer in target.Collect<MeshRenderer>(inactive: true))
            renderer.Material = material;
    }
}

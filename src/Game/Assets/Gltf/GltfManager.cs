using System.Runtime.CompilerServices;

namespace Vantrel.Core.AssetSystem;

/// <summary>Imports glTF models, and gives them the materials of vehicles.</summary>
public sealed class GltfManager : IManager<GltfManager>
{
    private const string SourceMaterial = "vehiclelit.mat", MergeShader = "mergegltfmask.shader";

    private static readonly ShaderProperty MetallicRoughnessMapId = ShaderProperty.Id("_MetallicRoughness"), OcclusionMapId = ShaderProperty.Id("_Occlusion");
    private static readonly ShaderProperty MetallicFactorId = ShaderProperty.Id("_MetallicFactor"), RoughnessFactorId = ShaderProperty.Id("_RoughnessFactor");
    private static readonly ShaderProperty AOFactorId = ShaderProperty.Id("_AOFactor");

    /// <summary>
    /// The imports, keyed by the identity of their buffer, not its content. An import without references is garbage-collected, also on the
    /// GPU: a player who edits his model creates a new import each time he saves it.
    /// </summary>
    private readonly ConditionalWeakTable<byte[], WeakReference<Task<GltfImport?>>> _gltfImportMap = [];
    private readonly ConditionalWeakTable<Texture, RenderTexture> _metallicRoughnessMaskMap = [];
    private readonly ConditionalWeakTable<byte[], ModelRefusedException> _refusals = [];

    /// <summary>Keeps the latest import from being garbage-collected: the part that will show it may request it later.</summary>
    private Task<GltfImport?>? _latestImport;
    private Material? _mergeMaskMaterial;
    private Task? _materialReady;

    /// <summary>Creates the materials of imported models. Null until an import has loaded the game's own material and shader.</summary>
    public GltfVehicleMaterialGenerator? generator { get; private set; }

    /// <summary>Imports a model. Null if that fails; the log has the reason.</summary>
    /// <param name="glb">The content of a .glb file.</param>
    /// <param name="mostPixels">Limit for the model's memory; see <see cref="ModelImporter.Read"/>.</param>
    public Task<GltfImport?> AsyncImport(byte[] glb, long mostPixels = ModelImporter.MaxMemory)
    {
        if (!_gltfImportMap.TryGetValue(glb, out WeakReference<Task<GltfImport?>>? known) || !known.TryGetTarget(out Task<GltfImport?>? import) || import.IsFaulted)
            _gltfImportMap.AddOrUpdate(glb, new WeakReference<Task<GltfImport?>>(import = LoadGltfAsync(glb, mostPixels)));
        return _latestImport = import;
    }

    /// <summary>Memory of what was read of a refused model, counted as <see cref="ImportedModel.Pixels"/>. 0 for others.</summary>
    public long GetRefusedPixels(byte[] glb) => _refusals.TryGetValue(glb, out ModelRefusedException? refusal) ? refusal.Pixels : 0;

    /// <summary>Text key of the message for a player whose model could not be imported. The text names the file.</summary>
    public string GetRefusalKey(byte[]? glb) => glb is null || !_refusals.TryGetValue(glb, out ModelRefusedException? refusal) ? "ModelNotTaken"
        : ModelImporter.IsTooDetailed(refusal) ? "ModelTooDetailed"
        : ModelImporter.IsCompressed(refusal) ? "ModelCompressed"
        : ModelImporter.HasTooLargePictures(refusal) ? "ModelPicturesTooLarge"
        : "ModelNotTaken";

    /// <summary>
    /// Merges the two maps of glTF into the one mask that vehicle shaders read. A map that was merged before keeps its first mask.
    /// </summary>
    public Texture GenerateMask(Texture metallicRoughness, Texture? occlusion, float metallicFactor, float roughnessFactor, float occlusionFactor)
    {
        if (_metallicRoughnessMaskMap.TryGetValue(metallicRoughness, out RenderTexture? known))
            return known;

        Material merge = _mergeMaskMaterial ?? throw new InvalidOperationException("Masks are merged only during an import.");
        merge.Set(MetallicRoughnessMapId, metallicRoughness);
        merge.Set(OcclusionMapId, occlusion);
        merge.Set(MetallicFactorId, metallicFactor);
        merge.Set(RoughnessFactorId, roughnessFactor);
        merge.Set(AOFactorId, occlusionFactor);

        var mask = new RenderTexture(new TextureInfo(metallicRoughness.Width, metallicRoughness.Height, PixelFormat.Rgba8), depth: null) { Name = "glTF mask", FromBundle = true };
        _metallicRoughnessMaskMap.Add(metallicRoughness, mask);
        TextureUtil.Paint(mask, merge);
        return mask;
    }

    /// <summary>Disposes of all imports, also of those that are still loading.</summary>
    public async Task AsyncClear()
    {
        Task<GltfImport?>[] imports = [.. _gltfImportMap.Select(static known => known.Value.TryGetTarget(out Task<GltfImport?>? import) ? import : null).OfType<Task<GltfImport?>>()];
        _gltfImportMap.Clear();
        _latestImport = null;
        foreach (Task<GltfImport?> import in imports)
        {
            // Ignore the exception of a failed import: its caller has already received it.
            await ((Task)import).ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);
            if (import.IsCompletedSuccessfully)
                (await import)?.Dispose();
        }

        // Keep the masks of imports that have begun during the wait: their textures still exist.
        foreach ((Texture map, RenderTexture mask) in _metallicRoughnessMaskMap.Where(static pair => pair.Key.IsGone).ToArray())
        {
            mask.Dispose();
            _metallicRoughnessMaskMap.Remove(map);
        }
    }

    protected override void OnRemoved()
    {
        foreach ((_, RenderTexture mask) in _metallicRoughnessMaskMap)
            mask.Dispose();
        base.OnRemoved();
    }

    private async Task AsyncLoadMaterial()
    {
        Material? source = await SimpleResourceManager.Instance.LoadAssetAsync<Material>(SourceMaterial);
        Shader? merge = await SimpleResourceManager.Instance.LoadAssetAsync<Shader>(MergeShader);
        if (source is null)
            ResourceLog.Error("GltfManager: failed to load source material " + SourceMaterial);
        else if (merge is null)
            ResourceLog.Error("GltfManager: failed to load merge shader " + MergeShader);
        else
            (_mergeMaskMaterial, generator) = (new Material(merge), new GltfVehicleMaterialGenerator(source));
    }

    private async Task<GltfImport?> LoadGltfAsync(byte[] glb, long mostPixels)
    {
        await (_materialReady ??= AsyncLoadMaterial());
        if (generator is null)
        {
            ResourceLog.Error("GltfManager: generator is null, abort gltf import (source material/merge shader missing)");
            return null;
        }

        try
        {
            return new GltfImport(await Work.Run(() => ModelImporter.Read(glb, mostPixels), "importing a model"), generator);
        }
        catch (ModelRefusedException e)
        {
            ResourceLog.Error($"A model cannot be imported: {e.Message}");
            _refusals.AddOrUpdate(glb, e);
            return null;
        }
    }
}

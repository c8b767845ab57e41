namespace Vantrel.Core;

public struct VehicleCamoManagerConfig
{
    public BaseInitSystem? Vehicle;
}

/// <summary>
/// Paints a unit: camouflage pattern, dirt, and a mask of worn paint.
/// Tracks and wheels of ground vehicles are painted only if the player's settings say so.
/// </summary>
public sealed class VehicleCamoManager : GameComponent<VehicleCamoManagerConfig>
{
    private const string KeywordEnableCamo = "_KEYWORD_ENABLE_CAMO";
    private const string KeywordEnableCamoColorTex = "_KEYWORD_ENABLE_CAMO_COLOR_TEX";
    private const string KeywordEnableDirt = "_KEYWORDENABLEDIRT";

    private static readonly ShaderProperty BoolEnableCamoColorTex = ShaderProperty.Id("_BoolEnableCamoColorTex");
    private static readonly ShaderProperty Lerp = ShaderProperty.Id("_Lerp"), PaintMask = ShaderProperty.Id("_PaintMask"), HasPaintMask = ShaderProperty.Id("_HasPaintMask");
    private static readonly ShaderProperty DirtRange = ShaderProperty.Id("_DirtRange"), DirtTex = ShaderProperty.Id("_DirtTex");

    private readonly HashSet<Material> _materials = [];

    // The materials that support dirt, camouflage, and a camouflage texture in full colour.
    private readonly List<Material> _dirtyMaterials = [], _camoMaterials = [], _camoColorMaterials = [];

    /// <summary>Renderers of unpainted running gear. They get materials of their own before the hull is painted.</summary>
    private readonly Queue<MeshRenderer> _nonCamoMeshes = [];
    private string _choiceKey = "";
    private bool _isInitialized, _paintsWheels;

    /// <summary>Repeats the last painting.</summary>
    private Action? _paintAgain;

    /// <summary>Dirt of the unit's paint, from 0 to 1.</summary>
    public float defaultDirtyIntensity { get; private set; }

    /// <summary>Dirt that is visible now: that of the paint, and what the vehicle has collected while driving.</summary>
    public float ShownDirt { get; private set; }

    private BaseInitSystem _vehicle => Config.Vehicle!;

    /// <summary>Whether a material can show camouflage.</summary>
    public static bool IsPaint(Material material) => AssetShaderManager.HasKeyword(material, KeywordEnableCamo);

    /// <summary>Whether this component paints patterns on the material.</summary>
    public bool IsCamouflaged(Material material) => _camoMaterials.Contains(material);

    private static bool PaintsWheels => CommonDataManager.Instance.GetMiscSetting().isWheelOnCamo.ToBool();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, ApplySettings);
    }

    /// <summary>Collects the materials that can be painted, unless that is done already.</summary>
    public void EnsureInitialized()
    {
        if (_isInitialized)
            return;

        (_isInitialized, _paintsWheels) = (true, PaintsWheels);
        _choiceKey = _vehicle.ChoiceKey;
        foreach (MeshRenderer renderer in RenderersToPaint())
        {
            if (renderer.Exists() && (RayUtil.ArmourMask >> renderer.Object.Layer & 1) == 0)
                _materials.UnionWith(renderer.Materials);
        }

        _dirtyMaterials.AddRange(_materials.Where(static material => AssetShaderManager.HasKeyword(material, KeywordEnableDirt)));
        _camoMaterials.AddRange(_materials.Where(IsPaint));
        _camoColorMaterials.AddRange(_materials.Where(static material => AssetShaderManager.HasKeyword(material, KeywordEnableCamoColorTex)));
    }

    /// <param name="season">Decides which kind of dirt and which of the player's own colours are used.</param>
    /// <param name="camouflage">Null for the unit's own paint.</param>
    /// <param name="maskTexGuid">Texture of the places where paint has worn off; empty for the model's own.</param>
    /// <param name="dirtyIntensity">From 0 to 1, like <paramref name="camoIntensity"/>.</param>
    /// <param name="camoIntensity">How much the pattern covers of the paint beneath.</param>
    /// <param name="camoMaskColors">Colours in place of the pattern's own.</param>
    public void ApplyCamoData(
        MapData.Season season, CamouflageData? camouflage, string maskTexGuid, float dirtyIntensity, float camoIntensity, List<VehicleCamoMaskColor>? camoMaskColors)
    {
        _paintAgain = () => ApplyCamoData(season, camouflage, maskTexGuid, dirtyIntensity, camoIntensity, camoMaskColors);
        defaultDirtyIntensity = dirtyIntensity;
        RefreshDirty(season, dirtyIntensity);
        RefreshCamo(season, camouflage, camoIntensity, camoMaskColors);
        RefreshMask(maskTexGuid);
    }

    public void RefreshDirty(MapData.Season season, float dirtyIntensity)
    {
        ShownDirt = dirtyIntensity;
        bool isDirty = dirtyIntensity > 0;
        if (isDirty)
            IsolatedNonCamoMeshes();

        StaticResourcesReferences? shared = StaticResourcesReferences.Instance;
        Texture? dirt = season switch
        {
            MapData.Season.Summer => shared?.sandDirtTex,
            MapData.Season.Winter => shared?.snowDirtTex,
            _ => shared?.dirtTex
        };
        foreach (Material material in _dirtyMaterials)
        {
            material.SetKeyword(KeywordEnableDirt, isDirty);
            if (!isDirty)
            {
                // Compile the shader in advance, since the vehicle may become dirty while it drives.
                SceneHost.Current.Service<RenderPipeline>().Prewarm(material, KeywordEnableDirt);
                continue;
            }

            material.Set(DirtRange, dirtyIntensity);
            material.Set(DirtTex, dirt);
        }
    }

    public void RefreshCamo(MapData.Season season, CamouflageData? camouflage, float camoIntensity, List<VehicleCamoMaskColor>? camoMaskColors)
    {
        if (camouflage is not null)
            IsolatedNonCamoMeshes();

        foreach (Material material in _camoMaterials)
        {
            material.SetKeyword(KeywordEnableCamo, camouflage is not null);
            if (camouflage is null)
                continue;

            camouflage.SetMaterial(_choiceKey, season, material, camoMaskColors);
            material.Set(Lerp, camoIntensity);
        }

        bool isPicture = camouflage?.texType == CamouflageData.TexType.RGBTex;
        foreach (Material material in _camoColorMaterials)
        {
            material.SetKeyword(KeywordEnableCamoColorTex, isPicture);
            material.Set(BoolEnableCamoColorTex, isPicture ? 1 : 0);
        }
    }

    /// <summary>Replaces the model's mask of worn paint, or restores it if the guid is empty. A mask from a file must already be loaded.</summary>
    public void RefreshMask(string maskTexGuid)
    {
        Texture? mask = MaskTextureManager.Instance.GetMaskTextureByGUID(maskTexGuid)?.maskTexture;
        foreach (Material material in _camoMaterials)
        {
            material.Set(PaintMask, mask);
            material.Set(HasPaintMask, mask is null ? 0 : 1);
        }
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        ClearMaterials();
        _choiceKey = "";
        _paintsWheels = false;
        _paintAgain = null;
        defaultDirtyIntensity = ShownDirt = 0;
    }

    private void ClearMaterials()
    {
        _materials.Clear();
        _dirtyMaterials.Clear();
        _camoMaterials.Clear();
        _camoColorMaterials.Clear();
        _nonCamoMeshes.Clear();
        _isInitialized = false;
    }

    private void ApplySettings()
    {
        if (!_isInitialized || _paintsWheels == PaintsWheels)
            return;

        // Resets the paint first: wheels that are no longer painted get copies of the hull's materials as they are now.
        RefreshDirty(default, dirtyIntensity: 0);
        RefreshCamo(default, camouflage: null, camoIntensity: 0, camoMaskColors: null);
        RefreshMask("");
        ClearMaterials();
        EnsureInitialized();
        _paintAgain?.Invoke();
    }

    private List<MeshRenderer> RenderersToPaint()
    {
        if (_vehicle is FlightInitSystem aircraft)
            return [.. aircraft.flightComponents.meshRenders];

        if (_vehicle is not VehicleInitSystem { referenceManager: { } parts } vehicle)
            return _vehicle.Object.Collect<MeshRenderer>();

        List<MeshRenderer> renderers = [.. parts.renderers];
        if (_paintsWheels)
            return renderers;

        var runningGear = new List<MeshRenderer>();
        foreach (SceneObject? part in (SceneObject?[])[parts.VehicleDynamics, parts.LeftTrack, parts.RightTrack, .. SteeredWheels(vehicle)])
            part?.Collect(runningGear, inactive: true);
        foreach (MeshRenderer renderer in runningGear.Distinct())
        {
            renderers.Remove(renderer);
            _nonCamoMeshes.Enqueue(renderer);
        }

        return renderers;
    }

    private static IEnumerable<SceneObject> SteeredWheels(VehicleInitSystem vehicle) =>
        vehicle.CurEngineParam.steerableWheels.SelectMany(static steerable => steerable.wheels)
            .Select(name => vehicle.InstanceMesh!.Transform.Find(name)?.Object).OfType<SceneObject>();

    /// <summary>Gives unpainted running gear copies of its current materials, so that painting the hull does not affect it.</summary>
    private void IsolatedNonCamoMeshes()
    {
        var copies = new Dictionary<Material, Material>();
        while (_nonCamoMeshes.TryDequeue(out MeshRenderer? renderer))
        {
            if (renderer.Exists())
                renderer.Materials = [.. renderer.Materials.Select(CopyOnce)];
        }

        Material CopyOnce(Material source)
        {
            if (!copies.TryGetValue(source, out Material? copy))
                copies.Add(source, copy = new Material(source));
            return copy;
        }
    }
}

namespace Vantrel.Core;

/// <summary>Assets and tuning of the sea.</summary>
[StoredName("WaterCatalog")]
public sealed class WaterCatalog : RecordAsset
{
    public const string BundleName = "watercatalog.asset";

    public WaterTuning tuning = new();
    public Material? surfaceMaterial;

    /// <summary>Slopes of the smallest waves as a flipbook: the depth is time.</summary>
    public Texture? chopFlipbook;
    public Texture? foamTexture, normalTexture;

    // Effects of ships.
    public Material? fxTrailMaterial, sprayMaterial, mistMaterial, fxWakeLineAddMaterial, fxWakeLineSubMaterial;
    public Texture? fxFoamTexture, fxFoamRamp;

    /// <summary>Names of shaders.</summary>
    public string dynamicShader = "", stampShader = "", underwaterShader = "";
    public Texture? causticsTexture;
    public Material? bubbleMaterial, lightShaftMaterial;

    /// <summary>The wake of torpedoes and wading vehicles: U runs along it, V across.</summary>
    public Texture? trailStampTexture;
}

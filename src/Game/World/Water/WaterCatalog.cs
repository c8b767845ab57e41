namespace Vantrel.Core;

/// <summary>Everything that the sea is drawn with.</summary>
[StoredName("WaterCatalog")]
public sealed class WaterCatalog : RecordAsset
{
    public const string BundleName = "watercatalog.asset";

    public WaterTuning tuning = new();
    public Material? surfaceMaterial;

    /// <summary>Slopes of the smallest waves; its depth is time.</summary>
    public Texture? chopFlipbook;
    public Texture? foamTexture, normalTexture;

    // What ships leave behind.
    public Material? fxTrailMaterial, sprayMaterial, mistMaterial, fxWakeLineAddMaterial, fxWakeLineSubMaterial;
    public Texture? fxFoamTexture, fxFoamRamp;

    /// <summary>Names of shaders.</summary>
    public string dynamicShader = "", stampShader = "", underwaterShader = "";
    public Texture? causticsTexture;
    public Material? bubbleMaterial, lightShaftMaterial;

    /// <summary>The wake of torpedoes and wading vehicles: U runs along it, V across.</summary>
    public Texture? trailStampTexture;
}

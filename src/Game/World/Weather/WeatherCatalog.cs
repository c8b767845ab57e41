namespace Vantrel.Core;

/// <summary>A cloud variant and its bundle.</summary>
public struct CloudVariantEntry
{
    public string name, bundle;

    /// <summary>Whether the variant overrides the weather's height and thickness of the clouds.</summary>
    public bool useLayerGeometry;
    public float layerBottomM, layerThicknessM;
}

/// <summary>Assets and settings of the weather. Shaders are referred to by name.</summary>
[StoredName("WeatherCatalog")]
public sealed class WeatherCatalog : RecordAsset
{
    public const string BundleName = "weathercatalog.asset";

    /// <summary>The kinds of weather, in the order of <see cref="WeatherAPI"/>.</summary>
    public List<WeatherProfile?> profiles = [];
    public SkyLightingProfile lighting = new();
    public List<CloudVariantEntry> cloudVariants = [];
    public Material? skyMaterial;
    public Texture? blueNoise;
    public string cloudShadowApplyShader = "";
    public Texture? rainTexture, snowTexture;
    public string precipitationShader = "";
    public Texture? surfaceWeatherTexture;
    public SoundEventRef rainLoopEvent, windLoopEvent, ambienceLoopEvent, thunderEvent;
    public string skyLutShader = "", cloudFieldShader = "", cloudPanoramaShader = "", atmosphereShader = "", volumetricsShader = "";
    public string cloudsDirectShader = "", lensEffectsShader = "", cloudApplyShader = "";

    /// <returns>The first profile if the weather has none of its own; null if that is missing, too.</returns>
    public WeatherProfile? Get(WeatherAPI weather)
    {
        if (profiles.ElementAtOrDefault((int)weather) is { } profile)
            return profile;

        GameLog.Error(LogModule.Resource, $"WeatherCatalog has no profile for {weather}, falling back to ClearSky");
        return profiles.FirstOrDefault();
    }

    public bool TryGetVariant(string? name, out CloudVariantEntry entry)
    {
        int at = string.IsNullOrEmpty(name) ? -1 : cloudVariants.FindIndex(variant => variant.name == name);
        entry = at < 0 ? default : cloudVariants[at];
        return at >= 0;
    }
}

/*
 * Holds the settings of one kind of weather and copies them into a WeatherState.
 * WeatherBlendComponent calls WriteTo first, then picks variants by a salt and passes them to
 * ApplyVariant and ApplyUpperVariant, which may replace the heights just written; in the reverse
 * order WriteTo would overwrite them. The choice keeps no state here: the same salt, names and
 * mode give the same variant.
 */
namespace Vantrel.Core;

/// <summary>How a weather chooses one of its cloud variants when it begins.</summary>
public enum ECloudVariantPick { Primary = 0, RandomPerChange = 1, Sequence = 2 }

/// <summary>One kind of weather. Heights are metres above the sea; <see cref="WeatherState"/> explains the values.</summary>
public sealed class WeatherProfile
{
    public float skyExposure = 1, mieStrength = 1;
    public Color skyTint = Color.White;

    /// <summary>
    /// WeatherGradient counts the sky as overcast from a coverage above 0.5: 0.75 gives 2 * 0.75 -
    /// 1 = 0.5, while the default of 0.3 gives 0.
    /// </summary>
    public float cloudCoverage = 0.3f, cloudDensity = 1, cloudType = 0.5f, cloudBaseHeight = 2000, cloudThickness = 3000;
    public float cloudErosion = 0.4f, cloudAmbientFloor = 0.02f;

    /// <summary>Name of the main deck's variant in the catalogue. If it and the pool are empty, the built-in one is used.</summary>
    public string cloudVariant = "";
    public List<string> cloudVariantPool = [];
    public ECloudVariantPick cloudVariantPick;
    public float cirrusAlpha = 0.4f;

    /// <summary>Name of the upper layer's variant. If it and the pool are empty, there is none.</summary>
    public string upperVariant = "";
    public List<string> upperVariantPool = [];
    public ECloudVariantPick upperVariantPick;
    public float altoCoverage = 0.5f, altoBaseHeight = 4200, altoThickness = 800;

    public float fogDensity = 0.002f, fogHeightFalloff = 0.2f, fogHeight;
    /// <summary>
    /// Second layer of fog. With its default density of 0 it adds nothing to the sum of both that
    /// WeatherGradient uses.
    /// </summary>
    public float fogDensity2, fogHeightFalloff2 = 0.2f, fogHeight2;
    public float fogStartDistance, fogMaxOpacity = 1, fogColorBlend = 0.5f;
    public float volSunShare = 0.45f, volAnisotropy = 0.6f;

    public float rain, snow, wetnessTarget, snowTarget;
    public Vector2 windDirection = new(1, -1);
    public float windSpeed = 0.25f, windTurbulence = 0.25f;
    public bool lightning;

    /// <summary>Seconds between strikes. Only the mean of the two values counts.</summary>
    public Vector2 lightningIntervalRange = new(4, 12);
    /// <summary>
    /// The first value multiplies the direct light's intensity on top of the dimming by clouds: at
    /// full coverage, 1 leaves 0.28 of it.
    /// </summary>
    public float directIntensityMul = 1, ambientIntensityMul = 1, shadowStrength = 1;

    /// <summary>Duration of the transition to this weather.</summary>
    public float transitionSeconds = 20;
    /// <summary>
    /// WeatherAudioComponent scales the rain by the precipitation factor, but sends the wind as it
    /// is.
    /// </summary>
    public float audioRain, audioWind = 0.2f;

    public int VariantCount => Count(cloudVariant, cloudVariantPool);

    public string? PickVariant(int salt) => Pick(cloudVariant, cloudVariantPool, cloudVariantPick, salt);
    public string? PickUpperVariant(int salt) => Pick(upperVariant, upperVariantPool, upperVariantPick, salt);

    public static int Count(string? primary, IReadOnlyList<string> pool) => pool.Count + (string.IsNullOrEmpty(primary) ? 0 : 1);

    public static string? Pick(string? primary, IReadOnlyList<string> pool, ECloudVariantPick pick, int salt)
    {
        int count = Count(primary, pool);
        if (count == 0)
            return null;

        // Index 0 is the primary if there is one, and the pool follows. With a primary and two
        // names in the pool, Sequence turns a salt of -7 into 7 % 3 = 1, the pool's first. The
        // salt is widened to long because Math.Abs throws for int.MinValue.
        int index = (int)(pick switch
        {
            ECloudVariantPick.Sequence => Math.Abs((long)salt),
            ECloudVariantPick.RandomPerChange => Hash(salt),
            _ => 0
        } % count);
        return string.IsNullOrEmpty(primary) ? pool[index] : index == 0 ? primary : pool[index - 1];
    }

    /// <summary>Hash of a number; never negative.</summary>
    public static int Hash(int x)
    {
        uint h = unchecked((uint)x * 0x9E3779B1);
        h = unchecked((h ^ h >> 15) * 0x85EBCA77);
        // & binds tighter than ^, so bit 31 is cleared first, and h >> 13 has at most 19 bits and
        // cannot set it again. Pick relies on this, as a negative remainder would be no valid
        // index.
        return (int)(h & 0x7FFFFFFF ^ h >> 13);
    }

    /// <summary>Sets the variant of the main deck, and its height if the variant has one.</summary>
    public static void ApplyVariant(ref WeatherState state, string? name, WeatherCatalog? catalog)
    {
        // The name is stored even if the catalogue lacks it; the heights in the state then stay as
        // they are.
        state.cloudVariant = NameOrNone(name);
        if (catalog is not null && catalog.TryGetVariant(name, out CloudVariantEntry entry) && entry.useLayerGeometry)
            (state.cloudBaseHeight, state.cloudThickness) = (entry.layerBottomM, entry.layerThicknessM);
    }

    public static void ApplyUpperVariant(ref WeatherState state, string? name, WeatherCatalog? catalog)
    {
        state.upperVariant = NameOrNone(name);
        if (catalog is not null && catalog.TryGetVariant(name, out CloudVariantEntry entry) && entry.useLayerGeometry)
            (state.altoBaseHeight, state.altoThickness) = (entry.layerBottomM, entry.layerThicknessM);
    }

    /// <summary>
    /// Ignores the pools: the primary names stand until ApplyVariant and ApplyUpperVariant replace
    /// them. A setting added to the profile reaches the state only if it is copied here.
    /// </summary>
    public void WriteTo(ref WeatherState state)
    {
        (state.skyExposure, state.mieStrength, state.skyTint) = (skyExposure, mieStrength, skyTint);
        (state.cloudCoverage, state.cloudDensity, state.cloudType) = (cloudCoverage, cloudDensity, cloudType);
        (state.cloudBaseHeight, state.cloudThickness) = (cloudBaseHeight, cloudThickness);
        (state.cloudErosion, state.cloudAmbientFloor, state.cirrusAlpha) = (cloudErosion, cloudAmbientFloor, cirrusAlpha);
        (state.cloudVariant, state.upperVariant) = (NameOrNone(cloudVariant), NameOrNone(upperVariant));
        (state.altoCoverage, state.altoBaseHeight, state.altoThickness) = (altoCoverage, altoBaseHeight, altoThickness);
        (state.fogDensity, state.fogHeightFalloff, state.fogHeight) = (fogDensity, fogHeightFalloff, fogHeight);
        (state.fogDensity2, state.fogHeightFalloff2, state.fogHeight2) = (fogDensity2, fogHeightFalloff2, fogHeight2);
        (state.fogStartDistance, state.fogMaxOpacity, state.fogColorBlend) = (fogStartDistance, fogMaxOpacity, fogColorBlend);
        (state.volSunShare, state.volAnisotropy) = (volSunShare, volAnisotropy);
        (state.rain, state.snow, state.wetnessTarget, state.snowTarget) = (rain, snow, wetnessTarget, snowTarget);
        (state.windDirection, state.windSpeed, state.windTurbulence) = (WeatherState.Heading(windDirection, Vector2.UnitX), windSpeed, windTurbulence);
        // Strikes per second: 4 and 12 have a mean of 8, which gives 0.125. The lower bound of 0.5
        // s caps the rate at 2 and keeps a range of zeros from dividing by zero.
        state.lightningRate = lightning ? 1 / MathF.Max((lightningIntervalRange.X + lightningIntervalRange.Y) / 2, 0.5f) : 0;
        (state.directIntensityMul, state.ambientIntensityMul, state.shadowStrength) = (directIntensityMul, ambientIntensityMul, shadowStrength);
        (state.audioRain, state.audioWind) = (audioRain, audioWind);
    }

    /// <summary>
    /// Makes null the one mark for no variant, so that an empty name and a missing one look the
    /// same in the state.
    /// </summary>
    private static string? NameOrNone(string? name) => string.IsNullOrEmpty(name) ? null : name;
}

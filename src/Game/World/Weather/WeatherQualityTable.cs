/*
 * Builds ten presets by copying a struct and changing some of its fields, and hands out one by
 * level. A change to M1 also reaches M2 to M4 and P0 to P4, unless they override it. Static fields
 * are initialised in the order of the text, so a tier must stand below the one it builds on, and
 * the two lists below all tiers; otherwise they would copy zeros.
 */
using static Vantrel.Core.EWeatherCloudRenderer;

namespace Vantrel.Core;

/// <summary>The five tiers of the sky's quality, for phones and for desktops. All but the lowest for phones are defined by their differences from another.</summary>
public static class WeatherQualityTable
{
    /// <summary>
    /// Fields left out are false or 0, so this tier has no cloud shadow, atmosphere pass, shafts or
    /// lens effects.
    /// </summary>
    private static readonly WeatherQualityTier M0 = new()
    {
        skyViewWidth = 96,
        skyViewHeight = 54,
        skyViewInterval = 2,
        cloudRenderer = Layered,
        panoramaWidth = 512,
        panoramaCycleFrames = 8,
        cirrus = true,
        panoramaFastReproject = true,
        lensFieldScale = 0.25f,
        reflectionSize = 64,
        reflectionInterval = 8,
        particleScale = 0.3f,
        stars = true
    };

    private static readonly WeatherQualityTier M1 = Clouds(M0, Layered, width: 768, frames: 6, steps: 0, lightSteps: 0) with
    {
        skyViewInterval = 1,
        panoramaFastReproject = false,
        surfaceWeather = true,
        precipitationDetail = true,
        reflectionSize = 128,
        particleScale = 0.5f,
        galaxy = true
    };

    /// <summary>
    /// Evaluated from the inside out, with the initialiser last, so that its values win over those
    /// of the helpers. M3 and M4 inherit the flags of Air from here.
    /// </summary>
    private static readonly WeatherQualityTier M2 = Shafts(Air(Clouds(M1, VolumetricPanorama, 768, 32, 32, 4)), steps: 8, scale: 0.25f) with
    {
        skyViewWidth = 192,
        skyViewHeight = 108,
        lensEffects = true,
        particleScale = 0.7f
    };

    private static readonly WeatherQualityTier M3 = Shafts(Clouds(M2, VolumetricPanorama, 1024, 24, 48, 4), 12, 0.25f) with { particleScale = 0.85f };
    private static readonly WeatherQualityTier M4 = Shafts(Clouds(M3, VolumetricPanorama, 1024, 16, 64, 5), 16, 0.25f) with { lensFieldScale = 0.5f, particleScale = 1 };

    /// <summary>
    /// Starts from M1, not M4, so it has neither the atmosphere pass nor shafts, and
    /// ReadsSceneDepth is false.
    /// </summary>
    private static readonly WeatherQualityTier P0 = Clouds(M1, Layered, 1024, 4, 0, 0) with
    {
        skyViewWidth = 192,
        skyViewHeight = 108,
        lensEffects = true,
        lensFieldScale = 0.5f,
        reflectionInterval = 4,
        particleScale = 0.4f
    };

    private static readonly WeatherQualityTier P1 = Air(Clouds(P0, VolumetricPanorama, 1024, 16, 48, 5)) with { particleScale = 0.6f };
    private static readonly WeatherQualityTier P2 = Shafts(Clouds(P1, VolumetricPanorama, 1536, 12, 64, 6), 16, 0.5f) with { particleScale = 0.85f };
    private static readonly WeatherQualityTier P3 = Shafts(Clouds(P2, VolumetricDirect, 1024, 24, 96, 6), 24, 0.5f) with { reflectionSize = 256, particleScale = 1 };
    private static readonly WeatherQualityTier P4 = Shafts(Clouds(P3, VolumetricDirect, 1024, 24, 128, 8), 32, 0.5f);

    public static readonly IReadOnlyList<WeatherQualityTier> Mobile = [M0, M1, M2, M3, M4], Pc = [P0, P1, P2, P3, P4];

    /// <param name="isOpenGLES3">Whether the device uses OpenGL ES 3, which cannot ray-march clouds.</param>
    public static WeatherQualityTier Get(int level, bool mobile, bool isOpenGLES3 = false)
    {
        // Levels out of range take the nearest tier: 7 gives index 4, and -1 gives 0. Pc.Count
        // bounds both lists, so they must stay equally long.
        WeatherQualityTier tier = (mobile ? Mobile : Pc)[Math.Clamp(level, 0, Pc.Count - 1)];
        // The tier is a copy of the struct, so the caps leave the table as it is.
        if (mobile && isOpenGLES3)
            ApplyOpenGLFeatureCaps(ref tier);
        return tier;
    }

    public static void ApplyOpenGLFeatureCaps(ref WeatherQualityTier tier)
    {
        // M4, for example, becomes Layered without marching steps but keeps its panorama width of
        // 1024, cloud shadow and shafts, so ReadsSceneDepth stays true.
        if (tier.cloudRenderer is VolumetricPanorama or VolumetricDirect)
            (tier.cloudRenderer, tier.cloudSteps, tier.cloudLightSteps) = (Layered, 0, 0);
    }

    private static WeatherQualityTier Clouds(WeatherQualityTier tier, EWeatherCloudRenderer renderer, int width, int frames, int steps, int lightSteps) =>
        tier with { cloudRenderer = renderer, panoramaWidth = width, panoramaCycleFrames = frames, cloudSteps = steps, cloudLightSteps = lightSteps };

    private static WeatherQualityTier Air(WeatherQualityTier tier) =>
        tier with { cloudShadow = true, atmospherePass = true, aerialPerspective = true, softPrecipitation = true };

    private static WeatherQualityTier Shafts(WeatherQualityTier tier, int steps, float scale) =>
        tier with { volumetrics = true, volumetricsSteps = steps, volumetricsScale = scale };
}

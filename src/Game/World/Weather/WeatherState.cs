namespace Vantrel.Core;

/// <summary>The present weather: first the values blended from profiles, then those derived from them, the clock and the camera.</summary>
public struct WeatherState
{
    /// <summary>Factor from <see cref="windSpeed"/> to metres per second.</summary>
    public const float WindSpeedScale = 22;

    // Fractions of a blend: rain that ends has stopped after the first; rain that begins starts after the second.
    public const float PrecipitationStopShare = 0.35f, PrecipitationStartDelay = 0.4f;

    /// <summary>Minimum height and thickness of a cloud deck, in metres.</summary>
    public const float MinCloudHeight = 200;

    public float skyExposure;

    /// <summary>How hazy the air is.</summary>
    public float mieStrength;

    /// <summary>Multiplies the light of the sky.</summary>
    public Color skyTint;

    /// <summary>From 0 to 1, like <see cref="cloudType"/>, which goes from flat sheets to towers.</summary>
    public float cloudCoverage;
    public float cloudDensity, cloudType, cloudBaseHeight, cloudThickness;

    /// <summary>Erosion of the edges, and ambient light in the darkest parts of the clouds.</summary>
    public float cloudErosion, cloudAmbientFloor;
    public string? cloudVariant;
    public float cirrusAlpha;
    public string? upperVariant;

    /// <summary>0.5 shows the upper layer as it was made; less clears it, more closes it.</summary>
    public float altoCoverage;
    public float altoBaseHeight, altoThickness;

    /// <summary>Two layers of fog: density per kilometre, falloff per 100 m of height, and the height at which the falloff begins.</summary>
    public float fogDensity, fogHeightFalloff, fogHeight, fogDensity2, fogHeightFalloff2, fogHeight2;

    /// <summary>Start distance, maximum opacity, and the influence of the sky's colours behind the fog.</summary>
    public float fogStartDistance, fogMaxOpacity, fogColorBlend;

    /// <summary>Strength of the shafts of light, and how close they stay to the sun.</summary>
    public float volSunShare, volAnisotropy;

    /// <summary>Precipitation, and wet and snow on surfaces; from 0 to 1.</summary>
    public float rain, snow, wetnessTarget, snowTarget;

    /// <summary>Horizontal unit vector (x, z) towards which the wind blows.</summary>
    public Vector2 windDirection;
    public float windSpeed, windTurbulence;

    /// <summary>Strikes a second.</summary>
    public float lightningRate;
    public float directIntensityMul, ambientIntensityMul, shadowStrength;
    public float audioRain, audioWind;

    /// <summary>Directions towards sun and moon.</summary>
    public Vector3 sunDirection, moonDirection;
    public float solarElevation, lunarElevation;

    /// <summary>0 for a new moon, 0.5 for a full one.</summary>
    public float moonPhase;
    public Quaternion starsRotation;

    /// <summary>From 0 by day to 1 in full night.</summary>
    public float nightFactor;

    /// <summary>Linear light: irradiance of level ground by the sky, the addition at night, and irradiance of the top of the clouds.</summary>
    public Vector3 ambientSky, probeFloor, deckTopIrradiance;
    public double elapsedSeconds;
    public float dayFraction;

    public float cameraAltitudeKm;

    /// <summary>Whether the camera is close below the clouds, inside or above them.</summary>
    public bool cameraInCloudLayer;
    public float cloudInsideFactor;
    public bool cameraAboveCloudLayer;

    /// <summary>Fades from 1 below the clouds to 0 above their base.</summary>
    public float precipitationFactor;

    /// <summary>How far the clouds have drifted.</summary>
    public float cloudWindOffsetKm;

    /// <summary>Incremented when the player's view changes to another camera.</summary>
    public int cameraEpoch;

    /// <summary>1 at a strike, fading to 0.</summary>
    public float lightningFlash;
    public Vector3 lightningDirection;
    public float lightningDistance;
    public int lightningStrikeCount;
    public SkyGradientKeyframe gradient;

    public readonly float WindMetresPerSecond => windSpeed * WindSpeedScale;

    /// <summary>In metres per second.</summary>
    public readonly Vector3 Wind => new Vector3(windDirection.X, 0, windDirection.Y) * WindMetresPerSecond;
    public readonly float Precipitation => MathF.Max(rain, snow);
    public readonly float CloudBaseKm => MathF.Max(cloudBaseHeight, MinCloudHeight) * 0.001f;
    public readonly float CloudThicknessKm => MathF.Max(cloudThickness, MinCloudHeight) * 0.001f;

    /// <summary>Interpolates the values from profiles, and leaves the rest of the result unchanged. The result may be one of the inputs.</summary>
    public static void LerpProfile(in WeatherState a, in WeatherState b, float progress, ref WeatherState result)
    {
        float s = SmoothStep01(progress);
        result.skyExposure = Blend(a.skyExposure, b.skyExposure);
        result.mieStrength = Blend(a.mieStrength, b.mieStrength);
        result.skyTint = Color.Lerp(a.skyTint, b.skyTint, s);
        result.cloudCoverage = Blend(a.cloudCoverage, b.cloudCoverage);
        result.cloudDensity = Blend(a.cloudDensity, b.cloudDensity);
        result.cloudType = Blend(a.cloudType, b.cloudType);
        result.cloudBaseHeight = Blend(a.cloudBaseHeight, b.cloudBaseHeight);
        result.cloudThickness = Blend(a.cloudThickness, b.cloudThickness);
        result.cloudErosion = Blend(a.cloudErosion, b.cloudErosion);
        result.cloudAmbientFloor = Blend(a.cloudAmbientFloor, b.cloudAmbientFloor);
        result.cloudVariant = s < 0.5f ? a.cloudVariant : b.cloudVariant;
        result.cirrusAlpha = Blend(a.cirrusAlpha, b.cirrusAlpha);
        result.upperVariant = s < 0.5f ? a.upperVariant : b.upperVariant;
        result.altoCoverage = Blend(a.altoCoverage, b.altoCoverage);
        result.altoBaseHeight = Blend(a.altoBaseHeight, b.altoBaseHeight);
        result.altoThickness = Blend(a.altoThickness, b.altoThickness);
        result.fogDensity = Blend(a.fogDensity, b.fogDensity);
        result.fogHeightFalloff = Blend(a.fogHeightFalloff, b.fogHeightFalloff);
        result.fogHeight = Blend(a.fogHeight, b.fogHeight);
        result.fogDensity2 = Blend(a.fogDensity2, b.fogDensity2);
        result.fogHeightFalloff2 = Blend(a.fogHeightFalloff2, b.fogHeightFalloff2);
        result.fogHeight2 = Blend(a.fogHeight2, b.fogHeight2);
        result.fogStartDistance = Blend(a.fogStartDistance, b.fogStartDistance);
        result.fogMaxOpacity = Blend(a.fogMaxOpacity, b.fogMaxOpacity);
        result.fogColorBlend = Blend(a.fogColorBlend, b.fogColorBlend);
        result.volSunShare = Blend(a.volSunShare, b.volSunShare);
        result.volAnisotropy = Blend(a.volAnisotropy, b.volAnisotropy);
        result.rain = LerpPrecipitation(a.rain, b.rain, progress);
        result.snow = LerpPrecipitation(a.snow, b.snow, progress);
        result.wetnessTarget = Blend(a.wetnessTarget, b.wetnessTarget);
        result.snowTarget = Blend(a.snowTarget, b.snowTarget);
        result.windDirection = Heading(Vector2.Lerp(a.windDirection, b.windDirection, s), b.windDirection);
        result.windSpeed = Blend(a.windSpeed, b.windSpeed);
        result.windTurbulence = Blend(a.windTurbulence, b.windTurbulence);
        result.lightningRate = Blend(a.lightningRate, b.lightningRate);
        result.directIntensityMul = Blend(a.directIntensityMul, b.directIntensityMul);
        result.ambientIntensityMul = Blend(a.ambientIntensityMul, b.ambientIntensityMul);
        result.shadowStrength = Blend(a.shadowStrength, b.shadowStrength);
        result.audioRain = LerpPrecipitation(a.audioRain, b.audioRain, progress);
        result.audioWind = Blend(a.audioWind, b.audioWind);

        float Blend(float from, float to) => float.Lerp(from, to, s);
    }

    /// <summary>Interpolates rain or snow. It stops early and starts late, so that none falls from a blue sky.</summary>
    public static float LerpPrecipitation(float from, float to, float progress) => float.Lerp(from, to,
        SmoothStep01(from > to ? progress / PrecipitationStopShare : (progress - PrecipitationStartDelay) / (1 - PrecipitationStartDelay)));

    public static float SmoothStep01(float x) => Smoothing.SmoothStep(x);

    internal static Vector2 Heading(Vector2 vector, Vector2 otherwise) => vector.LengthSquared() > 1e-6f ? Vector2.Normalize(vector) : otherwise;
}

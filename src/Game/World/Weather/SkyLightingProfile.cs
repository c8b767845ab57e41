namespace Vantrel.Core;

/// <summary>Constants of the sky for all weather. Elevations are degrees above the horizon; colours are linear light.</summary>
public sealed class SkyLightingProfile
{
    public float planetRadiusKm = PlanetFrame.DefaultGroundRadiusKm, atmosphereThicknessKm = PlanetFrame.DefaultAtmosphereThicknessKm, seaLevelY;
    public float latitude = 45, longitude, utcOffsetHours;

    public AnimationCurve sunIntensityByElevation = new([new(-12, 0), new(-2, 0.02f), new(4, 0.3f), new(15, 0.75f), new(40, 0.97f), new(90, 1)]);
    public float sunIntensity = 3;
    public Color sunColor = new(1, 0.98f, 0.94f);
    public float sunAngularRadiusDeg = 0.6f;

    public AnimationCurve moonIntensityByElevation = new([new(-6, 0), new(5, 0.6f), new(30, 1), new(90, 1)]);
    public float moonIntensity = 0.55f;
    public Color moonColor = new(0.62f, 0.72f, 1);
    public float moonAngularRadiusDeg = 0.55f, moonDiscIntensity = 1.5f, moonGlow = 0.3f, moonSkyScale = 1;
    public float skyRadianceScale = 3;

    /// <summary>The sun's elevations at which night begins and is complete.</summary>
    public float nightStartElevation = -2, nightFullElevation = -12;
    public float groundAlbedo = 0.3f;

    /// <summary>Minimum light of the sky at night, and how strongly the clouds glow with it.</summary>
    public Color nightSkyFloor = new(0.17f, 0.22f, 0.34f);
    public float nightDeckGlow = 0.6f;

    /// <summary>Multiplies the density of the renderer's own fog, which serves where a tier has no atmosphere.</summary>
    public float queltFogDensityScale = 1;
    public float fogInscatter = 1, aerialPerspective = 1, volumetricsMaxDistance = 1500;

    public float cloudMultiScatter = 0.6f, cloudAmbientScale = 1.35f, cloudShadowStrength = 0.55f, weatherMapVariation = 0.8f;
    public float cloudSkylight = 0.5f, cloudSkylightFalloff = 0.3f;

    /// <summary>Scud: torn clouds below a deck with rain or snow.</summary>
    public float precipScudDepth = 0.25f, precipScudStrength = 1;

    /// <summary>Kilometres a second at a wind speed of 1.</summary>
    public float cloudWindSpeedScale = 0.01f;
}

using System.Runtime.CompilerServices;

namespace Vantrel.Core;

/// <summary>Shader globals of the weather. Those made by <see cref="Id"/> are named "_Orvel" and the field's name; shaders of packages rely on that.</summary>
public static class WeatherShaderIds
{
    public const string KeywordStars = "_ORVEL_STARS";
    public const string KeywordPanoramaPatch = "_ORVEL_PANORAMA_PATCH";
    public const string KeywordSurfaceWeather = "_ORVEL_SURFACE_WEATHER";

    /// <summary>Textures of the sky's material.</summary>
    public static readonly ShaderProperty MatCirrusTex = ShaderProperty.Id("_CirrusTex"), MatCloudDetail2DTex = ShaderProperty.Id("_CloudDetail2DTex");

    /// <summary>1 if surfaces apply the weather's fog and cloud shadows themselves.</summary>
    public static readonly ShaderProperty SurfacesInAir = Id();

    /// <summary>The wind that plants sway in, in m/s.</summary>
    public static readonly ShaderProperty PlantWind = ShaderProperty.Id("_Wind");

    // Sun, moon, the clear sky, and the weather in general.
    public static readonly ShaderProperty
        Planet = Id(), SunDirection = Id(), MoonDirection = Id(), SunRadiance = Id(), MoonRadiance = Id(), SkyParams = Id(), SkyTint = Id(),
        Time = Id(), MoonParams = Id(), StarsRotation = Id(), MoonFrame = Id(), Wind = Id(), Wetness = Id(), LightningFlash = Id(),
        SkySun = Id(), SkyMoon = Id(), SkyLight = Id(), GradZenith = Id(), GradZenithTrans = Id(), GradHorizon = Id(), GradHorizonSun = Id(),
        GradParams = Id(), SunHalo = Id(), CameraPos = Id();

    // The shape of the clouds and their light.
    public static readonly ShaderProperty
        CloudLayer = Id(), CloudShape = Id(), CloudWind = Id(), CloudLight = Id(), CloudLightDir = Id(), CloudMarch = Id(),
        CloudPaletteSun = Id(), CloudPaletteShadow = Id(), CloudFieldParams = Id(), CloudAerial = Id(), Cirrus = Id(), UpperLayer = Id(),
        UpperParams = Id(), UpperFeature = Id(), UpperCoverage = Id(), UpperBase = Id(), UpperGradients = Id(), CirrusTex = Id(),
        CloudDetail2D = Id(), CloudBaseNoise = Id(), CloudDetailNoise = Id(), CloudCurl = Id(), BlueNoise = Id(), BlueNoiseSize = Id();

    // The field of clouds, their shadow, and the work on the panorama.
    public static readonly ShaderProperty
        CloudMode = Id(), CloudField = Id(), CloudFieldAux = Id(), CloudFieldGen = Id(), CloudFieldGen2 = Id(),
        CloudShadowGen = Id(), CloudShadow = Id(), CloudShadowParams = Id(), CloudShadowApply = Id(), PanoramaBlurSrc = Id(),
        PanoramaBlurParams = Id(), PanoramaAccum = Id();

    // The look of the main deck.
    public static readonly ShaderProperty
        VarCoverage = Id(), VarBase = Id(), VarStructure = Id(), VarDetail = Id(), VarBaseWarp = Id(), VarDetailWarp = Id(), VarGradients = Id(),
        VarParams = Id(), VarFeature = Id(), VarFeature2 = Id(), VarIntensity = Id(), VarWarp = Id(), VarTexel = Id(), VarAtten = Id(),
        VarLight = Id();

    // The panorama.
    public static readonly ShaderProperty
        CloudPanoramaA = Id(), CloudPanoramaB = Id(), CloudPanoramaPatchA = Id(), CloudPanoramaPatchB = Id(), CloudPanoramaParams = Id(),
        CloudPanoramaOriginA = Id(), CloudPanoramaOriginB = Id(), CloudPanoramaGen = Id(), CloudPanoramaGenOrigin = Id(),
        CloudPanoramaLayout = Id(), CloudCamera = Id(), CloudSkylight = Id(), CloudScud = Id();

    // Clouds that are marched every frame.
    public static readonly ShaderProperty
        CloudsDirectParams = Id(), CloudsPrevViewProj = Id(), CloudsLow = Id(), CloudsDepth = Id(), CloudsHistory = Id(), CloudsDirect = Id(),
        CloudNear = Id(), CloudNearAux = Id(), CloudNearPrev = Id(), CloudNearAuxPrev = Id(), CloudNearParams = Id(), CloudNearGen = Id(),
        CloudLightCache = Id(), CloudLightCacheParams = Id(), CloudLightCacheGrid = Id(), CloudLightCacheGen = Id();

    // Air and lens.
    public static readonly ShaderProperty
        Fog = Id(), Fog2 = Id(), FogParams = Id(), VolumetricsParams = Id(), VolumetricsReady = Id(), CloudsDirectReady = Id(),
        BuiltinFog = Id(), WaterPlane = Id(), SkyFloor = Id(), LensParams = Id(), LensSource = Id(), LensField = Id(), LensDrops = Id(),
        SkyViewLutTexel = Id(), VolumetricsSize = Id(), VolumetricsLow = Id(), Volumetrics = Id(), VolumetricsHistory = Id(),
        VolumetricsTemporal = Id(), VolumetricsPrevViewProj = Id();

    // Lookup tables and textures.
    public static readonly ShaderProperty
        TransmittanceLut = Id(), MultiScatLut = Id(), SkyViewLut = Id(), SkyViewMoonLut = Id(), SurfaceWeatherTex = Id();

    // Light for effects.
    public static readonly ShaderProperty
        VfxAmbient = Id(), VfxLight = Id(), VfxLightDir = Id();

    private static ShaderProperty Id([CallerMemberName] string field = "") => ShaderProperty.Id("_Orvel" + field);
}

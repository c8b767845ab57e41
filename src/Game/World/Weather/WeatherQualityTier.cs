namespace Vantrel.Core;

public enum EWeatherCloudRenderer
{
    None = 0,
    /// <summary>A few flat layers, rendered into a panorama.</summary>
    Layered = 1,
    /// <summary>Ray-marched into a panorama that is updated in strips.</summary>
    VolumetricPanorama = 2,
    /// <summary>Ray-marched for every frame.</summary>
    VolumetricDirect = 3
}

/// <summary>Quality settings of sky and weather.</summary>
public record struct WeatherQualityTier
{
    public int skyViewWidth, skyViewHeight;

    /// <summary>Frames between two updates of the sky-view LUT.</summary>
    public int skyViewInterval;
    public EWeatherCloudRenderer cloudRenderer;
    public int panoramaWidth, panoramaCycleFrames;

    /// <summary>Ray-marching steps through the clouds, and from there towards the light.</summary>
    public int cloudSteps, cloudLightSteps;
    public bool cloudShadow, cirrus, panoramaFastReproject;

    /// <summary>Whether there are shafts of light.</summary>
    public bool volumetrics;
    public int volumetricsSteps;
    public float volumetricsScale;
    public bool atmospherePass, aerialPerspective;

    /// <summary>Whether drops and flakes settle on the lens.</summary>
    public bool lensEffects;
    public float lensFieldScale;

    /// <summary>Whether surfaces get wet and snowy.</summary>
    public bool surfaceWeather;
    public bool precipitationDetail, softPrecipitation;
    public int reflectionSize;
    public float reflectionInterval;

    /// <summary>Fraction of the rain and snow particles that is emitted.</summary>
    public float particleScale;
    public bool stars, galaxy;

    public readonly bool ReadsSceneDepth => atmospherePass || cloudShadow || volumetrics || softPrecipitation || cloudRenderer == EWeatherCloudRenderer.VolumetricDirect;
}

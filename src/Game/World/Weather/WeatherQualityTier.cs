namespace Vantrel.Core;

public enum EWeatherCloudRenderer
{
    None = 0,
    /// <summary>A few flat slices, into a panorama.</summary>
    Layered = 1,
    /// <summary>Marched through, into a panorama that is renewed strip by strip.</summary>
    VolumetricPanorama = 2,
    /// <summary>Marched through for every frame.</summary>
    VolumetricDirect = 3
}

/// <summary>How much effort sky and weather are worth.</summary>
public record struct WeatherQualityTier
{
    public int skyViewWidth, skyViewHeight;

    /// <summary>Frames between two pictures of the clear sky.</summary>
    public int skyViewInterval;
    public EWeatherCloudRenderer cloudRenderer;
    public int panoramaWidth, panoramaCycleFrames;

    /// <summary>Through the clouds, and from there towards the light.</summary>
    public int cloudSteps, cloudLightSteps;
    public bool cloudShadow, cirrus, panoramaFastReproject;

    /// <summary>Shafts of light.</summary>
    public bool volumetrics;
    public int volumetricsSteps;
    public float volumetricsScale;
    public bool atmospherePass, aerialPerspective;

    /// <summary>Drops and flakes on the lens.</summary>
    public bool lensEffects;
    public float lensFieldScale;

    /// <summary>Things get wet and snowy.</summary>
    public bool surfaceWeather;
    public bool precipitationDetail, softPrecipitation;
    public int reflectionSize;
    public float reflectionInterval;

    /// <summary>The share of drops and flakes that fall.</summary>
    public float particleScale;
    public bool stars, galaxy;

    public readonly bool ReadsSceneDepth => atmospherePass || cloudShadow || volumetrics || softPrecipitation || cloudRenderer == EWeatherCloudRenderer.VolumetricDirect;
}

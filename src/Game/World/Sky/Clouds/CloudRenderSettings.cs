namespace Vantrel.Core;

/// <summary>The figures that the passes of the clouds and their shaders agree on.</summary>
public static class CloudRenderSettings
{
    // The map of where clouds stand.
    public const int FieldSize = 512, FieldDriftRefreshFrames = 8;
    public const float FieldSizeKm = 24, FieldSeed = 0.37f;

    /// <summary>The share of a look's own extinction that is drawn, and the extinction that the deck's density is measured in.</summary>
    public const float VariantExtinctionScale = 0.35f, DeckExtinctionPerKm = 48;

    // Their shadow on the ground.
    public const int ShadowMapSize = 512, ShadowRefreshFrames = 15, ShadowSteps = 8;
    public const float ShadowMapSizeM = 16000;

    // The camera counts as inside between these shares of the deck, from its base and from its top, with a soft edge.
    public const float LayerEvalBottom = 0.35f, LayerEvalTop = 0.2f, LayerFadeKm = 0.3f;

    // The panorama: the share of its rows that lie below the horizon, seen from below and from above the deck.
    public const float PanoramaSplitBelow = 0.04f, PanoramaSplitAbove = 0.5f;

    /// <summary>Directions that lean less than this from the vertical are taken from the patch, where the panorama would pinch.</summary>
    public const float PanoramaPatchThreshold = 0.2f;
    public const int PanoramaBlendFrames = 8, PanoramaMinCycleFrames = 4, PanoramaDirectCycleMul = 4;
    public const float PanoramaFastCameraSpeed = 40, PanoramaTeleportDistance = 2500, PanoramaHistoryWeight = 0.8f;

    // Marching for every frame begins so far below the deck, and ends so far below it.
    public const float DirectPromoteBelowKm = 0.3f, DirectDemoteBelowKm = 0.6f;
    public const int DirectBlendFrames = 30;
    public const float DirectHistoryBlend = 0.92f, VolumetricsHistoryBlend = 0.9f, JitterStrength = 1, MaxMarchDistanceKm = 60;

    // How much cloud lies towards the light, around the camera.
    public const int LightCacheSize = 32, LightCacheSlices = 12;
    public const float LightCacheSizeKm = 6;

    // The mist around a camera inside the deck.
    public const int NearWidth = 64, NearHeight = 32;
    public const float NearHistoryWeight = 0.6f;

    /// <summary>A pass that has not run for so many frames gives its textures back.</summary>
    public const int IdleReleaseFrames = 600;

    public const float AerialFadeKm = 45, HorizonFadeY = -0.01f, GroundBounce = 0.35f, SunScale = 1.5f;
    public const float CirrusAltitudeKm = 9, CirrusTilingPerKm = 0.012f;
}

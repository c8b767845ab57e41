namespace Vantrel.Core;

/// <summary>Constants for the rendering of clouds.</summary>
public static class CloudRenderSettings
{
    // The cloud field: a map of the coverage.
    public const int FieldSize = 512, FieldDriftRefreshFrames = 8;
    public const float FieldSizeKm = 24, FieldSeed = 0.37f;

    /// <summary>Drawn fraction of a variant's own extinction, and the unit of the deck's extinction in the shaders.</summary>
    public const float VariantExtinctionScale = 0.35f, DeckExtinctionPerKm = 48;

    // The cloud shadow map.
    public const int ShadowMapSize = 512, ShadowRefreshFrames = 15, ShadowSteps = 8;
    public const float ShadowMapSizeM = 16000;

    // These fractions of the cloud layer, at its base and at its top, do not count as inside the clouds. The transition is soft.
    public const float LayerEvalBottom = 0.35f, LayerEvalTop = 0.2f, LayerFadeKm = 0.3f;

    // The panorama: the share of its rows that lie below the horizon, seen from below and from above the deck.
    public const float PanoramaSplitBelow = 0.04f, PanoramaSplitAbove = 0.5f;

    /// <summary>Directions closer than this to the pole of the patch are sampled from the patch, as the panorama is distorted there.</summary>
    public const float PanoramaPatchThreshold = 0.2f;
    public const int PanoramaBlendFrames = 8, PanoramaMinCycleFrames = 4, PanoramaDirectCycleMul = 4;
    public const float PanoramaFastCameraSpeed = 40, PanoramaTeleportDistance = 2500, PanoramaHistoryWeight = 0.8f;

    // Distances below the deck at which direct marching begins and ends.
    public const float DirectPromoteBelowKm = 0.3f, DirectDemoteBelowKm = 0.6f;
    public const int DirectBlendFrames = 30;
    public const float DirectHistoryBlend = 0.92f, VolumetricsHistoryBlend = 0.9f, JitterStrength = 1, MaxMarchDistanceKm = 60;

    // The light cache: optical depth towards the light, around the camera.
    public const int LightCacheSize = 32, LightCacheSlices = 12;
    public const float LightCacheSizeKm = 6;

    // The low-resolution picture of the mist around a camera inside the deck.
    public const int NearWidth = 64, NearHeight = 32;
    public const float NearHistoryWeight = 0.6f;

    /// <summary>Idle frames after which an optional pass frees its textures.</summary>
    public const int IdleReleaseFrames = 600;

    public const float AerialFadeKm = 45, HorizonFadeY = -0.01f, GroundBounce = 0.35f, SunScale = 1.5f;
    public const float CirrusAltitudeKm = 9, CirrusTilingPerKm = 0.012f;
}

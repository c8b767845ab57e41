/*
 * Switches the surface-weather keyword off and writes zero to the listed shader globals, so that
 * values left by an earlier scene no longer act.
 */
using static Vantrel.Core.WeatherShaderIds;

namespace Vantrel.Core;

public static class WeatherGlobals
{
    /// <summary>
    /// A global missing here keeps its last value through ResetToNeutral.
    /// </summary>
    private static readonly ShaderProperty[] Effects =
    [
        Wetness, LightningFlash, WaterPlane, SkyFloor, Fog, Fog2, CloudMode, CloudPanoramaParams, CloudShadowParams, CloudShadowApply, CloudNearParams,
        CloudLightCacheParams, VarParams, UpperParams, VolumetricsReady, CloudsDirectReady, SurfacesInAir, PlantWind
    ];

    /// <summary>Sets the shader globals as for a scene without weather.</summary>
    public static void ResetToNeutral()
    {
        ShaderGlobals.SetKeyword(KeywordSurfaceWeather, false);
        foreach (ShaderProperty effect in Effects)
            ShaderGlobals.Set(effect, Vector4.Zero);
    }
}

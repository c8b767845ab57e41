namespace Vantrel.Core;

/// <summary>How bright sun and moon are where they stand, with the sun at the zenith as 1.</summary>
public static class SkyLightModel
{
    /// <summary>Below this elevation of the sun, the moon throws the shadows.</summary>
    public const float MoonSwitchElevation = -6;

    /// <summary>So many degrees further down, its light is complete.</summary>
    private const float MoonriseRange = 4;

    /// <summary>0 for a new moon, 1 for a full one.</summary>
    public static float MoonPhaseFactor(float moonPhase) => 0.5f - 0.5f * MathF.Cos(MathF.Tau * moonPhase);

    public static bool UseMoonLight(in WeatherState state) => state.solarElevation < MoonSwitchElevation;

    /// <summary>
    /// The gradient of an hour has the light of a summer's sun. Below the horizon that goes by and by, and then the moon's comes, which is midnight's.
    /// </summary>
    public static void ApplySunElevation(ref SkyGradientKeyframe sky, float solarElevation)
    {
        if (solarElevation >= MoonSwitchElevation)
        {
            sky.lightIntensity *= Math.Clamp(1 - solarElevation / MoonSwitchElevation, 0, 1);
            return;
        }

        SkyGradientKeyframe midnight = SkyDayCycleDefault.Clear[0];
        sky.lightColor = midnight.lightColor;
        sky.lightIntensity = midnight.lightIntensity * Math.Clamp((MoonSwitchElevation - solarElevation) / MoonriseRange, 0, 1);
    }

    /// <summary>Towards the one of the two that lights the scene.</summary>
    public static Vector3 LightDirection(in WeatherState state) => UseMoonLight(state) ? state.moonDirection : state.sunDirection;

    public static float SunIlluminanceE1(in WeatherState state, SkyLightingProfile lighting) =>
        MathF.Max(lighting.sunIntensityByElevation.Evaluate(state.solarElevation), 0);

    public static float MoonIlluminanceE1(in WeatherState state, SkyLightingProfile lighting) =>
        MathF.Max(lighting.moonIntensityByElevation.Evaluate(state.lunarElevation), 0) * lighting.moonIntensity / MathF.Max(lighting.sunIntensity, 0.01f)
        * MoonPhaseFactor(state.moonPhase);

    public static float MoonSkyScale(in WeatherState state, SkyLightingProfile lighting) => MoonIlluminanceE1(state, lighting) * lighting.moonSkyScale;
}

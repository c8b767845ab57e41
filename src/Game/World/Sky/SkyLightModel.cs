namespace Vantrel.Core;

/// <summary>The light of sun and moon at their elevation.</summary>
public static class SkyLightModel
{
    /// <summary>Below this elevation of the sun, in degrees, the moon casts the shadows.</summary>
    public const float MoonSwitchElevation = -6;

    /// <summary>Degrees below <see cref="MoonSwitchElevation"/> at which the moonlight has its full strength.</summary>
    private const float MoonriseRange = 4;

    /// <summary>Illuminated fraction of the moon: 0 for a new moon, 1 for a full one.</summary>
    public static float MoonPhaseFactor(float moonPhase) => 0.5f - 0.5f * MathF.Cos(MathF.Tau * moonPhase);

    public static bool UseMoonLight(in WeatherState state) => state.solarElevation < MoonSwitchElevation;

    /// <summary>
    /// Adapts the light of the day cycle, which is that of a summer's day, to the sun's real elevation. Below the horizon it fades out;
    /// then moonlight, which is the cycle's light at midnight, fades in.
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

    /// <summary>Direction towards the sun or moon, whichever lights the scene.</summary>
    public static Vector3 LightDirection(in WeatherState state) => UseMoonLight(state) ? state.moonDirection : state.sunDirection;

    public static float SunIlluminanceE1(in WeatherState state, SkyLightingProfile lighting) =>
        MathF.Max(lighting.sunIntensityByElevation.Evaluate(state.solarElevation), 0);

    public static float MoonIlluminanceE1(in WeatherState state, SkyLightingProfile lighting) =>
        MathF.Max(lighting.moonIntensityByElevation.Evaluate(state.lunarElevation), 0) * lighting.moonIntensity / MathF.Max(lighting.sunIntensity, 0.01f)
        * MoonPhaseFactor(state.moonPhase);

    public static float MoonSkyScale(in WeatherState state, SkyLightingProfile lighting) => MoonIlluminanceE1(state, lighting) * lighting.moonSkyScale;
}

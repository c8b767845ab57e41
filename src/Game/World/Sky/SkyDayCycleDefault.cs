/*
 * Describes a clear day as eight keyframes of colours and intensities, and blends two neighbours
 * into the sky for a given hour. SceneSky samples the table by its hour, then has SkyLightModel
 * adjust the result to the sun's elevation, since the keys know only the clock and neither date
 * nor latitude. Sample relies on the order of the keys and on their covering the hours from 0 to
 * 24. Each key is built by the same helper, which also fills in the values that do not vary over
 * the day.
 */
namespace Vantrel.Core;

/// <summary>A clear day, from midnight to midnight.</summary>
public static class SkyDayCycleDefault
{
    /// <summary>
    /// The sine of the elevation at which the gradient reaches zenithTransition, between horizon
    /// and zenith: 0.28 is about 16 degrees. SkyAmbientModel compares it with the Y of a unit
    /// direction.
    /// </summary>
    private const float TransitionHeight = 0.28f;

    /// <summary>
    /// Keys must stay in ascending order of hour, with the first at 0 and the last at 24, or Sample
    /// finds no interval for some hours and falls back to the first key.
    /// </summary>
    public static readonly SkyGradientKeyframe[] Clear =
    [
        Midnight(0),
        Key(5.5f,
            zenith: new(0.03f, 0.06f, 0.13f), zenithTransition: new(0.09f, 0.1f, 0.16f), horizon: new(0.35f, 0.24f, 0.2f), horizonSun: new(0.85f, 0.42f, 0.24f),
            sunDisc: new(3, 1.4f, 0.6f), sunHalo: new(1, 0.5f, 0.25f), sunHaloIntensity: 1.4f, sunHaloPower: 6,
            lightColor: new(1.1f, 0.62f, 0.38f), lightIntensity: 1.06f, fogColor: new(0.3f, 0.22f, 0.2f), fogDensity: 0.016f, starIntensity: 0.15f,
            cloudBase: new(0.7f, 0.52f, 0.45f), cloudMid: new(0.35f, 0.28f, 0.28f), cloudShadow: new(0.12f, 0.1f, 0.13f)),
        Key(8,
            zenith: new(0.075f, 0.16f, 0.36f), zenithTransition: new(0.16f, 0.24f, 0.42f), horizon: new(0.42f, 0.48f, 0.56f), horizonSun: new(0.62f, 0.58f, 0.55f),
            sunDisc: new(6, 5.2f, 4.2f), sunHalo: new(0.9f, 0.8f, 0.65f), sunHaloIntensity: 0.9f, sunHaloPower: 9,
            lightColor: new(1.25f, 1.1f, 0.92f), lightIntensity: 1.04f, fogColor: new(0.4f, 0.46f, 0.55f), fogDensity: 0.008f, starIntensity: 0,
            cloudBase: new(1, 0.98f, 0.95f), cloudMid: new(0.55f, 0.56f, 0.6f), cloudShadow: new(0.22f, 0.24f, 0.3f)),
        Key(12,
            zenith: new(0.09f, 0.2f, 0.5f), zenithTransition: new(0.2f, 0.3f, 0.52f), horizon: new(0.52f, 0.6f, 0.7f), horizonSun: new(0.66f, 0.68f, 0.72f),
            sunDisc: new(8, 7.6f, 7), sunHalo: new(0.85f, 0.85f, 0.85f), sunHaloIntensity: 0.7f, sunHaloPower: 12,
            lightColor: new(1.3f, 1.24f, 1.12f), lightIntensity: 1.24f, fogColor: new(0.5f, 0.58f, 0.68f), fogDensity: 0.006f, starIntensity: 0,
            cloudBase: new(1.1f, 1.08f, 1.05f), cloudMid: new(0.6f, 0.62f, 0.66f), cloudShadow: new(0.26f, 0.28f, 0.34f)),
        Key(16,
            zenith: new(0.08f, 0.18f, 0.44f), zenithTransition: new(0.18f, 0.27f, 0.47f), horizon: new(0.5f, 0.52f, 0.58f), horizonSun: new(0.72f, 0.62f, 0.55f),
            sunDisc: new(7.5f, 6.6f, 5.4f), sunHalo: new(0.95f, 0.82f, 0.62f), sunHaloIntensity: 0.9f, sunHaloPower: 9,
            lightColor: new(1.3f, 1.14f, 0.92f), lightIntensity: 1.08f, fogColor: new(0.46f, 0.5f, 0.58f), fogDensity: 0.007f, starIntensity: 0,
            cloudBase: new(1.05f, 0.98f, 0.9f), cloudMid: new(0.56f, 0.55f, 0.56f), cloudShadow: new(0.24f, 0.25f, 0.3f)),
        Key(18.5f,
            zenith: new(0.045f, 0.09f, 0.22f), zenithTransition: new(0.16f, 0.14f, 0.22f), horizon: new(0.55f, 0.3f, 0.24f), horizonSun: new(1.1f, 0.44f, 0.22f),
            sunDisc: new(5.5f, 2.4f, 1), sunHalo: new(1.3f, 0.55f, 0.25f), sunHaloIntensity: 1.7f, sunHaloPower: 5,
            lightColor: new(1.2f, 0.6f, 0.34f), lightIntensity: 1.28f, fogColor: new(0.42f, 0.26f, 0.24f), fogDensity: 0.012f, starIntensity: 0.1f,
            cloudBase: new(0.85f, 0.55f, 0.42f), cloudMid: new(0.42f, 0.3f, 0.3f), cloudShadow: new(0.15f, 0.12f, 0.15f)),
        Key(20.5f,
            zenith: new(0.02f, 0.035f, 0.085f), zenithTransition: new(0.045f, 0.05f, 0.1f), horizon: new(0.14f, 0.1f, 0.13f), horizonSun: new(0.3f, 0.16f, 0.14f),
            sunDisc: Vector3.Zero, sunHalo: new(0.1f, 0.08f, 0.1f), sunHaloIntensity: 0.5f, sunHaloPower: 6,
            lightColor: new(0.58f, 0.55f, 0.68f), lightIntensity: 0.56f, fogColor: new(0.08f, 0.07f, 0.11f), fogDensity: 0.012f, starIntensity: 0.6f,
            cloudBase: new(0.2f, 0.2f, 0.28f), cloudMid: new(0.1f, 0.11f, 0.16f), cloudShadow: new(0.04f, 0.05f, 0.08f)),
        Midnight(24)
    ];

    /// <summary>The sky at an hour, interpolated between the keys before and after it.</summary>
    public static SkyGradientKeyframe Sample(SkyGradientKeyframe[] keys, float hour)
    {
        // Wraps any hour into one day: -1 becomes 23, 25 becomes 1 and 24 becomes 0. The clamp
        // keeps a rounding error from leaving the range that the keys cover.
        hour = Math.Clamp(hour - MathF.Floor(hour / 24) * 24, 0, 24);
        // Stops one short of the end, since each step reads the key after it as well.
        for (int i = 0; i < keys.Length - 1; i++)
        {
            // Two keys at the same hour have no span; the weight is then 0, which takes the
            // earlier one instead of dividing by zero.
            float span = keys[i + 1].hour - keys[i].hour;
            // Both ends are inclusive, so an hour exactly on a key matches the interval before it
            // with weight 1. Hour 14 lies between the keys at 12 and 16, with weight (14 - 12) / 4
            // = 0.5.
            if (hour >= keys[i].hour && hour <= keys[i + 1].hour)
                return SkyGradientKeyframe.Lerp(keys[i], keys[i + 1], span > 0.0001f ? (hour - keys[i].hour) / span : 0);
        }

        // Reached if no interval contains the hour, as with a single key or an hour that is not a
        // number. An empty array throws here.
        return keys[0];
    }

    /// <summary>
    /// Used for both ends of the day, so that the sky does not jump when the hour wraps from 24 to
    /// 0. The light keeps an intensity although the sun's disc is black, because SceneSky aims it
    /// from the moon once the sun is low enough.
    /// </summary>
    private static SkyGradientKeyframe Midnight(float hour) => Key(hour,
        zenith: new(0.01f, 0.018f, 0.045f), zenithTransition: new(0.014f, 0.024f, 0.055f), horizon: new(0.02f, 0.03f, 0.06f), horizonSun: new(0.03f, 0.035f, 0.06f),
        sunDisc: Vector3.Zero, sunHalo: new(0.02f, 0.03f, 0.06f), sunHaloIntensity: 0.2f, sunHaloPower: 8,
        lightColor: new(0.42f, 0.5f, 0.72f), lightIntensity: 0.68f, fogColor: new(0.02f, 0.028f, 0.05f), fogDensity: 0.01f, starIntensity: 1,
        cloudBase: new(0.06f, 0.08f, 0.13f), cloudMid: new(0.03f, 0.04f, 0.07f), cloudShadow: new(0.01f, 0.015f, 0.03f));

    /// <summary>
    /// No parameter has a default, so a key that leaves out a value does not compile. Callers name
    /// the colours, since two swapped vectors would compile unnoticed. With skyHdr at 1,
    /// SkyAmbientModel uses the gradient's colours unscaled.
    /// </summary>
    private static SkyGradientKeyframe Key(
        float hour, Vector3 zenith, Vector3 zenithTransition, Vector3 horizon, Vector3 horizonSun, Vector3 sunDisc, Vector3 sunHalo, float sunHaloIntensity,
        float sunHaloPower, Vector3 lightColor, float lightIntensity, Vector3 fogColor, float fogDensity, float starIntensity, Vector3 cloudBase,
        Vector3 cloudMid, Vector3 cloudShadow) => new()
        {
            hour = hour,
            zenith = zenith,
            zenithTransition = zenithTransition,
            horizon = horizon,
            horizonSun = horizonSun,
            zenithTransitionPos = TransitionHeight,
            skyHdr = 1,
            sunDisc = sunDisc,
            sunHalo = sunHalo,
            sunHaloIntensity = sunHaloIntensity,
            sunHaloPower = sunHaloPower,
            lightColor = lightColor,
            lightIntensity = lightIntensity,
            fogColor = fogColor,
            fogDensity = fogDensity,
            starIntensity = starIntensity,
            cloudBase = cloudBase,
            cloudMid = cloudMid,
            cloudShadow = cloudShadow
        };
}

namespace Vantrel.Core;

/// <summary>The light that the sky sends from each direction, and the light that surfaces receive from it.</summary>
public static class SkyAmbientModel
{
    private const int SampleCount = 128;

    /// <summary>In radians; spreads the points of a Fibonacci sphere evenly.</summary>
    private const float GoldenAngle = 2.399963f;

    /// <summary>The sine of the sun's height above which it no longer colours the horizon.</summary>
    private const float LowSun = 0.4f;

    /// <summary>Fraction of the sun's halo that is light from the sky: the rest of the day cycle's value is glare in a camera.</summary>
    private const float HaloShare = 0.3f;

    private static readonly Vector3[] Directions = [.. Enumerable.Range(0, SampleCount).Select(static i => GetFibonacciPoint(i, SampleCount))];

    /// <summary>The i-th direction of a Fibonacci sphere.</summary>
    internal static Vector3 GetFibonacciPoint(int i, int count)
    {
        float y = 1 - 2 * (i + 0.5f) / count, ring = MathF.Sqrt(MathF.Max(0, 1 - y * y));
        return new Vector3(MathF.Cos(i * GoldenAngle) * ring, y, MathF.Sin(i * GoldenAngle) * ring);
    }

    /// <param name="dir">Direction of view.</param>
    /// <param name="sunDir">Towards the sun.</param>
    /// <param name="nightFactor">From 0 by day to 1 in full night.</param>
    public static Vector3 SkyRadiance(in SkyGradientKeyframe key, Vector3 dir, Vector3 sunDir, float nightFactor)
    {
        float sunAlign = Math.Clamp(Vector2.Dot(AlongGround(dir), AlongGround(sunDir)) * 0.5f + 0.5f, 0, 1);
        Vector3 horizon = Horizon(key, sunAlign, sunDir.Y, nightFactor);
        float y = Math.Clamp(dir.Y, 0, 1), middle = MathF.Max(key.zenithTransitionPos, 0.05f);
        Vector3 color = y < middle
            ? Vector3.Lerp(horizon, key.zenithTransition, y / middle)
            : Vector3.Lerp(key.zenithTransition, key.zenith, Math.Clamp((y - middle) / MathF.Max(1 - middle, 0.001f), 0, 1));
        return color * MathF.Max(key.skyHdr, 0.01f);
    }

    /// <param name="sunAlign">1 below the sun, 0 opposite to it.</param>
    /// <param name="sunY">The sine of the sun's height.</param>
    public static Vector3 Horizon(in SkyGradientKeyframe key, float sunAlign, float sunY, float nightFactor)
    {
        float sunward = Math.Clamp(Math.Clamp(1 - sunY / LowSun, 0, 1) * sunAlign, 0, 1);
        return Vector3.Lerp(Vector3.Lerp(key.horizon, key.horizonSun, sunward), key.zenith, Math.Clamp(Math.Clamp(nightFactor, 0, 1) * 0.7f, 0, 1));
    }

    /// <summary>Irradiance of level ground by the whole sky; for a uniform sky, its colour.</summary>
    public static Vector3 UpIrradiance(in SkyGradientKeyframe key, Vector3 sunDir, float nightFactor)
    {
        // The integral over the two straight slopes of the gradient, in closed form.
        Vector3 horizon = Horizon(key, 0.5f, sunDir.Y, nightFactor), middle = key.zenithTransition;
        float p = MathF.Max(key.zenithTransitionPos, 0.05f);
        float upper = ((1 - p * p * p) / 3 - p * (1 - p * p) / 2) / MathF.Max(1 - p, 0.001f);
        return (horizon * (p * p / 2) + (middle - horizon) * (p * p / 3) + middle * ((1 - p * p) / 2) + (key.zenith - middle) * upper) * (2 * MathF.Max(key.skyHdr, 0.01f));
    }

    /// <summary>Computes the light of sky and ground on surfaces, for every direction that they may face.</summary>
    /// <param name="probeFloor">Added to the sky everywhere.</param>
    public static LightProbe BuildProbe(
        in SkyGradientKeyframe key, Vector3 sunDir, float nightFactor, Vector3 probeFloor, float skyScale, Vector3 groundRadiance)
    {
        var probe = new LightProbe();
        foreach (Vector3 direction in Directions)
        {
            Vector3 light = direction.Y < 0 ? groundRadiance : (probeFloor + SkyRadiance(key, direction, sunDir, nightFactor)) * skyScale;
            probe.Add(direction, light * (4f / SampleCount));
        }

        return probe;
    }

    /// <summary>The sky in the form that shaders use.</summary>
    public static SkyGradient ToGradient(in SkyGradientKeyframe key, Vector3 sunDir, float nightFactor, float exposure)
    {
        float scale = MathF.Max(key.skyHdr, 0.01f) * exposure;
        return new SkyGradient(
            key.zenith * scale, key.zenithTransition * scale, key.zenithTransitionPos, Horizon(key, 0, 0, nightFactor) * scale,
            Horizon(key, 1, 0, nightFactor) * scale, key.sunHalo * (key.sunHaloIntensity * HaloShare), key.sunHaloPower)
        {
            Sun = sunDir
        };
    }

    private static Vector2 AlongGround(Vector3 direction)
    {
        var flat = new Vector2(direction.X + 0.0001f, direction.Z);
        float length = flat.Length();
        return length > 1e-5f ? flat / length : Vector2.Zero;
    }
}

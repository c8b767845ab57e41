namespace Vantrel.Core;

/// <summary>
/// Atmosphere model with Rayleigh and Mie scattering and ozone around a spherical planet, lit by a sun of
/// strength 1. Lengths are kilometres from the planet's centre; the observer stands at (0, r, 0), and "mie"
/// scales the haze. The same model as in air.glsl.
/// </summary>
public static class AtmosphereMath
{
    // Coefficients per kilometre, and heights in kilometres.
    public const float RayleighH = 8, MieScatter = 0.003996f, MieExtinction = 0.00444f, MieH = 1.2f, OzoneCenter = 25, OzoneWidth = 15;
    public const float GroundAlbedo = 0.3f;

    public static readonly Vector3 RayleighScatter = new(0.005802f, 0.013558f, 0.0331f), OzoneAbsorb = new(0.000325f, 0.00094f, 0.000043f);

    private const int SunSteps = 8;

    public readonly record struct Medium(Vector3 scatterR, float scatterM, Vector3 extinction);

    public static Medium SampleMedium(in PlanetFrame planet, Vector3 posPlanet, float mie)
    {
        float height = posPlanet.Length() - planet.GroundRadiusKm;
        float haze = mie * MathF.Exp(-height / MieH), ozone = Math.Clamp(1 - MathF.Abs(height - OzoneCenter) / OzoneWidth, 0, 1);
        Vector3 air = RayleighScatter * MathF.Exp(-height / RayleighH);
        return new Medium(air, haze * MieScatter, air + new Vector3(haze * MieExtinction) + OzoneAbsorb * ozone);
    }

    /// <returns>Distance along the ray to the first intersection with a sphere around the origin; -1 if there is none.</returns>
    public static float RaySphereNearest(Vector3 ro, Vector3 rd, float radius)
    {
        float b = Vector3.Dot(ro, rd), c = ro.LengthSquared() - radius * radius;
        if (c > 0 && b > 0 || b * b < c)
            return -1;

        float root = MathF.Sqrt(b * b - c);
        return -b - root >= 0 ? -b - root : root - b >= 0 ? root - b : -1;
    }

    /// <summary>The share of light from space that arrives along a direction.</summary>
    public static Vector3 Transmittance(in PlanetFrame planet, float r, Vector3 dir, float mie, int steps)
    {
        var origin = new Vector3(0, r, 0);
        if (RaySphereNearest(origin, dir, planet.GroundRadiusKm) >= 0)
            return Vector3.Zero;

        float step = MathF.Max(RaySphereNearest(origin, dir, planet.TopRadiusKm), 0) / steps;
        Vector3 depth = Vector3.Zero;
        for (int i = 0; i < steps; i++)
            depth += SampleMedium(planet, origin + dir * (step * (i + 0.5f)), mie).extinction * step;
        return Vector3.Exp(-depth);
    }

    /// <summary>Light that the air scatters towards the observer, with an estimate of multiple scattering, and the light of the ground behind it.</summary>
    public static Vector3 SkyRadiance(in PlanetFrame planet, float r, Vector3 viewDir, Vector3 sunDir, float mie, int steps)
    {
        var origin = new Vector3(0, r, 0);
        float ground = RaySphereNearest(origin, viewDir, planet.GroundRadiusKm);
        float step = (ground >= 0 ? ground : RaySphereNearest(origin, viewDir, planet.TopRadiusKm)) / steps;
        if (step <= 0)
            return Vector3.Zero;

        // Rayleigh's phase function, and that of Cornette and Shanks for g = 0.8.
        float mu = Vector3.Dot(viewDir, sunDir);
        float airPhase = 0.059683103f * (1 + mu * mu), hazePhase = 0.042971827f * (1 + mu * mu) / (2.64f * MathF.Pow(MathF.Abs(1.64f - 1.6f * mu), 1.5f));
        Vector3 through = Vector3.One, light = Vector3.Zero;
        for (int i = 0; i < steps; i++)
        {
            Vector3 position = origin + viewDir * (step * (i + 0.3f));
            Medium medium = SampleMedium(planet, position, mie);
            float manyTimes = Math.Clamp(4 * Vector3.Dot(sunDir, Vector3.Normalize(position)) + 0.5f, 0, 1) * 0.027852114f;
            Vector3 source = (medium.scatterR + new Vector3(medium.scatterM)) * manyTimes
                + (airPhase * medium.scatterR + new Vector3(hazePhase * medium.scatterM)) * Transmittance(planet, position.Length(), sunDir, mie, SunSteps);
            Vector3 passes = Vector3.Exp(-medium.extinction * step);
            light += through * (source - source * passes) / Vector3.Max(medium.extinction, new Vector3(1e-6f));
            through *= passes;
        }

        if (ground < 0)
            return light;

        Vector3 land = origin + viewDir * ground;
        float facing = Math.Clamp(Vector3.Dot(Vector3.Normalize(land), sunDir), 0, 1);
        return light + through * Transmittance(planet, land.Length(), sunDir, mie, SunSteps) * (facing * GroundAlbedo / MathF.PI);
    }

    public static Vector3 HorizonColor(in PlanetFrame planet, float r, Vector3 sunDir, float mie)
    {
        const int Sides = 6;
        Vector3 sum = Vector3.Zero;
        for (int i = 0; i < Sides; i++)
            sum += SkyRadiance(planet, r, Vector3.Normalize(new Vector3(MathF.Cos(i * MathF.Tau / Sides), 0.02f, MathF.Sin(i * MathF.Tau / Sides))), sunDir, mie, 10);
        return sum / Sides;
    }

    public static LightProbe BuildAmbientProbe(in PlanetFrame planet, float r, Vector3 sunDir, float mie, float scale)
    {
        var probe = new LightProbe();
        AccumulateAmbientProbe(planet, r, sunDir, mie, scale, ref probe);
        return probe;
    }

    public static void AccumulateAmbientProbe(in PlanetFrame planet, float r, Vector3 sunDir, float mie, float scale, ref LightProbe probe)
    {
        const int Count = 32;
        for (int i = 0; i < Count; i++)
        {
            Vector3 direction = SkyAmbientModel.GetFibonacciPoint(i, Count);
            probe.Add(direction, SkyRadiance(planet, r, direction, sunDir, mie, 8) * (scale * 4 * MathF.PI / Count));
        }
    }
}

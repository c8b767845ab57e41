namespace Vantrel.Core;

/// <summary>The planet below a map: turns heights in the world into distances from its centre.</summary>
public readonly struct PlanetFrame(float groundRadiusKm, float atmosphereThicknessKm, float seaLevelY)
{
    public const float DefaultGroundRadiusKm = 6360, DefaultAtmosphereThicknessKm = 100;

    /// <summary>Minimum altitude: on the ground itself, single precision cannot tell whether a ray hits it.</summary>
    public const float MinAltitudeKm = 0.02f;

    public static readonly PlanetFrame Earth = new(DefaultGroundRadiusKm, DefaultAtmosphereThicknessKm, 0);

    public float GroundRadiusKm { get; } = groundRadiusKm;
    public float TopRadiusKm { get; } = groundRadiusKm + atmosphereThicknessKm;
    public float SeaLevelY { get; } = seaLevelY;
    public float SurfaceRadiusKm => GroundRadiusKm + MinAltitudeKm;

    public float AltitudeKm(float worldY) => MathF.Max((worldY - SeaLevelY) * 0.001f, MinAltitudeKm);
    public float RadiusAt(float worldY) => GroundRadiusKm + AltitudeKm(worldY);

    /// <summary>Sine of the horizon's elevation from this height; negative.</summary>
    public float HorizonMu(float worldY)
    {
        float altitude = AltitudeKm(worldY);
        return -MathF.Sqrt(altitude * (2 * GroundRadiusKm + altitude)) / (GroundRadiusKm + altitude);
    }

    /// <summary>The planet's parameters for shaders, for a viewer at this altitude.</summary>
    public Vector4 ToShaderVector(float altitudeKm) => new(GroundRadiusKm, TopRadiusKm, SeaLevelY, altitudeKm);
}

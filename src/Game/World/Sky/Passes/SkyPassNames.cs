namespace Vantrel.Core;

/// <summary>What timings and frame debuggers call the passes of the sky.</summary>
public static class SkyPassNames
{
    public const string Lut = "Orvel Sky LUT", Field = "Orvel Cloud Field", Panorama = "Orvel Cloud Panorama", Near = "Orvel Cloud Near";
    public const string Direct = "Orvel Clouds Direct", Shadow = "Orvel Cloud Shadow", Volumetrics = "Orvel Volumetrics";
    public const string Atmosphere = "Orvel Atmosphere", Apply = "Orvel Cloud Apply", Lens = "Orvel Lens";

    public static readonly IReadOnlyList<string> Timed = [Lut, Field, Panorama, Near, Direct, Shadow, Volumetrics, Atmosphere, Apply];
}

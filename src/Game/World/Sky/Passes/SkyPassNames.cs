/*
 * Holds the names given to the sky's passes, as constants so that a pass and the timings refer to
 * it by the same text.
 */
namespace Vantrel.Core;

/// <summary>Names of the sky passes in timings and frame debuggers.</summary>
public static class SkyPassNames
{
    public const string Lut = "Orvel Sky LUT", Field = "Orvel Cloud Field", Panorama = "Orvel Cloud Panorama", Near = "Orvel Cloud Near";
    public const string Direct = "Orvel Clouds Direct", Shadow = "Orvel Cloud Shadow", Volumetrics = "Orvel Volumetrics";
    public const string Atmosphere = "Orvel Atmosphere", Apply = "Orvel Cloud Apply", Lens = "Orvel Lens";

    /// <summary>
    /// Lens is not in this list; a name added above is not timed until it is added here too.
    /// </summary>
    public static readonly IReadOnlyList<string> Timed = [Lut, Field, Panorama, Near, Direct, Shadow, Volumetrics, Atmosphere, Apply];
}

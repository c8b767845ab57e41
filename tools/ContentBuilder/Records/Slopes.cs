using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>How sloped armour deflects each kind of warhead.</summary>
public static class Slopes
{
    /// <summary>A plate counts as mere sheet for a shell that is this many times as thick.</summary>
    private const float SheetRatio = 10;

    public static BuiltInWarheadSlope Table()
    {
        // Soft caps and blunt noses bite into a slope; hard cores skid on it, and long darts hardly notice it.
        WarheadSlope sharp = Make("sharp", bite: 1, slip: 0), blunt = Make("blunt", bite: 1.15f, slip: -3), capped = Make("capped", bite: 1.3f, slip: -5);
        WarheadSlope core = Make("core", bite: 0.35f, slip: 3), dart = Make("dart", bite: 0.2f, slip: -27);
        WarheadSlope charge = Make("charge", bite: 0, slip: -20), finned = Make("finned", bite: 0, slip: -24), blast = Make("blast", bite: 0, slip: null);
        return new BuiltInWarheadSlope
        {
            slopeAc = sharp,
            slopeAp = sharp,
            slopeApbc = blunt,
            slopeApc = capped,
            slopeApcbc = capped,
            slopeApcr = core,
            slopeApds = core,
            slopeApdsFs = dart,
            slopeApdsFsLong = dart,
            slopeAphe = sharp,
            slopeAphebc = blunt,
            slopeAtgm = finned,
            slopeDefault = sharp,
            slopeHe = blast,
            slopeHeat = charge,
            slopeHeatFs = finned,
            slopeHesh = charge,
            slopeMg = sharp,
            slopeRocket = finned,
            slopeBomb = blast,
            slopeFireBall = blast,
            slopeTorpedo = blast
        };
    }

    /// <param name="bite">How far the shell turns into the plate, compared with an ordinary shell.</param>
    /// <param name="slip">Degrees by which it bounces off earlier than an ordinary shell; null if it never does.</param>
    private static WarheadSlope Make(string name, float bite, float? slip)
    {
        var normalization = new WarheadNormalization { Name = $"{name}-bite" };
        normalization.normalizations = [.. normalization.normalizations.Select(row => new WarheadNormalization.Normalization
        {
            caliberToArmor = row.caliberToArmor,
            angles = [.. row.angles.Select(point => new WarheadNormalization.NormalizationAngle(point.strikeAngle, point.normalizeAngle * bite))]
        })];

        var ricochet = new WarheadRicochet { Name = $"{name}-slip" };
        ricochet.ricochets = [.. ricochet.ricochets.Select(row => new WarheadRicochet.Ricochet
        {
            caliberToArmor = row.caliberToArmor,
            angles = slip is null
                ? [new(0, 0)]
                : [.. row.angles.Select(point => point with { strikeAngle = Shifted(point.strikeAngle, slip.Value) })
                    .DistinctBy(point => point.strikeAngle)]
        })];

        // Sheet never deflects a shell, or the wing of an aircraft would turn away the shell of a tank.
        ricochet.ricochets.Add(new WarheadRicochet.Ricochet { caliberToArmor = SheetRatio, angles = [new(0, 0)] });
        return new WarheadSlope { Name = name, warheadNormalization = normalization, warheadRicochet = ricochet };
    }

    /// <summary>Shifts an angle by the slip. The ends of the scale, 0 and 90, stay where they are.</summary>
    private static float Shifted(float angle, float slip) => angle is 0 or 90 ? angle : Math.Max(0, angle + slip);
}

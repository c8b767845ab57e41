namespace Vantrel.Core;

/// <summary>Blast overpressure, which harms crews and some modules without touching them.</summary>
public static class Overpressure
{
    /// <summary>Validity range of the formula: the Hopkinson–Cranz scaled distance R / ∛W, in metres and kilograms of TNT.</summary>
    public const float MinScaledDistance = 0.0674f;
    public const float MaxScaledDistance = 40;

    /// <summary>
    /// The Kingery–Bulmash polynomial for a charge on the ground: log10 of the pressure in
    /// kilopascals, from log10 of the scaled distance. Coefficients in ascending order.
    /// </summary>
    private static readonly double[] Terms =
    [
        2.780769, -1.6958989, -0.15415938, 0.51406074, 0.09885344, -0.29391262,
        -0.026811235, 0.109097496, 0.0016284676, -0.021463104, 0.00014567234, 0.0016784775
    ];

    /// <summary>Damage as a fraction of a module's hit points, interpolated linearly over the pressure in pascals.</summary>
    private static readonly (float Pressure, float Share)[] Harm = [(19600, 0), (29400, 0.2f), (49000, 0.6f), (98100, 1)];
    private const float MinHarmfulPressure = 19800;

    /// <summary>In pascals.</summary>
    /// <param name="distance">In metres.</param>
    /// <param name="cubeRootOfChargeWeight">Cube root of the charge in kilograms of TNT.</param>
    public static float GetPressure(float distance, float cubeRootOfChargeWeight)
    {
        double u = 1.3503425 * Math.Log10(distance / cubeRootOfChargeWeight) - 0.21436279;
        double sum = 0;
        for (int i = Terms.Length - 1; i >= 0; i--)
            sum = sum * u + Terms[i];
        return (float)Math.Pow(10, sum) * 1000;
    }

    /// <summary>Damage in hit points to a module with the given maximum of hit points.</summary>
    public static int CalculateGameDamage(float pressure, int maxHealth)
    {
        if (pressure < MinHarmfulPressure)
            return 0;

        for (int i = 1; i < Harm.Length; i++)
        {
            (float Pressure, float Share) below = Harm[i - 1], above = Harm[i];
            if (pressure <= above.Pressure)
                return IntMath.Truncate(below.Share * maxHealth) + IntMath.Truncate((above.Share - below.Share) * (pressure - below.Pressure) / (above.Pressure - below.Pressure) * maxHealth);
        }

        return maxHealth;
    }
}

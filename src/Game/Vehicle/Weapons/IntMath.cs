namespace Vantrel.Core;

/// <summary>Converts calculated values to integers, in the same way for armour, damage and shells.</summary>
internal static class IntMath
{
    /// <summary>Rounds to the nearest integer, halves to even. Saturates at the limits of int.</summary>
    public static int Round(double value) => (int)Math.Round(value);

    /// <summary>Drops the fraction. NaN and infinity, as from content that leads to a division by 0, become 0.</summary>
    public static int Truncate(float value) => float.IsFinite(value) ? (int)value : 0;
}

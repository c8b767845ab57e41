namespace Vantrel.Core;

/// <summary>Whole numbers out of calculated ones, the same way for all of armour, damage and shells.</summary>
internal static class IntMath
{
    /// <summary>The nearest one; halves go to the even neighbour. What is too large or too small stays at the limit.</summary>
    public static int Round(double value) => (int)Math.Round(value);

    /// <summary>Without the fraction. What is no number, as when content makes somebody divide by 0, counts as 0.</summary>
    public static int Truncate(float value) => float.IsFinite(value) ? (int)value : 0;
}

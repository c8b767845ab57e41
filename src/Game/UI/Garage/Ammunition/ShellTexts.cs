using System.Globalization;

namespace Vantrel.Core;

/// <summary>Formats the figures of shells.</summary>
internal static class ShellTexts
{
    public static string Number(float value, string format = "0.##") => value.ToString(format, CultureInfo.InvariantCulture);

    /// <param name="unit">Text key of the unit.</param>
    public static string WithUnit(float value, string unit) => $"{Number(value)} {LocalizationManager.Get(unit)}";

    /// <summary>Formats a range, or a single number if both ends are equal.</summary>
    public static string Range((int Min, int Max) range) => range.Min == range.Max ? $"{range.Min}" : $"{range.Min}-{range.Max}";
}

using System.Globalization;

namespace Vantrel.Core;

/// <summary>How the figures of shells are written.</summary>
internal static class ShellTexts
{
    public static string Number(float value, string format = "0.##") => value.ToString(format, CultureInfo.InvariantCulture);

    /// <param name="unit">The key of its text.</param>
    public static string WithUnit(float value, string unit) => $"{Number(value)} {LocalizationManager.Get(unit)}";

    /// <summary>What the shell can do close by, whoever fires it.</summary>
    public static string Range((int Min, int Max) range) => range.Min == range.Max ? $"{range.Min}" : $"{range.Min}-{range.Max}";
}

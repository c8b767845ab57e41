using System.Globalization;

namespace Vantrel.Core.DebugServer;

/// <summary>Reads what programs write into their questions. Numbers have a point, whatever the player's language; those that are none do not count.</summary>
public static class RequestValueParser
{
    public static int? Int(string? text) => int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int value) ? value : null;

    public static float? Float(string? text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float value) && float.IsFinite(value) ? value : null;

    /// <summary>A value by its name, whatever the case, or by its number. A number that names none is no value.</summary>
    public static T? Enum<T>(string? text) where T : struct, Enum =>
        System.Enum.TryParse(text, ignoreCase: true, out T value) && System.Enum.IsDefined(value) ? value : null;

    /// <summary>Numbers with commas between them.</summary>
    public static float[]? Floats(string? text)
    {
        float?[]? numbers = text?.Split(',').Select(Float).ToArray();
        return numbers is null || numbers.Contains(null) ? null : [.. numbers.Select(static number => number!.Value)];
    }
}

using System.Globalization;

namespace Vantrel.Core.DebugServer;

/// <summary>Parses values in requests. Numbers have a decimal point, whatever the player's language. Invalid values return null.</summary>
public static class RequestValueParser
{
    public static int? Int(string? text) => int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int value) ? value : null;

    public static float? Float(string? text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float value) && float.IsFinite(value) ? value : null;

    /// <summary>Parses an enum value by its name, ignoring case, or by its number. Null if it is not defined.</summary>
    public static T? Enum<T>(string? text) where T : struct, Enum =>
        System.Enum.TryParse(text, ignoreCase: true, out T value) && System.Enum.IsDefined(value) ? value : null;

    /// <summary>Parses numbers separated by commas.</summary>
    public static float[]? Floats(string? text)
    {
        float?[]? numbers = text?.Split(',').Select(Float).ToArray();
        return numbers is null || numbers.Contains(null) ? null : [.. numbers.Select(static number => number!.Value)];
    }
}

/*
 * Formats vectors and shortens long texts for replies to tools.
 */
using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.GameMode;

/// <summary>Text formats of replies to automation tools.</summary>
public static class WorkshopFormat
{
    /// <summary>
    /// Two decimals each, as in (1.00,2.50,-3.00).
    /// </summary>
    public static string Vector3(Vector3 vector) => $"({vector.X:F2},{vector.Y:F2},{vector.Z:F2})";

    /// <summary>
    /// The dots come on top of the limit: "abcdef" with 4 gives "abcd...". Null stays null.
    /// </summary>
    [return: NotNullIfNotNull(nameof(text))]
    public static string? Truncate(string? text, int maxLength) => text?.Length > maxLength ? text[..maxLength] + "..." : text;
}

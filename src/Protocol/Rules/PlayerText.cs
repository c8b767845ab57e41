using System.Globalization;

namespace Vantrel.Protocol;

/// <summary>
/// Sanitizes texts that players write, such as names and chat, so that other code can compare and show them as they are.
/// </summary>
public static class PlayerText
{
    /// <summary>
    /// Makes a single line without blanks at its ends and without control characters, such as those that reverse text, and composes its letters.
    /// </summary>
    public static string CleanLine(string? text) =>
        Diacritics.Compose(string.Join(' ', string.Concat((text ?? "").Where(IsSeen)).Split(null as char[], StringSplitOptions.RemoveEmptyEntries)));

    /// <summary>Whether to keep the character. Joiners are kept, since Persian, Indian languages and emojis need them.</summary>
    private static bool IsSeen(char c) => char.IsWhiteSpace(c) || c is '\u200C' or '\u200D' || char.GetUnicodeCategory(c) is not (UnicodeCategory.Control or UnicodeCategory.Format);
}

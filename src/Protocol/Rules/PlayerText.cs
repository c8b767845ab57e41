using System.Globalization;

namespace Vantrel.Protocol;

/// <summary>Sanitizes what players write (names, chat, searches) once, on input. After that it is only compared and shown.</summary>
public static class PlayerText
{
    /// <summary>Makes a single line without blanks at its ends and without invisible or text-reversing characters, and composes its letters.</summary>
    public static string CleanLine(string? text) =>
        Diacritics.Compose(string.Join(' ', string.Concat((text ?? "").Where(IsSeen)).Split(null as char[], StringSplitOptions.RemoveEmptyEntries)));

    /// <summary>Joiners are kept, which Persian, Indian languages and emojis need.</summary>
    private static bool IsSeen(char c) => char.IsWhiteSpace(c) || c is '\u200C' or '\u200D' || char.GetUnicodeCategory(c) is not (UnicodeCategory.Control or UnicodeCategory.Format);
}

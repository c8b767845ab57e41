using System.Globalization;

namespace Vantrel.Protocol;

/// <summary>
/// Puts what players write in order once, where it enters: names, lines of chats, what searches look for. From then on it is only compared
/// and shown.
/// </summary>
public static class PlayerText
{
    /// <summary>One line without blanks at its ends, in which nothing is invisible or turns the rest round, and each letter is one, however it was typed.</summary>
    public static string CleanLine(string? text) =>
        Diacritics.Compose(string.Join(' ', string.Concat((text ?? "").Where(IsSeen)).Split(null as char[], StringSplitOptions.RemoveEmptyEntries)));

    /// <summary>Joiners belong to Persian and Indian words and to emojis.</summary>
    private static bool IsSeen(char c) => char.IsWhiteSpace(c) || c is '\u200C' or '\u200D' || char.GetUnicodeCategory(c) is not (UnicodeCategory.Control or UnicodeCategory.Format);
}

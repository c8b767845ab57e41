namespace Vantrel.Core;

public static class RegexUtil
{
    /// <summary>Whether a name has only Latin letters, digits and hyphens, and at least one of them.</summary>
    public static bool IsValidFileName(string? fileName) => !string.IsNullOrEmpty(fileName) && fileName.All(static c => char.IsAsciiLetterOrDigit(c) || c == '-');
}

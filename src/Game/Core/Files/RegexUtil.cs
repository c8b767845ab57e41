namespace Vantrel.Core;

public static class RegexUtil
{
    /// <summary>Only Latin letters, digits and hyphens, and at least one: such a name is safe everywhere.</summary>
    public static bool IsValidFileName(string? fileName) => !string.IsNullOrEmpty(fileName) && fileName.All(static c => char.IsAsciiLetterOrDigit(c) || c == '-');
}

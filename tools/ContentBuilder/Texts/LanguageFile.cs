using System.Text.RegularExpressions;

namespace Vantrel.ContentBuilder;

/// <summary>The texts of one area in one language: lines <c>key=text</c>, and comments that begin with #.</summary>
public sealed partial class LanguageFile
{
    private LanguageFile(string path) => Path = path;

    public string Path { get; }

    /// <summary>Key, text and line number, in the order of the file.</summary>
    public List<(string Key, string Text, int Line)> Texts { get; } = [];

    public static LanguageFile Read(string path)
    {
        var file = new LanguageFile(path);
        int number = 0;
        foreach (string line in File.ReadLines(path))
        {
            number++;
            if (line.Length == 0 || line[0] == '#')
                continue;

            int equals = line.IndexOf('=');
            if (equals <= 0)
                throw new ContentException("This line is neither 'key=text' nor a comment.", path, number);
            string key = line[..equals];
            if (key.Any(char.IsWhiteSpace))
                throw new ContentException($"The key '{key}' must not contain spaces.", path, number);
            file.Texts.Add((key, line[(equals + 1)..], number));
        }

        return file;
    }

    /// <summary>The distinct placeholders of a text, such as "{0}".</summary>
    public static HashSet<string> PlaceholdersOf(string text) => [.. Placeholder().Matches(text).Select(match => match.Value)];

    [GeneratedRegex(@"\{\d+[^}]*\}")]
    private static partial Regex Placeholder();
}

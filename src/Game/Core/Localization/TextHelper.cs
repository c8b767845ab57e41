using System.Text;
using System.Text.Unicode;

namespace Vantrel.Core;

/// <summary>Reads language tables, with one line <c>key=text</c> for each text. Other lines are ignored.</summary>
public static class TextHelper
{
    private const char ByteOrderMark = '\uFEFF';

    /// <summary>Reads a table without texts that have wrong placeholders. These show their keys, and the log names the file.</summary>
    public static Dictionary<string, string> ReadTable(string path)
    {
        byte[] table = File.ReadAllBytes(path);
        Dictionary<string, string> texts = TextAssetToDictionary(Encoding.UTF8.GetString(table));
        string[] broken = [.. texts.Where(static text => !CanBeFilledIn(text.Value)).Select(static text => text.Key)];
        foreach (string key in broken)
            texts.Remove(key);

        if (broken.Length > 0 || table is not [.., (byte)'\n'] || !Utf8.IsValid(table))
            GameLog.Error(LogModule.Localization, $"The language table {path} is damaged. {string.Join(", ", broken)}".TrimEnd());
        return texts;
    }

    /// <summary>Reads the texts of a table by their keys. Blanks in keys are ignored. If a key occurs twice, the first text counts.</summary>
    public static Dictionary<string, string> TextAssetToDictionary(string table)
    {
        var texts = new Dictionary<string, string>();
        foreach (Range line in table.AsSpan().Split('\n'))
        {
            ReadOnlySpan<char> entry = table.AsSpan(line);
            int equals = entry.IndexOf('=');
            if (equals < 0)
                continue;

            string key = entry[..equals].ToString().Replace(" ", "").TrimStart(ByteOrderMark);
            ReadOnlySpan<char> text = entry[(equals + 1)..];
            texts.TryAdd(key, (text.EndsWith('\r') ? text[..^1] : text).ToString());
        }

        return texts;
    }

    /// <summary>Checks a text's placeholders. A wrong one would throw when the text is formatted, and break a whole screen or map.</summary>
    private static bool CanBeFilledIn(string text)
    {
        try
        {
            return !text.AsSpan().ContainsAny('{', '}') || CompositeFormat.Parse(text).MinimumArgumentCount <= text.AsSpan().Count('{');
        }
        catch (FormatException)
        {
            return false;
        }
    }
}

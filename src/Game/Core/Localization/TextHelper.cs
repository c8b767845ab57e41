namespace Vantrel.Core;

/// <summary>Reads language tables: a line <c>key=text</c> for each text, other lines are passed over.</summary>
public static class TextHelper
{
    private const char ByteOrderMark = '\uFEFF';

    /// <summary>Blanks in keys do not count. Of a key that stands twice the first text holds.</summary>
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
}

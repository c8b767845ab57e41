using System.Text;

namespace Vantrel.Core;

public enum TextSeparateType { None = 0, NewLine = 1, Space = 2 }

/// <summary>Combines texts of which some may be missing.</summary>
public static class GameTextUtil
{
    /// <summary>Joins the texts that are not empty. A separator follows each of them, except the last item of the list.</summary>
    public static string Combine(TextSeparateType separateType, IReadOnlyList<string?> texts)
    {
        var joined = new StringBuilder();
        for (int i = 0; i < texts.Count; i++)
        {
            if (string.IsNullOrEmpty(texts[i]))
                continue;

            joined.Append(texts[i]);
            if (i < texts.Count - 1)
                joined.Append(separateType switch { TextSeparateType.NewLine => "\n", TextSeparateType.Space => " ", _ => "" });
        }

        return joined.ToString();
    }
}

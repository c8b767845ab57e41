/*
 * Looks up page texts by key in tables that are read once from embedded resources and shared by
 * all requests. Each instance chooses its language from the Accept-Language header when it is
 * created, and both indexers use that choice.
 */
using System.Collections.Frozen;
using System.Globalization;

namespace Vantrel.Server;

/// <summary>The texts of the pages, in the language that the browser asks for. Scoped to the request.</summary>
public sealed class PageTexts(IHttpContextAccessor accessor)
{
    private static readonly FrozenDictionary<GameLanguage, FrozenDictionary<string, string>> Tables = GameLanguage.All.ToFrozenDictionary(static language => language, Read);

    private readonly GameLanguage _language = Choose(accessor.HttpContext);

    /// <summary>Locale of the page's language, such as de-DE.</summary>
    public string Locale => _language.WebName;

    /// <summary>
    /// Falls back to English, then to the key itself, so a missing text shows as its key and does
    /// not throw.
    /// </summary>
    public string this[string key] => Tables[_language].GetValueOrDefault(key) ?? Tables[GameLanguage.English].GetValueOrDefault(key, key);

    public string this[string key, params object[] values] => string.Format(CultureInfo.InvariantCulture, this[key], values);

    /// <summary>
    /// Takes the first known language in the header's order and ignores q weights: "de;q=0.5, en"
    /// gives German if it is known. English is used without a request or a match.
    /// </summary>
    private static GameLanguage Choose(HttpContext? context) =>
        (context?.Request.Headers.AcceptLanguage.ToString() ?? "").Split(',')
            .Select(static wish => GameLanguage.Find(wish.Split(';')[0].Trim())).OfType<GameLanguage>().FirstOrDefault(GameLanguage.English);

    private static FrozenDictionary<string, string> Read(GameLanguage language)
    {
        var texts = new Dictionary<string, string>();
        if (typeof(PageTexts).Assembly.GetManifestResourceStream($"{language.Code}.txt") is { } stream)
        {
            using var reader = new StreamReader(stream);
            while (reader.ReadLine() is { } line)
            {
                // Splits at the first "=", so "a=b=c" gives key "a" and text "b=c". Lines with an
                // empty key are skipped, and a repeated key keeps its last text.
                if (line.Length > 0 && line[0] != '#' && line.IndexOf('=') is > 0 and var sign)
                    texts[line[..sign]] = line[(sign + 1)..].Replace("\\n", "\n");
            }
        }

        return texts.ToFrozenDictionary();
    }
}

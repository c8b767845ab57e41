using System.Collections.Frozen;
using System.Globalization;

namespace Vantrel.Server;

/// <summary>The texts of the pages, in the language that the browser asks for. One for each request.</summary>
public sealed class PageTexts(IHttpContextAccessor accessor)
{
    /// <summary>What the web calls each language of the game.</summary>
    private static readonly FrozenDictionary<string, string> Locales = new Dictionary<string, string>
    {
        ["EN"] = "en-US",
        ["DE"] = "de-DE",
        ["FR"] = "fr-FR",
        ["PT"] = "pt-BR",
        ["PL"] = "pl-PL",
        ["TR"] = "tr-TR",
        ["VI"] = "vi-VN",
        ["MS"] = "ms-MY",
        ["RU"] = "ru-RU",
        ["UA"] = "uk-UA",
        ["JP"] = "ja-JP",
        ["KO"] = "ko-KR",
        ["CN"] = "zh-CN",
        ["TRCN"] = "zh-TW"
    }.ToFrozenDictionary();

    private static readonly FrozenDictionary<string, FrozenDictionary<string, string>> Tables = Locales.Keys.ToFrozenDictionary(static table => table, Read);

    private readonly string _table = Choose(accessor.HttpContext);

    /// <summary>As in de-DE.</summary>
    public string Locale => Locales[_table];

    public string this[string key] => Tables[_table].GetValueOrDefault(key) ?? Tables["EN"].GetValueOrDefault(key, key);

    public string this[string key, params object[] values] => string.Format(CultureInfo.InvariantCulture, this[key], values);

    private static string Choose(HttpContext? request)
    {
        foreach (string wish in (request?.Request.Headers.AcceptLanguage.ToString() ?? "").Split(','))
        {
            string tag = wish.Split(';')[0].Trim(), language = tag.Split('-')[0].ToLowerInvariant();
            if (language == "zh")
                return tag.Contains("TW", StringComparison.OrdinalIgnoreCase) || tag.Contains("HK", StringComparison.OrdinalIgnoreCase) || tag.Contains("Hant", StringComparison.OrdinalIgnoreCase) ? "TRCN" : "CN";
            if (Locales.FirstOrDefault(pair => pair.Value.Split('-')[0] == language).Key is { } table)
                return table;
        }

        return "EN";
    }

    private static FrozenDictionary<string, string> Read(string table)
    {
        var texts = new Dictionary<string, string>();
        if (typeof(PageTexts).Assembly.GetManifestResourceStream($"{table}.txt") is { } stream)
        {
            using var reader = new StreamReader(stream);
            while (reader.ReadLine() is { } line)
            {
                if (line.Length > 0 && line[0] != '#' && line.IndexOf('=') is > 0 and var sign)
                    texts[line[..sign]] = line[(sign + 1)..].Replace("\\n", "\n");
            }
        }

        return texts.ToFrozenDictionary();
    }
}

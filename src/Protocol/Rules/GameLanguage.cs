namespace Vantrel.Protocol;

/// <summary>A language of the game and of a server's pages.</summary>
/// <param name="Code">Its folder in <c>content/lang</c>, and its name in packages.</param>
/// <param name="WebName">Locale with a country, such as "pt-BR".</param>
public sealed record GameLanguage(string Code, string WebName)
{
    public static readonly GameLanguage English = new("EN", "en-US");

    public static readonly IReadOnlyList<GameLanguage> All =
    [
        English,
        new("DE", "de-DE"),
        new("FR", "fr-FR"),
        new("PT", "pt-BR"),
        new("PL", "pl-PL"),
        new("TR", "tr-TR"),
        new("VI", "vi-VN"),
        new("MS", "ms-MY"),
        new("RU", "ru-RU"),
        new("UA", "uk-UA"),
        new("JP", "ja-JP"),
        new("KO", "ko-KR"),
        new("CN", "zh-CN"),
        new("TRCN", "zh-TW")
    ];

    /// <summary>Finds the language for the locale of a system, a browser or a game, such as "de", "pt-PT" or "zh-Hant-HK". Null if there is none.</summary>
    public static GameLanguage? Find(string webName)
    {
        // Chinese has two scripts. Taiwan, Hong Kong and Macau use the traditional one, unless the locale names the simplified one.
        string[] words = webName.ToUpperInvariant().Split('-');
        string ours = words[0] == "ZH" && !words.Contains("HANS") && words.Any(static word => word is "HANT" or "TW" or "HK" or "MO") ? "zh-TW" : words[0] + '-';
        return All.FirstOrDefault(language => language.WebName.StartsWith(ours, StringComparison.OrdinalIgnoreCase));
    }
}

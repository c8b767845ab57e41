namespace Vantrel.Protocol;

/// <summary>A language of the game and of a server's pages.</summary>
/// <param name="Code">Its folder in <c>content/lang</c>. Packages call it so as well.</param>
/// <param name="WebName">With a country, as in "pt-BR".</param>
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

    /// <summary>Ours for what a system, a browser or a game asks for, as in "de", "pt-PT" or "zh-Hant-HK". Null if we have none.</summary>
    public static GameLanguage? Find(string webName)
    {
        // Chinese is written in two ways, in these places in the traditional one unless somebody asks for the other.
        string[] words = webName.ToUpperInvariant().Split('-');
        string ours = words[0] == "ZH" && !words.Contains("HANS") && words.Any(static word => word is "HANT" or "TW" or "HK" or "MO") ? "zh-TW" : words[0] + '-';
        return All.FirstOrDefault(language => language.WebName.StartsWith(ours, StringComparison.OrdinalIgnoreCase));
    }
}

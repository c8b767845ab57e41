namespace Vantrel.Protocol;

/// <summary>A language of the game and of a server's pages.</summary>
/// <param name="Code">Its folder in <c>content/lang</c>. Packages call it so as well.</param>
/// <param name="WebName">With a country, as in "pt-BR".</param>
public sealed record GameLanguage(string Code, string WebName)
{
    public static readonly GameLanguage English = new("EN", "en-US");

    private static readonly GameLanguage TraditionalChinese = new("TRCN", "zh-TW");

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
        TraditionalChinese
    ];

    /// <summary>Ours for what a system, a browser or a game asks for, as in "de", "pt-PT" or "zh-Hant-HK". Null if we have none.</summary>
    public static GameLanguage? Find(string webName)
    {
        string[] words = webName.ToUpperInvariant().Split('-');
        return words[0] == "ZH" && words.Any(static word => word is "HANT" or "TW" or "HK" or "MO")
            ? TraditionalChinese
            : All.FirstOrDefault(language => language.WebName.StartsWith(words[0] + '-', StringComparison.OrdinalIgnoreCase));
    }
}

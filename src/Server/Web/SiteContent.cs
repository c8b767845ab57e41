namespace Vantrel.Server;

/// <summary>The operator's content for players: texts, campaigns and the shop. Translated texts are keyed by locale, such as en-US.</summary>
public sealed class SiteFile
{
    public List<ShopOffer> shop = [];
    public List<SnsCampaignItem> campaigns = [];
    public List<PromoInfo> promotions = [];
    public List<SitePost> posts = [];
    public SiteRelease release = new();
    public SupervisedUpgradeConfigResponse upgrade = new();

    /// <summary>Terms and privacy notice, in place of the default texts.</summary>
    public Dictionary<string, string> agreement = [], privacy = [];
}

public sealed class ShopOffer : TokenShopItem
{
    public bool isActive = true;

    /// <summary>Limits for each player; 0 for no limit.</summary>
    public int mostPerDay, mostInAll;
}

/// <summary>A forum post by the operator.</summary>
public sealed class SitePost
{
    /// <summary>The key identifies the post: another text under the same key replaces it.</summary>
    public string key = "", category = "", cover = "";
    public bool isPinned = true;
    public Dictionary<string, string> title = [], text = [];
}

/// <summary>The newest version of the game, which the news panel shows.</summary>
public sealed class SiteRelease
{
    public string appVersion = "", downloadLink = "";
    public int resVersion, libVersion;
    public Dictionary<string, string> note = [];
    public List<SiteActivity> activities = [];
}

public sealed class SiteActivity
{
    public Dictionary<string, string> title = [];
    public string url = "";
}

/// <summary>Stores the content of the operator's file that was loaded last.</summary>
public sealed class SiteContent
{
    private readonly string _path;

    public SiteContent(string path)
    {
        _path = path;
        if (File.Exists(path))
            Current = WebJson.Read<SiteFile>(File.ReadAllText(path)) ?? Current;
    }

    public SiteFile Current { get; private set; } = new();

    public void Set(SiteFile content)
    {
        PrivateFile.Write(_path, System.Text.Encoding.UTF8.GetBytes(WebJson.Write(content)));
        Current = content;
    }

    /// <summary>Picks the text for readers of a locale.</summary>
    public static string Pick(IReadOnlyDictionary<string, string> texts, string locale) => texts.GetValueOrDefault(LocaleFor(texts, locale), "");

    /// <summary>The best available locale: the same, another country's with that language, English, or any.</summary>
    public static string LocaleFor(IReadOnlyDictionary<string, string> texts, string locale)
    {
        string language = locale.Split('-')[0] + "-";
        return texts.Where(static text => !string.IsNullOrEmpty(text.Value)).Select(static text => text.Key)
            .MinBy(key => key == locale ? 0 : key.StartsWith(language, StringComparison.OrdinalIgnoreCase) ? 1 : key == GameLanguage.English.WebName ? 2 : 3) ?? "";
    }
}

namespace Vantrel.Server;

/// <summary>What the operator gives players to read, to win and to buy: a file, loaded by a command. Texts go by language, en-US and the like.</summary>
public sealed class SiteFile
{
    public List<ShopOffer> shop = [];
    public List<SnsCampaignItem> campaigns = [];
    public List<PromoInfo> promotions = [];
    public List<SitePost> posts = [];
    public SiteRelease release = new();
    public SupervisedUpgradeConfigResponse upgrade = new();

    /// <summary>The terms, and what is done with personal data, in place of the server's own texts.</summary>
    public Dictionary<string, string> agreement = [], privacy = [];
}

public sealed class ShopOffer : TokenShopItem
{
    public bool isActive = true;

    /// <summary>For each player; 0 for as many as they like.</summary>
    public int mostPerDay, mostInAll;
}

/// <summary>A post of the forum that comes from the operator.</summary>
public sealed class SitePost
{
    /// <summary>Loading another text under the same key changes the post.</summary>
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

/// <summary>Keeps the operator's file, as it was loaded last.</summary>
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

    /// <summary>The text that readers of a language get.</summary>
    public static string Pick(IReadOnlyDictionary<string, string> texts, string locale) => texts.GetValueOrDefault(LocaleFor(texts, locale), "");

    /// <summary>In which language readers of the given one get a text: the same, as another country speaks it, English, or whatever there is.</summary>
    public static string LocaleFor(IReadOnlyDictionary<string, string> texts, string locale)
    {
        string language = locale.Split('-')[0] + "-";
        return texts.Where(static text => !string.IsNullOrEmpty(text.Value)).Select(static text => text.Key)
            .MinBy(key => key == locale ? 0 : key.StartsWith(language, StringComparison.OrdinalIgnoreCase) ? 1 : key == GameLanguage.English.WebName ? 2 : 3) ?? "";
    }
}

namespace Vantrel.Core;

/// <summary>Web pages that the game opens.</summary>
public static class UrlConst
{
    private static string[] Channels => GameDataManager.IsChineseLangClient ? ["Qq", "Bilibili", "Douyin"] : ["Discord", "Youtube", "Tiktok"];

    /// <summary>The links for the player's language that have an address.</summary>
    public static IReadOnlyList<SocialLink> GetSocialLinks() => [.. Channels.Select(LinkTo).Append(Forum).Where(static link => link.url.Length > 0)];

    /// <summary>The chat for the player's language, else the server's forum. Its address may be empty.</summary>
    public static SocialLink Community => LinkTo(Channels[0]) is { url.Length: > 0 } chat ? chat : Forum;

    private static SocialLink Forum => new("forum", AccountManager.IsConfigured ? $"{AccountManager.baseUrl}/{WebPaths.ForumPage}" : "");

    /// <summary>The terms set in the build, else those of the current server. Empty if there are neither.</summary>
    public static string Eula => PageOr("LinkEula", WebPaths.AgreementPage);
    public static string Privacy => PageOr("LinkPrivacy", WebPaths.PrivacyPage);

    /// <summary>The page with the statistics of players.</summary>
    public static string Stats => PageOr("LinkStats", WebPaths.StatsPage);

    public static void JumpCommunity() => Open(Community);

    public static void Open(SocialLink link)
    {
        DBManager.Instance.TrackEvent("go_community_action", link.trackName);
        if (link.url.Length > 0)
            WebViewManager.Instance.OpenURL(link.url);
    }

    private static string PageOr(string setting, string page) =>
        BuildSetting.Get(setting) is { Length: > 0 } address ? address : AccountManager.IsConfigured ? $"{AccountManager.baseUrl}/{page}" : "";

    private static SocialLink LinkTo(string channel) => new(channel.ToLowerInvariant(), BuildSetting.Get($"Link{channel}"));

    /// <param name="trackName">Its name in usage reports.</param>
    public readonly record struct SocialLink(string trackName, string url)
    {
        /// <summary>The name of the link for players. Channels have the same name in every language.</summary>
        public string Title => trackName switch
        {
            "qq" => "QQ",
            "forum" => LocalizationManager.Get("Community"),
            _ => char.ToUpperInvariant(trackName[0]) + trackName[1..]
        };

        /// <summary>The style class of the link's button.</summary>
        public string ussClass => $"ms-social-{trackName}";
    }
}

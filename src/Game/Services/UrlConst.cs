namespace Vantrel.Core;

/// <summary>Pages of the web that the game opens. Where players meet is a setting of the build.</summary>
public static class UrlConst
{
    private static string[] Channels => GameDataManager.IsChineseLangClient ? ["Qq", "Bilibili", "Douyin"] : ["Discord", "Youtube", "Tiktok"];

    /// <summary>Those for the player's language that this build has an address for.</summary>
    public static IReadOnlyList<SocialLink> GetSocialLinks() => [.. Channels.Select(LinkTo).Append(Forum).Where(static link => link.url.Length > 0)];

    /// <summary>The chat for the player's language, else the forum of the server. It may have no address.</summary>
    public static SocialLink Community => LinkTo(Channels[0]) is { url.Length: > 0 } chat ? chat : Forum;

    private static SocialLink Forum => new("forum", AccountManager.IsConfigured ? $"{AccountManager.baseUrl}/{WebPaths.ForumPage}" : "");

    /// <summary>The terms of whoever has built the game, else those of the server in use. Empty if neither has any.</summary>
    public static string Eula => PageOr("LinkEula", WebPaths.AgreementPage);
    public static string Privacy => PageOr("LinkPrivacy", WebPaths.PrivacyPage);

    /// <summary>Who plays, and how much.</summary>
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

    /// <param name="trackName">What reports call it.</param>
    public readonly record struct SocialLink(string trackName, string url)
    {
        /// <summary>What players call it; channels have the same name in every language.</summary>
        public string Title => trackName switch
        {
            "qq" => "QQ",
            "forum" => LocalizationManager.Get("Community"),
            _ => char.ToUpperInvariant(trackName[0]) + trackName[1..]
        };

        /// <summary>The style class of its button.</summary>
        public string ussClass => $"ms-social-{trackName}";
    }
}

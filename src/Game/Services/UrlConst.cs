namespace Vantrel.Core;

/// <summary>Where players meet. The addresses are settings of the build.</summary>
public static class UrlConst
{
    private static string[] Channels => GameDataManager.IsChineseLangClient ? ["Qq", "Bilibili", "Douyin"] : ["Discord", "Youtube", "Tiktok"];

    /// <summary>Those for the player's language that this build has an address for.</summary>
    public static IReadOnlyList<SocialLink> GetSocialLinks() => [.. Channels.Select(LinkTo).Where(static link => link.url.Length > 0)];

    /// <summary>Opens the chat.</summary>
    public static void JumpCommunity()
    {
        SocialLink chat = LinkTo(Channels[0]);
        DBManager.Instance.TrackEvent("go_community_action", chat.trackName);
        if (chat.url.Length > 0)
            WebViewManager.Instance.OpenURL(chat.url);
    }

    private static SocialLink LinkTo(string channel) => new(channel.ToLowerInvariant(), BuildSetting.Get($"Link{channel}"));

    /// <param name="trackName">What reports call it.</param>
    public readonly record struct SocialLink(string trackName, string url)
    {
        /// <summary>The style class of its button.</summary>
        public string ussClass => $"ms-social-{trackName}";
    }
}

namespace Vantrel.Core;

/// <summary>Ways to pages of the web. Only those are shown that this build has an address for.</summary>
internal static class LinkRows
{
    /// <summary>Where players meet.</summary>
    public static void AddCommunity(SettingRows rows, string section) =>
        Add(rows, section, [.. UrlConst.GetSocialLinks().Select(static link => (link.trackName == "qq" ? "QQChannel" : link.Title, link.Title, link.url))]);

    /// <summary>What the supervised edition has to name.</summary>
    public static void AddOfficial(SettingRows rows, string section) =>
        Add(rows, section, [.. ((string[])["GameIssue", "GovRecord"]).Select(static name => (name, $"Link{name}", BuildSetting.Get($"Link{name}")))]);

    private static void Add(SettingRows rows, string section, List<(string Name, string Label, string Url)> links)
    {
        links.RemoveAll(static link => link.Url.Length == 0);
        if (links.Count > 0)
            rows.AddSection(section, "Links");
        foreach ((string name, string label, string url) in links)
            rows.AddButton(name, label, "OpenLink", () => WebViewManager.Instance.OpenURL(url));
    }
}

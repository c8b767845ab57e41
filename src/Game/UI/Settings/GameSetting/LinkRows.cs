namespace Vantrel.Core;

/// <summary>Rows with web links. Links without an address in this build are left out.</summary>
internal static class LinkRows
{
    /// <summary>Adds links to the community.</summary>
    public static void AddCommunity(SettingRows rows, string section) =>
        Add(rows, section, [.. UrlConst.GetSocialLinks().Select(static link => (link.trackName == "qq" ? "QQChannel" : link.Title, link.Title, link.url))]);

    /// <summary>Adds the links that the supervised edition must show.</summary>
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

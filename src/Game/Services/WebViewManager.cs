namespace Vantrel.Core;

/// <summary>Opens pages of the web in the player's browser.</summary>
public sealed class WebViewManager : IManager<WebViewManager>
{
    /// <summary>
    /// Opens a page and returns at once. Addresses also come out of downloaded texts, and the system would start programs or
    /// open files for other kinds of address: only pages are passed on.
    /// </summary>
    public void OpenURL(string url)
    {
        if (Uri.TryCreate(url, UriKind.Absolute, out Uri? page) && (page.Scheme == Uri.UriSchemeHttps || page.Scheme == Uri.UriSchemeHttp))
            SceneHost.Current.Service<DisplayService>().Display.OpenPage(page);
        else
            GameLog.Error(LogModule.Platform, $"This is no page of the web and stays closed: {AccountManager.WithoutQuery(url)}");
    }
}

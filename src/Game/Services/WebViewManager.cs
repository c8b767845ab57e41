namespace Vantrel.Core;

/// <summary>Opens web pages in the player's browser, and tells him if the system cannot.</summary>
public sealed class WebViewManager : IManager<WebViewManager>
{
    private const float NoticeMs = 5000;

    private IDisplay _display = null!;

    /// <summary>
    /// Opens a page and returns at once. Accepts HTTP addresses only: some come from downloaded texts, and for other schemes the system
    /// would start programs or open files.
    /// </summary>
    public void OpenURL(string url)
    {
        if (Uri.TryCreate(url, UriKind.Absolute, out Uri? page) && (page.Scheme == Uri.UriSchemeHttps || page.Scheme == Uri.UriSchemeHttp))
            _display.OpenPage(page);
        else
            GameLog.Error(LogModule.Platform, $"This is no page of the web and stays closed: {AccountManager.WithoutQuery(url)}");
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        _display = SceneHost.Current.Service<DisplayService>().Display;
        Listen(() => _display.OpenFailed += OnOpenFailed, () => _display.OpenFailed -= OnOpenFailed);
    }

    private static void OnOpenFailed(string what) => GameDialog.ShowToast(LocalizationManager.Format("NothingOpens", what), NoticeMs);
}

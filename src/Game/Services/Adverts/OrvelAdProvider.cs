/*
 * Keeps one announcement and its picture, and shows them as a banner, the only kind of advert
 * offered here. A banner that is asked for before an announcement is held starts a fetch, and the
 * end of the fetch opens it if it is still requested. The two banner flags prevent a second card
 * and are cleared together on hiding.
 */
namespace Vantrel.Core;

/// <summary>Shows the server's announcements on a card at the top of the screen.</summary>
public sealed class OrvelAdProvider : AdProviderBase
{
    private PromoInfo? _promo;
    private UiSprite? _cover;
    private bool _fetching;
    private bool _bannerShowing;
    private bool _bannerLoaded;

    public override string Name => "OrvelAd";
    public override bool IsAvailable => AccountManager.IsConfigured;
    public override AdCapabilities Capabilities => AdCapabilities.Banner;
    public override bool IsRewardAdReady => false;
    public override bool IsInterstitialReady => false;
    public override bool IsBannerLoaded => _bannerLoaded;

    public override void Initialize() => FetchAsync().Forget("The server's announcement");

    protected override bool DoShowRewardAd(Action? onRewarded, Action? onFailed) => false;
    protected override void DoShowInterstitial() { }

    protected override void DoShowBanner(AdBannerPosition position)
    {
        if (_bannerShowing)
            return;

        // Null also after a failed or empty answer, so a later request tries again. During a
        // running fetch this call does nothing.
        if (_promo is null)
            Initialize();
        else
            OpenBanner(_promo);
    }

    protected override void DoHideBanner()
    {
        if (!_bannerShowing)
            return;

        _bannerShowing = _bannerLoaded = false;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.ORVEL_AD_BANNER);
    }

    private async Task FetchAsync()
    {
        if (_fetching)
            return;

        _fetching = true;
        try
        {
            // Set before the picture arrives, so a banner requested in between opens without
            // waiting for it.
            _promo = await OrvelAdApi.FetchFeedAsync();
            _cover = _promo is null ? null : await RemoteImageCache.Default.GetAsync(OrvelAdApi.BuildImageUrl(_promo.imageResourceId), RemoteImageCache.SizeCard);
        }
        finally
        {
            // Also runs after an exception, which would otherwise block all later fetches.
            _fetching = false;
        }

        // The banner may have been hidden or opened during the waits.
        if (IsBannerRequested && _promo is not null && !_bannerShowing)
            OpenBanner(_promo);
    }

    private void OpenBanner(PromoInfo promo)
    {
        _bannerShowing = true;
        string locale = LocalizationManager.GetBcp47();
        UDocUIManager.Instance.ShowGameComponentUI<OrvelAdBannerCtrl>(UDocUIEnum.ORVEL_AD_BANNER, banner =>
        {
            banner.Bind(new OrvelAdBannerData(
                OrvelAdApi.PickLocale(promo.title, locale),
                OrvelAdApi.PickLocale(promo.description, locale),
                _cover,
                OrvelAdApi.BuildImageUrl(promo.imageResourceId),
                () =>
                {
                    // Without a configured server or an id there is no address, and the click does
                    // nothing.
                    if (OrvelAdApi.BuildGoUrl(promo.id, locale) is { } page)
                        WebViewManager.Instance.OpenURL(page);
                },
                AdManager.HideBanner));
            _bannerLoaded = true;
        });
    }
}

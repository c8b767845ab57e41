namespace Vantrel.Core;

/// <summary>Shows adverts through the registered providers. Without any provider there are no adverts, and every reward is free.</summary>
public static class AdManager
{
    private static readonly List<IAdProvider> Providers = [];
    private static IAdProvider? _active;

    public static bool IsBannerRequested => Active.IsBannerRequested;
    public static bool IsBannerShown => Active.IsBannerRequested && Active.IsBannerLoaded;

    private static IAdProvider Active => _active ??= Providers.FirstOrDefault(static provider => provider.IsAvailable) ?? new NullAdProvider();

    /// <summary>Registers the server's announcements, the only adverts there are.</summary>
    public static void Initialize()
    {
        Providers.RemoveAll(static provider => provider is WeightedAdProvider);   // left over from an earlier game of this process
        _active = null;
        if (AccountManager.IsConfigured)
            RegisterProvider(new WeightedAdProvider((new OrvelAdProvider(), 1), (new NullAdProvider(), 1)));
        Active.Initialize();
    }

    /// <summary>Adds a provider. The first one that is available shows all adverts.</summary>
    public static void RegisterProvider(IAdProvider provider)
    {
        if (!Providers.Contains(provider))
            Providers.Add(provider);
        _active = null;
    }

    public static void ShowBanner(AdBannerPosition position = AdBannerPosition.Top) => Active.ShowBanner(position);
    public static void HideBanner() => Active.HideBanner();
    public static void ShowInterstitial() => Active.ShowInterstitial();

    /// <summary>Shows an advert for a reward. True if an advert is shown, or none is needed; the reward may come at once.</summary>
    public static bool PlayRewardAD(Action? onRewarded, Action? onFailed = null) => Active.ShowRewardAd(onRewarded, onFailed);

    /// <summary>Opens the provider's own debugger, if it has one.</summary>
    public static void ShowDebuggerUI() => Active.ShowDebuggerUI();
}

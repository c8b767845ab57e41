namespace Vantrel.Core;

/// <summary>Adverts, for whoever has a place for one. Where nobody has any, there are none, and every reward is free.</summary>
public static class AdManager
{
    private static readonly List<IAdProvider> Providers = [];
    private static IAdProvider? _active;

    public static bool IsBannerRequested => Active.IsBannerRequested;
    public static bool IsBannerShown => Active.IsBannerRequested && Active.IsBannerLoaded;

    private static IAdProvider Active => _active ??= Providers.FirstOrDefault(static provider => provider.IsAvailable) ?? new NullAdProvider();

    /// <summary>A server may have something to announce; beside that there is nothing to sell.</summary>
    public static void Initialize()
    {
        Providers.RemoveAll(static provider => provider is WeightedAdProvider);   // of an earlier game of this process
        _active = null;
        if (AccountManager.IsConfigured)
            RegisterProvider(new WeightedAdProvider((new OrvelAdProvider(), 1), (new NullAdProvider(), 1)));
        Active.Initialize();
    }

    /// <summary>The first one that is available serves. The choice is made anew each time.</summary>
    public static void RegisterProvider(IAdProvider provider)
    {
        if (!Providers.Contains(provider))
            Providers.Add(provider);
        _active = null;
    }

    public static void ShowBanner(AdBannerPosition position = AdBannerPosition.Top) => Active.ShowBanner(position);
    public static void HideBanner() => Active.HideBanner();
    public static void ShowInterstitial() => Active.ShowInterstitial();

    /// <summary>True if an advert is shown, or none is needed. The reward may come at once.</summary>
    public static bool PlayRewardAD(Action? onRewarded, Action? onFailed = null) => Active.ShowRewardAd(onRewarded, onFailed);

    /// <summary>Opens what the provider has to look into itself, if it has anything.</summary>
    public static void ShowDebuggerUI() => Active.ShowDebuggerUI();
}

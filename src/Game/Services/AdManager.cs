namespace Vantrel.Core;

/// <summary>Somebody who shows adverts.</summary>
public interface IAdProvider
{
    bool IsAvailable { get; }

    /// <summary>A banner is wanted, and it is there.</summary>
    bool IsBannerRequested { get; }
    bool IsBannerLoaded { get; }

    void ShowBanner();
    void HideBanner();
    void ShowInterstitial();

    /// <summary>False if there is nothing to show; <paramref name="onFailed"/> has been called then.</summary>
    bool ShowRewardAd(Action? onRewarded, Action? onFailed);
}

/// <summary>Shows nothing, and gives every reward at once.</summary>
public sealed class NullAdProvider : IAdProvider
{
    public bool IsAvailable => true;
    public bool IsBannerRequested { get; private set; }
    public bool IsBannerLoaded => false;

    public void ShowBanner() => IsBannerRequested = true;
    public void HideBanner() => IsBannerRequested = false;
    public void ShowInterstitial() { }

    public bool ShowRewardAd(Action? onRewarded, Action? onFailed)
    {
        onRewarded?.Invoke();
        return true;
    }
}

/// <summary>Adverts, for whoever has a place for one. As long as nobody registers a provider, there are none.</summary>
public static class AdManager
{
    private static readonly List<IAdProvider> Providers = [];
    private static IAdProvider? _active;

    public static bool IsBannerRequested => Active.IsBannerRequested;
    public static bool IsBannerShown => Active.IsBannerRequested && Active.IsBannerLoaded;

    private static IAdProvider Active => _active ??= Providers.FirstOrDefault(static provider => provider.IsAvailable) ?? new NullAdProvider();

    /// <summary>The first one that is available serves. The choice is made anew each time.</summary>
    public static void RegisterProvider(IAdProvider provider)
    {
        if (!Providers.Contains(provider))
            Providers.Add(provider);
        _active = null;
    }

    public static void ShowBanner() => Active.ShowBanner();
    public static void HideBanner() => Active.HideBanner();
    public static void ShowInterstitial() => Active.ShowInterstitial();

    /// <summary>True if an advert is shown, or none is needed. The reward may come at once.</summary>
    public static bool PlayRewardAD(Action? onRewarded, Action? onFailed = null) => Active.ShowRewardAd(onRewarded, onFailed);
}

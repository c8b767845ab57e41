namespace Vantrel.Core;

[Flags]
public enum AdCapabilities { None = 0, Banner = 1, Interstitial = 2, Rewarded = 4 }

public enum AdBannerPosition { Top = 0, Bottom = 1 }

/// <summary>A provider of adverts.</summary>
public interface IAdProvider
{
    string Name { get; }
    bool IsAvailable { get; }
    AdCapabilities Capabilities { get; }
    bool IsRewardAdReady { get; }
    bool IsInterstitialReady { get; }

    /// <summary>Whether a banner has been requested. It may not have loaded yet.</summary>
    bool IsBannerRequested { get; }
    bool IsBannerLoaded { get; }

    void Initialize();
    void ShowDebuggerUI();
    void ShowBanner(AdBannerPosition position);
    void HideBanner();
    void ShowInterstitial();

    /// <summary>Shows an advert for a reward. Returns false if there is none; <paramref name="onFailed"/> has been called then.</summary>
    bool ShowRewardAd(Action? onRewarded, Action? onFailed);
}

/// <summary>Base class of advert providers. Keeps a pause between two full-screen adverts.</summary>
public abstract class AdProviderBase : IAdProvider
{
    /// <summary>Minimum pause between two full-screen adverts, in seconds of real time.</summary>
    public const float InterstitialCooldownSeconds = 120;

    private float _lastInterstitialTime = float.NegativeInfinity;

    public abstract string Name { get; }
    public abstract bool IsAvailable { get; }
    public abstract AdCapabilities Capabilities { get; }
    public abstract bool IsRewardAdReady { get; }
    public abstract bool IsInterstitialReady { get; }
    public abstract bool IsBannerLoaded { get; }
    public bool IsBannerRequested { get; private set; }

    public virtual void Initialize() { }
    public virtual void ShowDebuggerUI() { }

    public bool ShowRewardAd(Action? onRewarded, Action? onFailed)
    {
        if (IsRewardAdReady)
            return DoShowRewardAd(onRewarded, onFailed);

        onFailed?.Invoke();
        return false;
    }

    public void ShowInterstitial()
    {
        if (GameTime.RealNow - _lastInterstitialTime < InterstitialCooldownSeconds || !IsInterstitialReady)
            return;

        DoShowInterstitial();
        MarkInterstitialShown();
    }

    public void ShowBanner(AdBannerPosition position)
    {
        IsBannerRequested = true;
        DoShowBanner(position);
    }

    public void HideBanner()
    {
        IsBannerRequested = false;
        DoHideBanner();
    }

    protected void MarkInterstitialShown() => _lastInterstitialTime = GameTime.RealNow;

    protected abstract bool DoShowRewardAd(Action? onRewarded, Action? onFailed);
    protected abstract void DoShowInterstitial();
    protected abstract void DoShowBanner(AdBannerPosition position);
    protected abstract void DoHideBanner();
}

/// <summary>Shows nothing, and gives every reward at once.</summary>
public sealed class NullAdProvider : AdProviderBase
{
    public override string Name => "Null";
    public override bool IsAvailable => true;
    public override AdCapabilities Capabilities => AdCapabilities.Rewarded;
    public override bool IsRewardAdReady => true;
    public override bool IsInterstitialReady => false;
    public override bool IsBannerLoaded => false;

    protected override bool DoShowRewardAd(Action? onRewarded, Action? onFailed)
    {
        onRewarded?.Invoke();
        return true;
    }

    protected override void DoShowInterstitial() { }
    protected override void DoShowBanner(AdBannerPosition position) { }
    protected override void DoHideBanner() { }
}

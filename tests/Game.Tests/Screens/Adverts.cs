/*
 * Stands in for an advertising provider in tests: it reports a loaded banner, refuses reward ads,
 * has no interstitial ready, and its show and hide methods are empty.
 */
using Vantrel.Core;

namespace Vantrel.Tests.UI.Framework;

/// <summary>An advertising provider whose banner is ready at once, and shows nothing.</summary>
internal sealed class Adverts : AdProviderBase
{
    /// <summary>
    /// Set this to false and IsAvailable, which reads it, turns false too.
    /// </summary>
    public bool IsThere { get; set; } = true;
    public override string Name => "Test";
    public override bool IsAvailable => IsThere;
    public override AdCapabilities Capabilities => AdCapabilities.Banner;
    public override bool IsRewardAdReady => false;
    public override bool IsInterstitialReady => false;
    public override bool IsBannerLoaded => true;

    protected override bool DoShowRewardAd(Action? onRewarded, Action? onFailed) => false;
    protected override void DoShowInterstitial() { }
    protected override void DoShowBanner(AdBannerPosition position) { }
    protected override void DoHideBanner() { }
}

/*
 * Checks how the weighted advert provider shares its calls between two counting providers, and
 * which text an announcement gets for a locale. The draw is a variable of the test, so a chosen
 * number takes the place of chance. Calls go through the weighted provider to the nested one,
 * whose public counters show who was picked.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Services;

public sealed class AdvertTests
{
    [Fact]
    public void Weights_decide_who_shows_an_advert_and_a_pause_follows()
    {
        using HeadlessGame game = HeadlessGame.Start(1, static () => { });
        Provider light = new(), heavy = new();
        int draw = 0;
        var both = new WeightedAdProvider(_ => draw, (light, 1), (heavy, 3));
        // With weights 1 and 3, draw 0 falls to the light provider and draws 1 to 3 to the heavy
        // one. Two banners per draw make 2 and 6.
        foreach (int next in new[] { 0, 1, 2, 3 })
        {
            draw = next;
            both.ShowBanner(AdBannerPosition.Top);
            both.ShowBanner(AdBannerPosition.Top);
            both.HideBanner();
        }

        Assert.Equal((2, 6), (light.Banners, heavy.Banners));

        draw = 3;
        // The pause is bracketed: after 119 a second interstitial is dropped, after 121 it is
        // shown.
        both.ShowInterstitial();
        game.Run(119);
        both.ShowInterstitial();
        Assert.Equal(1, heavy.Interstitials);
        game.Run(2);
        both.ShowInterstitial();
        Assert.Equal((0, 2), (light.Interstitials, heavy.Interstitials));

        int refusals = 0;
        // No provider has a reward ad ready, so the call returns false and reports the failure
        // exactly once.
        Assert.False(both.ShowRewardAd(null, () => refusals++));
        Assert.Equal(1, refusals);
    }

    [Theory]
    [InlineData("de-DE", "Hallo")]
    [InlineData("fr-FR", "Hello")]
    [InlineData("", "Hello")]
    public void An_announcement_speaks_the_player_s_language_or_english(string locale, string text) =>
        Assert.Equal(text, OrvelAdApi.PickLocale(new() { ["fr-FR"] = "", ["de-DE"] = "Hallo", ["en-US"] = "Hello" }, locale));

    private sealed class Provider : AdProviderBase
    {
        public int Banners, Interstitials;
        public override string Name => "Test";
        public override bool IsAvailable => true;
        public override AdCapabilities Capabilities => AdCapabilities.Banner | AdCapabilities.Interstitial | AdCapabilities.Rewarded;
        public override bool IsRewardAdReady => false;
        public override bool IsInterstitialReady => true;
        public override bool IsBannerLoaded => true;

        protected override bool DoShowRewardAd(Action? onRewarded, Action? onFailed) => true;
        protected override void DoShowInterstitial() => Interstitials++;
        protected override void DoShowBanner(AdBannerPosition position) => Banners++;
        protected override void DoHideBanner() { }
    }
}

/*
 * Stands in for several providers and passes each request to one that is available and has the
 * needed capability. Banners and full-screen adverts go to a provider drawn by weight, while
 * rewarded adverts try the providers in their given order. The drawn banner provider is
 * remembered, so that showing again and hiding reach the same one. Full-screen adverts also share
 * one cooldown across all providers.
 */
namespace Vantrel.Core;

/// <summary>Spreads banners and full-screen adverts over several providers, by their weights.</summary>
public sealed class WeightedAdProvider : IAdProvider
{
    // A random generator of its own: an advert must not change the random numbers of the battle.
    private static readonly Rand Choice = new((ulong)Environment.TickCount64);

    private readonly (IAdProvider Provider, int Weight)[] _entries;
    private readonly Func<int, int> _draw;
    private IAdProvider? _bannerProvider;
    /// <summary>
    /// Makes the elapsed time infinite, so the cooldown does not hold back the first advert.
    /// </summary>
    private float _lastInterstitialTime = float.NegativeInfinity;

    public WeightedAdProvider(params (IAdProvider Provider, int Weight)[] providers) : this(static total => Choice.Range(0, total), providers) { }

    /// <param name="draw">Gives a number from 0 to below its argument.</param>
    /// <param name="providers">At least one.</param>
    internal WeightedAdProvider(Func<int, int> draw, params (IAdProvider Provider, int Weight)[] providers)
    {
        if (providers.Length == 0)
            throw new ArgumentException("WeightedAdProvider needs at least one provider", nameof(providers));

        _draw = draw;
        // A negative weight would distort the total and the walk in PickWeighted, so it counts as
        // 0.
        _entries = [.. providers.Select(static entry => (entry.Provider, Math.Max(0, entry.Weight)))];
    }

    public string Name => "Weighted";
    public bool IsAvailable => Available.Any();
    public AdCapabilities Capabilities => Available.Aggregate(AdCapabilities.None, static (all, provider) => all | provider.Capabilities);
    public bool IsRewardAdReady => Eligible(AdCapabilities.Rewarded).Any(static entry => entry.Provider.IsRewardAdReady);
    public bool IsInterstitialReady => Eligible(AdCapabilities.Interstitial).Any(static entry => entry.Provider.IsInterstitialReady);
    public bool IsBannerRequested => _bannerProvider is not null;
    public bool IsBannerLoaded => _bannerProvider is { IsBannerLoaded: true };

    /// <summary>
    /// Evaluated anew at each use, so a provider that becomes available later is included.
    /// </summary>
    private IEnumerable<IAdProvider> Available => _entries.Select(static entry => entry.Provider).Where(static provider => provider.IsAvailable);

    public void Initialize()
    {
        foreach (IAdProvider provider in Available)
            provider.Initialize();
    }

    public void ShowDebuggerUI()
    {
        foreach (IAdProvider provider in Available)
            provider.ShowDebuggerUI();
    }

    public bool ShowRewardAd(Action? onRewarded, Action? onFailed)
    {
        foreach ((IAdProvider provider, _) in Eligible(AdCapabilities.Rewarded))
        {
            // Null is passed because a later provider may still show an advert. The caller's
            // onFailed runs below, once all have been passed over.
            if (provider.IsRewardAdReady && provider.ShowRewardAd(onRewarded, null))
                return true;
        }

        onFailed?.Invoke();
        return false;
    }

    public void ShowInterstitial()
    {
        // The cooldown is checked first, so no draw happens during it. If no provider is ready,
        // the time stays unchanged and the next call can try at once.
        if (GameTime.RealNow - _lastInterstitialTime < AdProviderBase.InterstitialCooldownSeconds
            || PickWeighted(Eligible(AdCapabilities.Interstitial).Where(static entry => entry.Provider.IsInterstitialReady)) is not { } provider)
            return;

        provider.ShowInterstitial();
        _lastInterstitialTime = GameTime.RealNow;
    }

    /// <summary>Shows a banner by a random provider, which is used until the banner is hidden.</summary>
    public void ShowBanner(AdBannerPosition position)
    {
        // If none is eligible this stays null, and the next call draws again.
        _bannerProvider ??= PickWeighted(Eligible(AdCapabilities.Banner));
        _bannerProvider?.ShowBanner(position);
    }

    public void HideBanner()
    {
        _bannerProvider?.HideBanner();
        _bannerProvider = null;
    }

    private IEnumerable<(IAdProvider Provider, int Weight)> Eligible(AdCapabilities capability) =>
        _entries.Where(entry => entry.Provider.IsAvailable && entry.Provider.Capabilities.HasFlag(capability));

    /// <summary>Picks a provider at random by its weight. The first one if none has a weight; null if there is none.</summary>
    private IAdProvider? PickWeighted(IEnumerable<(IAdProvider Provider, int Weight)> from)
    {
        (IAdProvider Provider, int Weight)[] entries = [.. from];
        int total = entries.Sum(static entry => entry.Weight);
        // With weights 3, 0 and 1 the draw is 0 to 3. A draw of 2 becomes -1 at the first
        // provider, which is picked. A draw of 3 becomes 0, stays 0 at the second and becomes -1
        // at the third.
        int draw = total > 0 ? _draw(total) : 0;
        foreach ((IAdProvider provider, int weight) in entries)
        {
            draw -= weight;
            if (draw < 0)
                return provider;
        }

        // Reached when all weights are 0 or there are no entries. The default entry of an empty
        // array has a null provider.
        return entries.FirstOrDefault().Provider;
    }
}

/*
 * Queries featured packages on activation, and clones a slide and a dot for each. _index is the
 * current slide: the timer advances it, and ShowSlide turns it into the active dot and the
 * sideways offset of the track. A resize of the viewport runs ShowSlide again, because widths and
 * offset are in its units.
 */
using Avalonia.Controls;
using Avalonia.Media;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>Slideshow of packages from the online workshop. Hidden if there are none.</summary>
public sealed class GarageModBannerXmlComponent : GarageXmlComponent
{
    private const int MAX_SLIDES = 6;
    private const float SLIDE_INTERVAL_MS = 5000;

    private UiTimer? _autoAdvance;
    private int _index;

    public override void OnActivate()
    {
        // A supervised version, or one without the query delegate, never starts loading.
        if (!GameDataManager.isSupervisedVersion && NetworkDelegateUtil.QueryFeaturedModPackagesDelegate is { } query)
            LoadAsync(query).Forget("The featured packages");
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(() => view.ModBannerViewport.SizeChanged += OnViewportResized, () => view.ModBannerViewport.SizeChanged -= OnViewportResized);
    }

    public override void RemoveListeners()
    {
        _autoAdvance?.Pause();
        base.RemoveListeners();
    }

    private async Task LoadAsync(QueryFeaturedModPackagesDelegate query)
    {
        // Taken before the await, so that the check afterwards concerns the life in which the
        // query began.
        CancellationToken alive = AliveToken;
        List<FeaturedModPackageInfo>? packs = await query(MAX_SLIDES);
        if (alive.IsCancellationRequested || packs is not { Count: > 0 })
            return;

        foreach (FeaturedModPackageInfo pack in packs)
        {
            // Slides and dots are added in pairs, because ShowSlide uses the same index for both.
            BindSlide(ctrl.GetTemplate("tpl-mod-banner-slide")!.CloneInto(view.ModBannerTrack), pack);
            ctrl.GetTemplate("tpl-mod-banner-dot")!.CloneInto(view.ModBannerDots);
        }

        view.ModBanner.IsVisible = true;
        view.ModBannerDots.IsVisible = packs.Count > 1;
        ShowSlide();
        // A single slide needs no timer, and so _autoAdvance stays null.
        if (packs.Count > 1)
            _autoAdvance = view.ModBanner.Every(SLIDE_INTERVAL_MS, AdvanceSlide);
    }

    private static void BindSlide(Control slide, FeaturedModPackageInfo pack)
    {
        slide.Tag = pack.Guid;
        slide.Part<TextBlock>("banner-name").Text = pack.DisplayName;
        slide.Part<TextBlock>("banner-author").Text = pack.Author;
        TextBlock rate = slide.Part<TextBlock>("banner-rate");
        // The rate is already in percent: 92.6 shows as 93%. MathF.Round takes exact halves to the
        // even number, so 86.5 gives 86%.
        rate.Text = $"{(int)MathF.Round(pack.RecommendationRate)}%";
        rate.IsVisible = pack.TotalReviews > 0;
        RemoteImageCache.Default.ShowAsync(slide.Part<Icon>("banner-cover"), pack.CoverUrl, RemoteImageCache.SizeHero).Forget("The cover of a package");
        UDocUIUtil.OnClick(slide, () =>
        {
            DBManager.Instance.TrackEvent("click_featured_mod", new Dictionary<string, object> { ["guid"] = pack.Guid });
            NetworkDelegateUtil.ShowModPackageDelegate?.Invoke(pack.Guid);
        });
    }

    private void AdvanceSlide()
    {
        // Wraps to the start: with three slides, 2 is followed by 0. The timer runs only with
        // several slides, so the divisor is not zero.
        _index = (_index + 1) % view.ModBannerTrack.Children.Count;
        ShowSlide();
    }

    private void OnViewportResized(object? sender, SizeChangedEventArgs e) => ShowSlide();

    private void ShowSlide()
    {
        // Every slide is as wide as the viewport. At width 400 and index 2, the track moves to
        // -800, which brings the third slide into view. The track's RenderTransform must be a
        // TranslateTransform, or the cast below throws.
        double width = view.ModBannerViewport.Bounds.Width;
        for (int i = 0; i < view.ModBannerTrack.Children.Count; i++)
        {
            view.ModBannerTrack.Children[i].Width = width;
            view.ModBannerDots.Children[i].Classes.Set("gp-mod-banner-dot-active", i == _index);
        }

        ((TranslateTransform)view.ModBannerTrack.RenderTransform!).X = -_index * width;
    }
}

/*
 * Shows an announcement with a title, a description and an optional cover, and passes clicks to
 * the actions of the data last given to Bind. OnActivate has to run before Bind, because it sets
 * _view. The click handlers are attached once and read _data at each click, so another Bind
 * changes the actions without adding handlers.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Content of the banner, and its actions.</summary>
public sealed record OrvelAdBannerData(string Title, string Description, UiSprite? Cover, string? CoverUrl, Action OnClick, Action OnClose);

/// <summary>A card at the top of the screen with the server's announcement.</summary>
public sealed class OrvelAdBannerCtrl : UIGameComponent
{
    private OrvelAdBanner_ViewBinding _view = null!;
    /// <summary>
    /// Null until the first Bind; clicks before that do nothing.
    /// </summary>
    private OrvelAdBannerData? _data;

    public override string GetLoadPath() => "orveladbanner_ui.udoc";
    public override int GetUIOrder() => 50;
    public override Type GetViewType() => typeof(OrvelAdBanner_ViewBinding);

    public override void OnActivate()
    {
        _view = (OrvelAdBanner_ViewBinding)ViewResource;
        _view.CardButton.Click += (_, _) => _data?.OnClick();
        _view.CloseButton.Click += (_, _) => _data?.OnClose();
    }

    public void Bind(OrvelAdBannerData data)
    {
        _data = data;
        _view.TitleLabel.Text = data.Title;
        _view.DescriptionLabel.Text = data.Description;
        _view.CoverImage.Sprite = data.Cover;
        _view.CoverImage.IsVisible = data.Cover is not null;
        // Without a cover, the image held for an earlier banner is released.
        if (data.Cover is null)
            RemoteImageCache.Default.ReleaseFor(_view.CoverImage);
        else
            RemoteImageCache.Default.HoldFor(_view.CoverImage, data.CoverUrl);
    }
}

public sealed class OrvelAdBanner_ViewBinding : UdocUIViewResource
{
    public Button CardButton = null!;
    public Icon CoverImage = null!;
    public TextBlock TitleLabel = null!;
    public TextBlock DescriptionLabel = null!;
    public Button CloseButton = null!;
}

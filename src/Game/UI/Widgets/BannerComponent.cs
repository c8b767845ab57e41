using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A gap in the layout of a canvas screen, as high as the advertising banner and only while there is one.</summary>
public sealed class BannerComponent : Control
{
    private const float PollIntervalMs = 250;

    public BannerComponent() => this.Every(PollIntervalMs, Apply);

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        Apply();
    }

    private void Apply() => Height = AdManager.IsBannerShown ? BannerOffsetHelper.BannerHeight : 0;
}

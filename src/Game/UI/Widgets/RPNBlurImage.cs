using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Media.Immutable;

namespace Vantrel.Core;

/// <summary>Frosted glass: blurs the scene behind it, and tints it. Other parts of the UI stay sharp.</summary>
public sealed class RPNBlurImage : Control
{
    private static readonly List<RPNBlurImage> Shown = [];

    public Avalonia.Media.Color blurColor { get; set; } = Colors.Transparent;

    /// <summary>Enables the renderer's blur only while a screen with such an element is open.</summary>
    public static void RefreshRenderFeature()
    {
        if (!RPNQualityManager.IsValid)
            return;

        RpnPipelineUtils.GetRendererFeature<BackdropBlurFeature>()?.FindAreas = FindAreas;
        RPNQualityManager.Instance.SetBlur(Shown.Count > 0);
    }

    public override void Render(DrawingContext context) => context.FillRectangle(new ImmutableSolidColorBrush(blurColor), new Rect(Bounds.Size));

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        Shown.Add(this);
        RefreshRenderFeature();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        Shown.Remove(this);
        RefreshRenderFeature();
    }

    private static void FindAreas(List<RectF> areas)
    {
        foreach (RPNBlurImage image in Shown)
        {
            if (!image.IsEffectivelyVisible || TopLevel.GetTopLevel(image) is not { Bounds: { Width: > 0, Height: > 0 } whole } window
                || image.TransformToVisual(window) is not { } toWindow)
                continue;

            Rect area = new Rect(image.Bounds.Size).TransformToAABB(toWindow);
            areas.Add(new RectF((float)(area.X / whole.Width), (float)(1 - area.Bottom / whole.Height), (float)(area.Width / whole.Width), (float)(area.Height / whole.Height)));
        }
    }
}

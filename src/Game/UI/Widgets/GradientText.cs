using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Media.Immutable;

namespace Vantrel.RPNCore;

/// <summary>Text with an opacity gradient, vertical and horizontal, over the whole text or each letter.</summary>
public sealed class GradientText : TextBlock
{
    public double alphaTop { get; set => Change(ref field, value, min: 0); } = 1;
    public double alphaBottom { get; set => Change(ref field, value, min: 0); } = 1;
    public double alphaLeft { get; set => Change(ref field, value, min: 0); } = 1;
    public double alphaRight { get; set => Change(ref field, value, min: 0); } = 1;

    /// <summary>From -1 to 1. At 1, the whole text has the opacity of its top or right side.</summary>
    public double gradientOffsetVertical { get; set => Change(ref field, value, min: -1); }
    public double gradientOffsetHorizontal { get; set => Change(ref field, value, min: -1); }

    public bool splitTextGradient
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    }

    protected override Type StyleKeyOverride => typeof(TextBlock);

    public void Refresh() => InvalidateVisual();

    protected override void RenderTextLayout(DrawingContext context, Point origin)
    {
        int length = Text?.Length ?? 0, each = splitTextGradient ? 1 : length;
        for (int first = 0; first < length; first += each)
        {
            Rect area = TextLayout.HitTestTextRange(first, each).Aggregate(default(Rect), static (all, line) => all.Union(line)).Translate(origin);
            if (area is not { Width: > 0, Height: > 0 })
                continue;

            using (context.PushClip(area))
            using (context.PushOpacityMask(Fade(area.BottomLeft, area.TopLeft, alphaBottom, alphaTop, gradientOffsetVertical), area))
            using (context.PushOpacityMask(Fade(area.TopLeft, area.TopRight, alphaLeft, alphaRight, gradientOffsetHorizontal), area))
                base.RenderTextLayout(context, origin);
        }
    }

    private static ImmutableLinearGradientBrush Fade(Point from, Point to, double fromAlpha, double toAlpha, double offset)
    {
        Point shift = (from - to) * offset;
        return new ImmutableLinearGradientBrush([Stop(0, fromAlpha), Stop(1, toAlpha)],
            startPoint: new RelativePoint(from + shift, RelativeUnit.Absolute), endPoint: new RelativePoint(to + shift, RelativeUnit.Absolute));

        static ImmutableGradientStop Stop(double at, double alpha) => new(at, Avalonia.Media.Color.FromArgb((byte)(alpha * 255), 255, 255, 255));
    }

    private void Change(ref double stored, double value, double min)
    {
        stored = Math.Clamp(value, min, 1);
        Refresh();
    }
}

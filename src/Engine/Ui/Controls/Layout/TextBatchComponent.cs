using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.VisualTree;

namespace Vantrel.Engine;

/// <summary>A layer of a screen that draws the labels of its <see cref="TextBatchComponent"/>s together, above everything before it.</summary>
public sealed class TextBatchRootComponent : Canvas
{
    public TextBatchRootComponent() => IsHitTestVisible = false;
}

/// <summary>
/// Reserves the space of a label, and moves the label itself to the screen's <see cref="TextBatchRootComponent"/>. There it follows this
/// element's position and visibility, and is removed with it. Without such a layer the label stays in this element.
/// </summary>
public sealed class TextBatchComponent : Decorator
{
    private const float SlowMilliseconds = 250;

    private readonly TranslateTransform _place = new();
    private TextBatchRootComponent? _root;
    private Control? _text;
    private UiTimer? _follow;

    /// <summary>Whether the label is updated in every frame, for labels that move. Others are updated four times a second.</summary>
    public bool updatePerFrame { get; set; }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        this.After(0, Rebind);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        _follow?.Pause();
        if (_text is not null)
        {
            _root!.Children.Remove(_text);
            (_text.RenderTransform, _text.IsVisible) = (null, true);
        }

        base.OnDetachedFromVisualTree(e);
    }

    protected override Size MeasureOverride(Size availableSize) => _text?.DesiredSize ?? base.MeasureOverride(availableSize);

    private void Rebind()
    {
        _root = this.GetVisualAncestors().SelectMany(static above => above.GetVisualChildren()).OfType<TextBatchRootComponent>().FirstOrDefault();
        if (_root is null || (_text ??= Child) is not { } text)
            return;

        Child = null;
        text.RenderTransform = _place;
        _root.Children.Add(text);
        _follow = this.Every(updatePerFrame ? 1 : SlowMilliseconds, Follow);
        Follow();
    }

    private void Follow()
    {
        _text!.IsVisible = IsEffectivelyVisible;
        (_place.X, _place.Y) = this.TranslatePoint(default, _root!) ?? default;
        if (_text.IsVisible && _text.DesiredSize != DesiredSize)
            InvalidateMeasure();
    }
}

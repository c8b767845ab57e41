using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Media;
using Vector = Avalonia.Vector;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Schematic of a part, with handles for editing its values.</summary>
/// <param name="host">Parent of the schematic.</param>
/// <param name="valueLabel">Shows the value under the pointer.</param>
/// <typeparam name="TPart">Identifies a handle. The default value stands for none.</typeparam>
/// <typeparam name="TValues">Type of the edited properties.</typeparam>
public abstract class SchematicControl<TPart, TValues>(Panel host, TextBlock? valueLabel) : PaintedElement where TPart : struct where TValues : class
{
    /// <summary>The edited properties; null while none are bound.</summary>
    protected TValues? _property;

    private SchematicDragSession? _drag;

    public Action? onBeginDrag { get; set; }
    public Action? onValueChanged { get; set; }
    public Action? onEndDrag { get; set; }

    /// <summary>Whether the player is dragging a handle. The schematic must then keep its scale, or it would move away from the pointer.</summary>
    protected bool IsDragging => Drag.IsDragging;
    protected SchematicPalette Palette { get; } = new();
    protected TPart HoverPart { get; private set; }
    protected TPart DownPart { get; private set; }

    private bool IsBound => _property is not null;

    private SchematicDragSession Drag => _drag ??= new SchematicDragSession(this);

    public void Attach()
    {
        ClipToBounds = true;
        if (!host.Children.Contains(this))
            host.Children.Insert(0, this);
    }

    public void Detach()
    {
        ReleaseDrag();
        Unbind();
        host.Children.Remove(this);
    }

    public void Bind(TValues property)
    {
        // A drag in progress must not change the new part's values.
        if (_property != property)
            ClearHover();
        _property = property;
        Repaint();
    }

    public virtual void Unbind()
    {
        _property = null;
        ClearHover();
        ShowValue(default);
        InvalidateVisual();
    }

    public void Repaint()
    {
        if (IsBound)
            InvalidateVisual();
    }

    protected static bool IsSame(TPart part, TPart other) => EqualityComparer<TPart>.Default.Equals(part, other);

    protected static bool IsNear(Point point, Point other, double distance) => ((Vector)(point - other)).Length <= distance;

    /// <summary>Calculates the layout. False if there is nothing to draw, or too little space.</summary>
    protected abstract bool TryLayOut(Size availableSize);

    protected abstract void Draw(DrawingContext context);

    protected abstract TPart HitTest(Point position);

    protected virtual void OnPressed(TPart part) { }

    /// <summary>Stores the values when a handle is pressed.</summary>
    protected virtual void TakeSnapshot(TPart part) { }

    /// <summary>Enables the dragged value, so that it takes effect.</summary>
    protected abstract void SwitchOn(TPart part);

    /// <param name="part">The dragged handle.</param>
    /// <param name="position">Where the pointer is.</param>
    /// <param name="delta">Movement since the press.</param>
    protected abstract void ApplyDrag(TPart part, Point position, Vector delta);

    protected virtual void OnClicked(TPart part, int clickCount) { }

    protected virtual string Describe(TPart part) => "";

    protected sealed override void Paint(DrawingContext context)
    {
        context.FillRectangle(Brushes.Transparent, new Rect(Bounds.Size)); // Makes the whole area respond to the pointer.
        if (IsBound && TryLayOut(Bounds.Size))
            Draw(context);
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        Palette.Resolve(this);
    }

    protected override void OnPointerPressed(PointerPressedEventArgs e)
    {
        base.OnPointerPressed(e);
        if (IsDragging || !e.GetCurrentPoint(this).Properties.IsLeftButtonPressed)
            return;

        DownPart = Find(e);
        if (!IsBound)
            return;

        OnPressed(DownPart);
        if (!IsSame(DownPart, default))
        {
            Drag.Begin(e);
            TakeSnapshot(DownPart);
            e.Handled = true;
        }

        InvalidateVisual();
    }

    protected override void OnPointerMoved(PointerEventArgs e)
    {
        base.OnPointerMoved(e);
        if (!IsBound)
            return;

        switch (Drag.Move(e, out Vector delta))
        {
            case ESchematicDragMove.NotCaptured:
                Hover(Find(e));
                return;
            case ESchematicDragMove.Pending:
                return;
            case ESchematicDragMove.Started:
                onBeginDrag?.Invoke();
                SwitchOn(DownPart);
                break;
        }

        if (IsSame(DownPart, default))
            return;

        ApplyDrag(DownPart, e.GetPosition(this), delta);
        ShowValue(DownPart);
        onValueChanged?.Invoke();
        InvalidateVisual();
        e.Handled = true;
    }

    protected override void OnPointerReleased(PointerReleasedEventArgs e)
    {
        base.OnPointerReleased(e);
        TPart part = DownPart;
        if (!Drag.TryEnd(e, out bool dragged, out int clickCount))
            return;

        DownPart = default;
        if (dragged)
            onEndDrag?.Invoke();
        else
            OnClicked(part, clickCount);
        InvalidateVisual();
        e.Handled = true;
    }

    protected override void OnPointerCaptureLost(PointerCaptureLostEventArgs e)
    {
        base.OnPointerCaptureLost(e);
        ReleaseDrag();
    }

    protected override void OnPointerExited(PointerEventArgs e)
    {
        base.OnPointerExited(e);
        if (!IsDragging)
            Hover(default);
    }

    private void ClearHover() => (HoverPart, DownPart) = (default, default);

    private TPart Find(PointerEventArgs e) => IsBound && TryLayOut(Bounds.Size) ? HitTest(e.GetPosition(this)) : default;

    private void Hover(TPart part)
    {
        if (IsSame(part, HoverPart))
            return;

        HoverPart = part;
        ShowValue(part);
        InvalidateVisual();
    }

    private void ShowValue(TPart part)
    {
        if (valueLabel is not null)
            valueLabel.Text = IsBound && !IsSame(part, default) ? Describe(part) : "";
    }

    private void ReleaseDrag()
    {
        DownPart = default;
        if (!Drag.ForceRelease())
            return;

        onEndDrag?.Invoke();
        InvalidateVisual();
    }
}

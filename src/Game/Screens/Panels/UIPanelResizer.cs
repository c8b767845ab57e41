using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Layout;

namespace Vantrel.Core;

public enum UIResizeAxis { Horizontal = 0, Vertical = 1 }

/// <summary>Resizes a docked panel by a drag handle, and folds it. Size and state can be stored.</summary>
/// <param name="handle">What the player drags. A click on it opens the folded panel.</param>
/// <param name="target">The panel.</param>
/// <param name="bounds">Element whose size limits the size of the panel.</param>
/// <param name="axis">Whether width or height changes.</param>
/// <param name="min">The smallest size.</param>
/// <param name="maxRatio">Maximum size as a fraction of the bounds.</param>
/// <param name="invertDelta">True for a panel at the right or lower edge, which grows when the handle moves left or up.</param>
/// <param name="collapsedClass">Style class of the panel while it is folded.</param>
public sealed class UIPanelResizer(
    Control handle, Control target, Control bounds, UIResizeAxis axis, double min, double maxRatio, bool invertDelta,
    string collapsedClass = UIPanelResizer.DefaultCollapsedClass)
{
    public const string DefaultCollapsedClass = "g-dock-collapsed";

    /// <summary>In units of the interface. A press that moves less than this is a click.</summary>
    private const double DragThreshold = 4;

    private Button? _foldButton;
    private Action<double>? _saveSize;
    private Action<bool>? _saveCollapsed;
    private Drag? _drag;

    /// <summary>Size of the unfolded panel; null for the size in the markup.</summary>
    private double? _expandedSize;

    /// <summary>Called after a drag, with the new size.</summary>
    public Action<double>? onSizeChanged { get; set; }

    public bool IsCollapsed { get; private set; }

    private bool IsHorizontal => axis == UIResizeAxis.Horizontal;
    private double CurrentSize => IsHorizontal ? target.Bounds.Width : target.Bounds.Height;

    /// <param name="load">Returns the stored size; 0 if none is stored.</param>
    /// <param name="save">Gets the size after each drag.</param>
    public void BindStorage(Func<double> load, Action<double> save)
    {
        _saveSize = save;
        if (load() is > 0 and var size)
            SetSize(size);
    }

    /// <summary>Sets the button that folds and unfolds the panel. Call this before <see cref="Attach"/>.</summary>
    public void BindFoldButton(Button button) => _foldButton = button;

    /// <param name="load">Returns whether the panel is stored as folded.</param>
    /// <param name="save">Gets the state each time the player has changed it: true for folded.</param>
    public void BindCollapse(Func<bool> load, Action<bool> save)
    {
        _saveCollapsed = save;
        if (load())
            SetCollapsed(true);
    }

    public void Attach()
    {
        handle.PointerPressed += OnPressed;
        handle.PointerMoved += OnMoved;
        handle.PointerReleased += OnReleased;
        handle.PointerCaptureLost += OnCaptureLost;
        bounds.SizeChanged += OnBoundsChanged;
        if (_foldButton is not null)
            _foldButton.Click += OnFoldClicked;
    }

    public void Detach()
    {
        handle.PointerPressed -= OnPressed;
        handle.PointerMoved -= OnMoved;
        handle.PointerReleased -= OnReleased;
        handle.PointerCaptureLost -= OnCaptureLost;
        bounds.SizeChanged -= OnBoundsChanged;
        if (_foldButton is not null)
            _foldButton.Click -= OnFoldClicked;
        _drag?.Pointer.Capture(null);
        _drag = null;
    }

    public void SetSize(double size)
    {
        _expandedSize = Clamp(size);
        if (!IsCollapsed)
            ApplySize(_expandedSize.Value);
    }

    public void SetCollapsed(bool collapsed)
    {
        if (collapsed == IsCollapsed)
            return;

        IsCollapsed = collapsed;
        target.Classes.Set(collapsedClass, collapsed);
        if (collapsed)
        {
            // The minimum size in the markup would keep the panel open.
            target.SetValue(MinProperty, 0);
            ApplySize(0);
            return;
        }

        target.ClearValue(MinProperty);
        if (_expandedSize is { } size)
            ApplySize(Clamp(size));
        else
            target.ClearValue(SizeProperty);
    }

    public void ToggleCollapsed()
    {
        SetCollapsed(!IsCollapsed);
        _saveCollapsed?.Invoke(IsCollapsed);
    }

    private AvaloniaProperty<double> SizeProperty => IsHorizontal ? Layoutable.WidthProperty : Layoutable.HeightProperty;
    private AvaloniaProperty<double> MinProperty => IsHorizontal ? Layoutable.MinWidthProperty : Layoutable.MinHeightProperty;

    private double Clamp(double size)
    {
        double room = IsHorizontal ? bounds.Bounds.Width : bounds.Bounds.Height;
        return size <= min || room <= 0 ? Math.Max(size, min) : Math.Min(size, room * maxRatio);
    }

    private void ApplySize(double size) => target.SetValue(SizeProperty, size);

    private double PlaceOf(PointerEventArgs e) => IsHorizontal ? e.GetPosition(null).X : e.GetPosition(null).Y;

    /// <summary>Fits the panel into the window. The player's size is kept, and returns when the window grows again.</summary>
    private void OnBoundsChanged(object? sender, SizeChangedEventArgs e)
    {
        if (!IsCollapsed && _expandedSize is { } size)
            ApplySize(Clamp(size));
    }

    private void OnFoldClicked(object? sender, RoutedEventArgs e) => ToggleCollapsed();

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        if (!e.GetCurrentPoint(handle).Properties.IsLeftButtonPressed)
            return;

        _drag = new Drag(e.Pointer, PlaceOf(e), IsCollapsed ? 0 : CurrentSize, HasMoved: false);
        e.Pointer.Capture(handle);
        e.Handled = true;
    }

    private void OnMoved(object? sender, PointerEventArgs e)
    {
        if (_drag is not { } drag || drag.Pointer != e.Pointer)
            return;

        double delta = (PlaceOf(e) - drag.Start) * (invertDelta ? -1 : 1);
        if (!drag.HasMoved)
        {
            if (Math.Abs(delta) < DragThreshold || IsCollapsed && delta <= 0)
                return;

            _drag = drag with { HasMoved = true };
            if (IsCollapsed)
                ToggleCollapsed();
        }

        ApplySize(Clamp(drag.StartSize + delta));
    }

    /// <summary>Releases the capture, which ends the drag. A click without a movement opens a folded panel.</summary>
    private void OnReleased(object? sender, PointerReleasedEventArgs e)
    {
        if (_drag is not { } drag || drag.Pointer != e.Pointer)
            return;

        e.Pointer.Capture(null);
        if (!drag.HasMoved && IsCollapsed)
            ToggleCollapsed();
    }

    private void OnCaptureLost(object? sender, PointerCaptureLostEventArgs e)
    {
        if (_drag is not { } drag || drag.Pointer != e.Pointer)
            return;

        _drag = null;
        if (!drag.HasMoved)
            return;

        // Update the layout, or the size would not include the last movement.
        target.UpdateLayout();
        _expandedSize = CurrentSize;
        _saveSize?.Invoke(CurrentSize);
        onSizeChanged?.Invoke(CurrentSize);
    }

    private readonly record struct Drag(IPointer Pointer, double Start, double StartSize, bool HasMoved);
}

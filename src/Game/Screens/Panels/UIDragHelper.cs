using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>Drags a panel by its handle, and keeps it inside a boundary. The owner moves it, and remembers the place.</summary>
/// <param name="handle">What the player grabs. Buttons on it stay buttons.</param>
/// <param name="target">What moves.</param>
/// <param name="boundary">Where it has to stay.</param>
/// <param name="axis">The directions in which it moves.</param>
public sealed class UIDragHelper(Control handle, Control target, Control boundary, UIDragHelper.DragAxis axis)
{
    public const double DefaultEdgeMargin = 30;

    /// <summary>A press that moves less is a click.</summary>
    private const double DragThreshold = 5;

    private IPointer? _pointer;
    private Point _dragStartPos;
    private Point _offset;
    private bool _didDrag;

    public enum DragAxis { Both = 0, VerticalOnly = 1 }

    /// <summary>As much of the boundary stays free along its edges.</summary>
    public double EdgeMargin { get; init; } = DefaultEdgeMargin;

    /// <summary>Gets the new place of the target's upper left corner, counted from that of its parent.</summary>
    public Action<double, double>? OnDragged { get; set; }

    /// <summary>Gets whether it was a drag at all, or only a click. A press that is broken off is neither.</summary>
    public Action<bool>? OnDragEnded { get; set; }

    /// <summary>The player holds the handle, and his hand says where the target is.</summary>
    public bool IsHeld => _pointer is not null;

    public void Register()
    {
        handle.PointerPressed += OnPressed;
        handle.PointerMoved += OnMoved;
        handle.PointerReleased += OnReleased;
        handle.PointerCaptureLost += OnCaptureLost;
    }

    public void Unregister()
    {
        handle.PointerPressed -= OnPressed;
        handle.PointerMoved -= OnMoved;
        handle.PointerReleased -= OnReleased;
        handle.PointerCaptureLost -= OnCaptureLost;
        _pointer = null;
    }

    /// <summary>The nearest place inside the boundary. Also for one that was remembered in a larger window.</summary>
    public (double Left, double Top) ClampPosition(double left, double top)
    {
        Size room = boundary.Bounds.Size, own = target.Bounds.Size;
        if (room.Width <= 0 || room.Height <= 0 || own.Width <= 0 || own.Height <= 0)
            return (0, 0);

        return (axis == DragAxis.Both ? Clamp(left, room.Width - own.Width) : left, Clamp(top, room.Height - own.Height));
    }

    private double Clamp(double value, double room) =>
        Math.Clamp(double.IsNaN(value) ? 0 : value, EdgeMargin, Math.Max(EdgeMargin, room - EdgeMargin));

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        for (Visual? element = e.Source as Visual; element is not null && element != handle; element = element.GetVisualParent())
        {
            if (element is Button)
                return;
        }

        _didDrag = false;
        _pointer = e.Pointer;
        _dragStartPos = e.GetPosition(null);
        _offset = e.GetPosition(target.GetVisualParent()) - target.Bounds.Position;
        e.Pointer.Capture(handle);
        e.Handled = true;
    }

    private void OnMoved(object? sender, PointerEventArgs e)
    {
        if (e.Pointer != _pointer)
            return;

        Point delta = e.GetPosition(null) - _dragStartPos;
        _didDrag |= (axis == DragAxis.Both ? double.Hypot(delta.X, delta.Y) : Math.Abs(delta.Y)) > DragThreshold;
        if (!_didDrag)
            return;

        Point corner = e.GetPosition(target.GetVisualParent()) - _offset;
        (double left, double top) = ClampPosition(corner.X, corner.Y);
        OnDragged?.Invoke(left, top);
        e.Handled = true;
    }

    private void OnReleased(object? sender, PointerReleasedEventArgs e)
    {
        if (e.Pointer != _pointer)
            return;

        _pointer = null;
        e.Pointer.Capture(null);
        e.Handled = true;
        OnDragEnded?.Invoke(_didDrag);
    }

    /// <summary>The player has turned to another window: what was dragged stays where it is.</summary>
    private void OnCaptureLost(object? sender, PointerCaptureLostEventArgs e)
    {
        if (e.Pointer != _pointer)
            return;

        _pointer = null;
        if (_didDrag)
            OnDragEnded?.Invoke(true);
    }
}

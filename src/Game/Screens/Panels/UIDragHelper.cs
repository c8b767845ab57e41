using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>Drags a panel by its handle within a boundary. The owner moves the panel.</summary>
/// <param name="handle">Part of the panel that the player drags. Buttons on it still work.</param>
/// <param name="target">The panel to move.</param>
/// <param name="boundary">Element that the panel cannot leave.</param>
/// <param name="axis">The directions in which it moves.</param>
public sealed class UIDragHelper(Control handle, Control target, Control boundary, UIDragHelper.DragAxis axis)
{
    public const double DefaultEdgeMargin = 30;

    /// <summary>In units of the interface. A press that moves less than this is a click.</summary>
    private const double DragThreshold = 5;

    private IPointer? _pointer;
    private Point _dragStartPos;
    private Point _offset;
    private bool _didDrag;

    public enum DragAxis { Both = 0, VerticalOnly = 1 }

    /// <summary>Minimum distance to the edges of the boundary.</summary>
    public double EdgeMargin { get; init; } = DefaultEdgeMargin;

    /// <summary>Gets the new position of the target's upper left corner, relative to its parent.</summary>
    public Action<double, double>? OnDragged { get; set; }

    /// <summary>Gets true after a drag and false after a click. Not called if the press is cancelled before a drag begins.</summary>
    public Action<bool>? OnDragEnded { get; set; }

    /// <summary>True while the player holds the handle.</summary>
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

    /// <summary>
    /// The nearest position inside the boundary; (0, 0) before the first layout. A stored position may lie outside, if the window was larger
    /// then.
    /// </summary>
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

    /// <summary>Ends the drag if the capture is lost, as when the window loses the focus.</summary>
    private void OnCaptureLost(object? sender, PointerCaptureLostEventArgs e)
    {
        if (e.Pointer != _pointer)
            return;

        _pointer = null;
        if (_didDrag)
            OnDragEnded?.Invoke(true);
    }
}

using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Vector = Avalonia.Vector;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>State of a drag after a movement of the pointer.</summary>
public enum ESchematicDragMove : byte
{
    NotCaptured = 0,
    Pending = 1,
    Started = 2,
    Dragging = 3
}

/// <summary>Tracks one pointer from press to release. A drag starts only beyond a threshold.</summary>
public sealed class SchematicDragSession(Control root)
{
    public const double DragThresholdPx = 4;

    private IPointer? _pointer;
    private Point _downPosPx;
    private int _downClickCount;

    public bool IsDragging { get; private set; }

    public void Begin(PointerPressedEventArgs e)
    {
        (_pointer, IsDragging, _downPosPx, _downClickCount) = (e.Pointer, false, e.GetPosition(root), e.ClickCount);
        e.Pointer.Capture(root);
    }

    /// <param name="delta">Movement since the press.</param>
    public ESchematicDragMove Move(PointerEventArgs e, out Vector delta)
    {
        delta = default;
        if (_pointer is null || _pointer != e.Pointer || _pointer.Captured != root)
            return ESchematicDragMove.NotCaptured;

        delta = e.GetPosition(root) - _downPosPx;
        if (IsDragging)
            return ESchematicDragMove.Dragging;
        if (delta.Length < DragThresholdPx)
            return ESchematicDragMove.Pending;

        IsDragging = true;
        return ESchematicDragMove.Started;
    }

    /// <summary>Ends the press. False for a pointer that is not tracked.</summary>
    public bool TryEnd(PointerReleasedEventArgs e, out bool dragged, out int clickCount)
    {
        (dragged, clickCount) = (false, 0);
        if (_pointer is null || _pointer != e.Pointer)
            return false;

        clickCount = _downClickCount;
        dragged = ForceRelease();
        return true;
    }

    /// <summary>Ends the press. True if a drag was in progress.</summary>
    public bool ForceRelease()
    {
        (IPointer? pointer, bool wasDragging) = (_pointer, IsDragging);
        (_pointer, IsDragging) = (null, false);
        if (pointer?.Captured == root)
            pointer.Capture(null);
        return wasDragging;
    }
}

/*
 * Turns raw pointer events on the tree into an activation or a context menu. OnPressed records the
 * press in _press and, unless it comes from a mouse, starts the long-press timer; OnMoved drops
 * the press once it strays too far, and OnReleased decides what it meant. EndPress clears this
 * state, so no press inherits anything from the one before. The handlers are connected from
 * AttachPointer until DetachPointer.
 */
using Avalonia;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Handles double clicks, right clicks and long presses. Uses the tunnelling phase, before the list handles them.</summary>
public sealed partial class HierarchyTreeController
{
    /// <summary>In units of the interface. A press that moves further than this is a scroll or a drag.</summary>
    private const double TapDistanceThreshold = 10;

    private const float LongPressMs = 450;

    private UiTimer? _longPress;
    /// <summary>
    /// Null while no press is tracked, which makes OnMoved, OnLongPress and OnReleased do nothing.
    /// </summary>
    private Press? _press;

    private void AttachPointer()
    {
        _tree.AddHandler(InputElement.PointerPressedEvent, OnPressed, RoutingStrategies.Tunnel);
        _tree.AddHandler(InputElement.PointerMovedEvent, OnMoved, RoutingStrategies.Tunnel);
        _tree.AddHandler(InputElement.PointerReleasedEvent, OnReleased, RoutingStrategies.Tunnel);
    }

    private void DetachPointer()
    {
        _tree.RemoveHandler(InputElement.PointerPressedEvent, OnPressed);
        _tree.RemoveHandler(InputElement.PointerMovedEvent, OnMoved);
        _tree.RemoveHandler(InputElement.PointerReleasedEvent, OnReleased);
        EndPress();
    }

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        EndPress();
        if (HierarchyNodeRow.Of(e.Source) is not { } row)
            return;

        _press = new Press(row, e.GetPosition(null), e.ClickCount, HasOpenedMenu: false);
        if (e.Pointer.Type == PointerType.Mouse || row.IsRenaming)
            return;

        // The timer is created once and reused; Restart gives this press the full delay, even if
        // an earlier one was paused midway.
        _longPress ??= _tree.After(LongPressMs, OnLongPress);
        _longPress.Restart(LongPressMs);
    }

    private void OnMoved(object? sender, PointerEventArgs e)
    {
        if (_press is { HasOpenedMenu: false } press && !press.IsNear(e))
            EndPress();
    }

    private void OnLongPress()
    {
        if (_press is not { } press)
            return;

        // Marked before the menu opens, so that OnMoved no longer drops the press and OnReleased
        // can recognise its end.
        _press = press with { HasOpenedMenu = true };
        OpenMenu(press.Row, press.At);
    }

    private void OnReleased(object? sender, PointerReleasedEventArgs e)
    {
        if (_press is not { } press)
            return;

        EndPress();
        if (press.HasOpenedMenu)
        {
            // Handle the event, or the list would take the end of the long press for a tap, and select only this row.
            e.Handled = true;
            return;
        }

        if (!press.IsNear(e))
            return;

        if (e.InitialPressMouseButton == Avalonia.Input.MouseButton.Right)
            OpenMenu(press.Row, e.GetPosition(null));
        else if (e.InitialPressMouseButton == Avalonia.Input.MouseButton.Left && press.ClickCount == 2 && press.Row.Node is { IsValid: true } node)
            _source.OnNodeActivated(node);
    }

    private void EndPress()
    {
        _press = null;
        _longPress?.Pause();
    }

    private void OpenMenu(HierarchyNodeRow row, Point at)
    {
        HierarchyNode node = row.Node;
        if (!node.IsValid)
            return;

        // A node outside the selection is selected first. One inside it leaves the selection
        // alone, so with A, B and C selected, a right click on B builds the menu for all three.
        if (!_selectedKeys.Contains(node.key) && _builder.TryGetId(node.key, out int id))
            _tree.Select(id);

        _menu.Clear();
        _source.BuildContextMenu(node, _selection, _menu);
        _menu.ShowAt(at);
    }

    private readonly record struct Press(HierarchyNodeRow Row, Point At, int ClickCount, bool HasOpenedMenu)
    {
        /// <summary>
        /// The limit is inclusive: a distance of exactly 10 is still a tap.
        /// </summary>
        public bool IsNear(PointerEventArgs e) => Point.Distance(At, e.GetPosition(null)) <= TapDistanceThreshold;
    }
}

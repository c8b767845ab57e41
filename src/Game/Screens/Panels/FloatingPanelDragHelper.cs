using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Lets the player drag a panel, and stores its position in the profile.</summary>
public sealed class FloatingPanelDragHelper
{
    private const string SaveKeyLeft = "DragLeft", SaveKeyTop = "DragTop";
    private const float InvalidPos = -9999;

    private readonly string _saveGroup;
    private readonly Control _root, _boundary;
    private readonly UIDragHelper _drag;
    private Point _position;

    /// <param name="saveGroup">Profile group in which the position is stored.</param>
    /// <param name="root">The panel to move: a child of a plain panel or a canvas.</param>
    /// <param name="handle">Part of the panel that the player drags.</param>
    /// <param name="boundary">Element that the panel cannot leave.</param>
    /// <param name="edgeMargin">Minimum distance to the edges of the boundary.</param>
    public FloatingPanelDragHelper(string saveGroup, Control root, Control handle, Control boundary, double edgeMargin = UIDragHelper.DefaultEdgeMargin)
    {
        _saveGroup = saveGroup;
        (_root, _boundary) = (root, boundary);
        MakePickable(handle);
        _drag = new UIDragHelper(handle, root, boundary, UIDragHelper.DragAxis.Both) { EdgeMargin = edgeMargin, OnDragged = OnDragged, OnDragEnded = OnDragEnded };
    }

    public void Register()
    {
        _drag.Register();
        _boundary.SizeChanged += KeepInside;
        _root.SizeChanged += KeepInside;
        _root.LayoutUpdated += Restore;
        _root.InvalidateArrange();
    }

    public void Unregister()
    {
        _drag.Unregister();
        _boundary.SizeChanged -= KeepInside;
        _root.SizeChanged -= KeepInside;
        _root.LayoutUpdated -= Restore;
    }

    /// <summary>Sets a transparent background: an element without one does not receive the pointer.</summary>
    private static void MakePickable(Control handle)
    {
        handle.IsHitTestVisible = true;
        if (handle is Panel or Border or TextBlock && handle.GetValue(Border.BackgroundProperty) is null)
            handle.SetCurrentValue(Border.BackgroundProperty, Brushes.Transparent);
    }

    /// <summary>Restores the position at the next layout after the boundary or the panel has changed its size, for example by folding.</summary>
    private void KeepInside(object? sender, SizeChangedEventArgs e)
    {
        _root.LayoutUpdated -= Restore;
        _root.LayoutUpdated += Restore;
    }

    /// <summary>Moves the panel to its stored position inside the boundary, as soon as it has a size and is not being dragged.</summary>
    private void Restore(object? sender, EventArgs e)
    {
        if (_root.Bounds.Width <= 0 || _root.Bounds.Height <= 0 || _drag.IsHeld)
            return;

        _root.LayoutUpdated -= Restore;
        float left = CommonDataManager.Instance.GetPropertyValue(_saveGroup, SaveKeyLeft, InvalidPos);
        float top = CommonDataManager.Instance.GetPropertyValue(_saveGroup, SaveKeyTop, InvalidPos);
        if (left == InvalidPos || top == InvalidPos)
            return;

        (double insideLeft, double insideTop) = _drag.ClampPosition(left, top);
        Apply(insideLeft, insideTop);
    }

    private void Apply(double left, double top)
    {
        _position = new Point(left, top);
        _root.HorizontalAlignment = HorizontalAlignment.Left;
        _root.VerticalAlignment = VerticalAlignment.Top;
        _root.Margin = new Thickness(left, top, 0, 0);
        if (_root.Parent is Canvas)
        {
            Canvas.SetLeft(_root, 0);
            Canvas.SetTop(_root, 0);
        }
    }

    private void OnDragged(double left, double top)
    {
        // With transitions, the panel would lag behind the pointer.
        _root.Transitions = null;
        Apply(left, top);
    }

    private void OnDragEnded(bool didDrag)
    {
        if (!didDrag)
            return;

        CommonDataManager.Instance.SetPropertyValue(_saveGroup, SaveKeyLeft, (float)_position.X);
        CommonDataManager.Instance.SetPropertyValue(_saveGroup, SaveKeyTop, (float)_position.Y);
        CommonDataManager.Instance.SaveStorage();
    }
}

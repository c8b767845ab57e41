/*
 * Lets a catalogue card be dragged with the left mouse button and dropped on the scene view to
 * place its item. A press stores pointer and item in the one drag state that the bound cards
 * share, moves of that pointer carry the preview label along, and the release ends the drag before
 * it places the item or shows a hint. Losing the capture cancels without placing.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Core.MapWorkshop;

// Dragging a card into the scene, in the mouse layout.
public sealed partial class MapWorkshopProjectUIComponent
{
    private Drag? _drag;

    private void BindDrag(Control element, ProjectCardRow card)
    {
        element.PointerPressed += (_, e) =>
        {
            if (IsMobileMode || !e.Properties.IsLeftButtonPressed)
                return;

            _drag = new Drag(e.Pointer, card.data);
            e.Pointer.Capture(element);
            e.Handled = true;
        };
        element.PointerMoved += (_, e) =>
        {
            if (_drag?.Pointer == e.Pointer)
                ShowDragged(e);
        };
        element.PointerReleased += (_, e) =>
        {
            // The local copy is needed after EndDrag, which clears the field.
            if (_drag is not { } drag || drag.Pointer != e.Pointer)
                return;

            EndDrag();
            if (new Rect(element.Bounds.Size).Contains(e.GetPosition(element)))
                GameDialog.ShowToast(LocalizationManager.Get("DragOntoMap"));
            else
                OnDragCompleted(drag.Item, e.GetPosition(null));
        };
        element.PointerCaptureLost += (_, _) => EndDrag();
    }

    private void ShowDragged(PointerEventArgs e)
    {
        TextBlock label = view.DragPreviewLabel;
        label.Text = _drag!.Value.Item.GetDisplayName();
        SetVisible(label, true);
        // Without this, Bounds could still have the size of the previous text, and the label would
        // be off centre.
        label.UpdateLayout();
        Point at = e.GetPosition((Visual)label.Parent!);
        Canvas.SetLeft(label, at.X - label.Bounds.Width / 2);
        Canvas.SetTop(label, at.Y - label.Bounds.Height / 2);
    }

    private void EndDrag()
    {
        if (_drag is not { } drag)
            return;

        // Cleared first, because releasing the capture raises PointerCaptureLost, which calls this
        // method again; that call then returns at the check above.
        _drag = null;
        SetVisible(view.DragPreviewLabel, false);
        drag.Pointer.Capture(null);
    }

    /// <param name="item">The dragged item.</param>
    /// <param name="at">Position relative to the window.</param>
    private void OnDragCompleted(DIYMapBaseData item, Point at)
    {
        Control scene = view.SceneView;
        if (new Rect(scene.TranslatePoint(default, TopLevel.GetTopLevel(scene)!)!.Value, scene.Bounds.Size).ContainsExclusive(at))
            Entity.Get<MapWorkshopSelectionUIComponent>()?.PlaceAt(item, UDocUIUtil.PanelToScreen(scene, at));
    }

    private readonly record struct Drag(IPointer Pointer, DIYMapBaseData Item);
}

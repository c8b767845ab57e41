using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.MapWorkshop;

// A card that the mouse drags into the scene.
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
            if (_drag is not { } drag || drag.Pointer != e.Pointer)
                return;

            EndDrag();
            Drop(drag.Item, e.GetPosition(null));
        };
        element.PointerCaptureLost += (_, _) => EndDrag();
    }

    private void ShowDragged(PointerEventArgs e)
    {
        TextBlock label = view.DragPreviewLabel;
        label.Text = _drag!.Value.Item.GetDisplayName();
        SetVisible(label, true);
        label.UpdateLayout();
        Point at = e.GetPosition((Visual)label.Parent!);
        Canvas.SetLeft(label, at.X - label.Bounds.Width / 2);
        Canvas.SetTop(label, at.Y - label.Bounds.Height / 2);
    }

    private void EndDrag()
    {
        if (_drag is not { } drag)
            return;

        _drag = null;
        SetVisible(view.DragPreviewLabel, false);
        drag.Pointer.Capture(null);
    }

    /// <param name="item">What was dragged.</param>
    /// <param name="at">On all screens.</param>
    private void Drop(DIYMapBaseData item, Point at)
    {
        Control scene = view.SceneView;
        var area = new Rect(scene.TranslatePoint(default, TopLevel.GetTopLevel(scene)!)!.Value, scene.Bounds.Size);
        if (!area.ContainsExclusive(at) || CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        Ray ray = camera.ScreenRay(UDocUIUtil.PanelToScreen(scene, at));
        Vector3 place = DIYMapCreateUtil.CalcPlacePosition(ray.Origin, ray.Direction);
        if (TransformGizmoManager.IsValid)
            place = TransformGizmoManager.Instance.SnapPosition(place);
        gameMode.ExecuteCommand(new MapDIYPlaceItemCommand(item.itemGUID, place) { OnCreated = SelectNew });
    }

    /// <summary>It may come when the screen has been closed, or may be refused.</summary>
    private void SelectNew(DIYMapItemComponent? item)
    {
        if (IsAlive && item is not null && gameMode.RegisteredItems.Contains(item))
            Entity.Get<MapWorkshopSelectionUIComponent>()?.Select(item);
    }

    private readonly record struct Drag(IPointer Pointer, DIYMapBaseData Item);
}

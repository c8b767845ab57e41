using Avalonia;

namespace Vantrel.Core.MapWorkshop;

/// <summary>Taps on the map: selects items, or places the one that was selected in the catalogue.</summary>
public sealed class MapWorkshopTouchInteractionUIComponent : MapWorkshopUIComponent
{
    private MapWorkshopSelectionUIComponent _selection = null!;
    private DIYMapBaseData? _pendingPlacement;

    public override void OnActivate()
    {
        _selection = Entity.Get<MapWorkshopSelectionUIComponent>()!;
        ctrl.Chrome.SetCamera(freeCam);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        ctrl.Chrome.Gestures.onTap = OnTap;
        Listen<MobileLayoutChangedEvent>(_ => SetPendingPlacement(null));
        Listen<MapWorkshopSelectionChangedEvent>(OnSelectionChanged);
    }

    /// <summary>Sets the item that the next tap places; null returns to selection.</summary>
    public void SetPendingPlacement(DIYMapBaseData? data)
    {
        _pendingPlacement = data;

        // Clear the selection: the gizmo of a selected item could take the tap.
        if (data is not null)
            _selection.ClearSelection();
        ShowSelectionText(data is null ? null : LocalizationManager.Format("PlaceItem", data.GetDisplayName()));
        VtrEventManager.DispatchEvent(new MapWorkshopPendingPlacementChangedEvent { data = data });
    }

    private void ShowSelectionText(string? text)
    {
        view.SelectionLabel.Text = text;
        SetVisible(view.SelectionLabel, !string.IsNullOrEmpty(text));
        SetVisible(view.SelectionSeparator, !string.IsNullOrEmpty(text));
    }

    private void OnTap(Vector2 panelPosition)
    {
        if (!IsMobileMode || CamManager.Instance.GetGameCamera() is null)
            return;

        Vector2 pixel = UDocUIUtil.PanelToScreen(RootUI.UIDocument.Root, new Point(panelPosition.X, panelPosition.Y));
        if (_pendingPlacement is { } data)
        {
            _selection.PlaceAt(data, pixel);
            SetPendingPlacement(null);
            return;
        }

        _selection.TrySelectAtScreenPoint(pixel.X, pixel.Y, shift: false);
        ShowSelectionText(_selection.PrimarySelected?.GetDisplayName());
    }

    /// <summary>Updates the name of the selected item on the screen, which must disappear with the selection.</summary>
    private void OnSelectionChanged(MapWorkshopSelectionChangedEvent change)
    {
        if (_pendingPlacement is null && !string.IsNullOrEmpty(view.SelectionLabel.Text))
            ShowSelectionText(_selection.PrimarySelected?.GetDisplayName());
    }
}

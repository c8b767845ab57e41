/*
 * Switches the gizmo between move, rotate, scale and off, by button or key, and handles the keys
 * to focus, delete and duplicate the selected items. Mode changes go through SetMode into
 * gameMode.ActiveGizmoType, and the bar is updated by the listener to that value, so it also
 * follows changes made elsewhere. The selection component carries out deletion and duplication.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.MapWorkshop;

/// <summary>Toolbar and keys for the transform gizmo, and keys for the selected items.</summary>
public sealed class MapWorkshopGizmoToolbarUIComponent : MapWorkshopUIComponent, IUpdatable
{
    private MapWorkshopSelectionUIComponent _selection = null!;
    private WorkshopGizmoModeBar _bar = null!;

    public override void OnActivate()
    {
        _selection = Entity.Get<MapWorkshopSelectionUIComponent>()!;
        // The condition limits this to times when an item is selected.
        view.root.ClosesOnBack(_selection.ClearSelection, () => _selection.SelectedItems.Count > 0);
        _bar = new WorkshopGizmoModeBar(null, view.GizmoMoveButton, view.GizmoRotateButton, view.GizmoScaleButton, null, null) { onModeClicked = SetMode };
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_bar.Attach, _bar.Detach);
        Listen(gameMode.ActiveGizmoType, OnGizmoTypeChanged);
    }

    public override void BindL10n()
    {
        view.DuplicateLabel.Text = LocalizationManager.Get("Duplicate");
        view.DeleteLabel.Text = LocalizationManager.Get("Delete");
        ToolTip.SetTip(view.GizmoMoveButton, LocalizationManager.Get("Position"));
        ToolTip.SetTip(view.GizmoRotateButton, LocalizationManager.Get("Rotation"));
        ToolTip.SetTip(view.GizmoScaleButton, LocalizationManager.Get("Scale"));
    }

    public void Update(float dt)
    {
        // Polled before the folder check below, so these keys also work while only folders are
        // selected.
        switch (WorkshopGizmoHotkeys.Poll())
        {
            case EGizmoHotkey.Move: SetMode(EGizmoType.Position); break;
            case EGizmoHotkey.Rotate: SetMode(EGizmoType.Rotation); break;
            case EGizmoHotkey.Scale: SetMode(EGizmoType.Scale); break;
            case EGizmoHotkey.SelectNone: SetMode(EGizmoType.None); break;
            case EGizmoHotkey.Focus: gameMode.FocusItems(_selection.SelectedItems); break;
        }

        // With only folders selected in the tree, keys must not affect the items that are still selected on the map. Folders have a context menu.
        if (Entity.Get<MapWorkshopHierarchyUIComponent>()!.HasOnlyFolders)
            return;

        MenuControl keys = InputActionManager.Instance.menuControl;
        if (keys.Workshop.Delete.WasPerformedThisFrame)
            _selection.DeleteSelected();
        // Only the left Ctrl key counts. If Delete fires in the same frame, it has already emptied
        // the selection.
        if (keys.Workshop.Duplicate.WasPerformedThisFrame && keys.Menu.LeftCtrl.IsPressed)
            _selection.DuplicateSelected();
    }

    /// <summary>Both enums have the same values.</summary>
    private void SetMode(EGizmoType mode) => gameMode.ActiveGizmoType.Set((eDIYControlType)mode);

    /// <summary>
    /// Also runs when the selection component changes the mode, for example to None once nothing is
    /// selected.
    /// </summary>
    private void OnGizmoTypeChanged(eDIYControlType before, eDIYControlType now) => _bar.SetMode((EGizmoType)now);
}

using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>A panel of the vehicle workshop.</summary>
public abstract class VehicleWorkshopUIComponent : UIChildComponent<VehicleWorkshopUICtrl, VehicleWorkshopMainWindow_ViewBinding>
{
    protected const string SelectedClass = "g-selected";

    protected VehicleDIYGameMode gameMode => ctrl.gameMode;

    /// <summary>Whether the screen uses the touch layout.</summary>
    protected bool IsMobileMode => ctrl.IsMobileMode;

    /// <summary>Whether shortcuts apply to the vehicle: not under a dialog or the catalogue, nor during typing, a test drive or a drag.</summary>
    protected bool CanUseShortcuts => CanUseUndoShortcuts && !view.EquipOverlay.IsVisible;

    /// <summary>
    /// Undo and redo also work under the catalogue of an empty design: it cannot be closed without a hull, and only undo restores a deleted
    /// one.
    /// </summary>
    protected bool CanUseUndoShortcuts => !gameMode.CurTestDrive.Get() && !IsTextFieldFocused() && !EditorDialog.IsEditorCovered && !TransformGizmoManager.IsHeld &&
        (!view.EquipOverlay.IsVisible || gameMode.GetRules().Count == 0);

    protected static void SetVisible(Control? element, bool visible) => UDocUIUtil.SetVisible(element, visible);

    /// <summary>Stores the width of a dock in the profile, and whether the dock is folded.</summary>
    protected static void BindPanelStorage(UIPanelResizer resizer, string widthKey, string collapsedKey) =>
        UIPanelStorage.Bind(resizer, VehicleDIYSettingKeys.Group, widthKey, collapsedKey);

    /// <summary>Places a marker on a point of the scene, or hides it while the point is behind the camera.</summary>
    protected void TryAnchorToWorld(WorldUIItem marker, in WorldUIProjector projector, Vector3 worldPosition)
    {
        if (projector.TryProject(worldPosition, margin: float.PositiveInfinity, out Vector2 position))
            marker.Place(position);
        else
            marker.Hide();
    }
}

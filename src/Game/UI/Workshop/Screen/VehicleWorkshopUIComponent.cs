using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>A panel of the vehicle workshop.</summary>
public abstract class VehicleWorkshopUIComponent : UIChildComponent<VehicleWorkshopUICtrl, VehicleWorkshopMainWindow_ViewBinding>
{
    protected const string SelectedClass = "g-selected";

    protected VehicleDIYGameMode gameMode => ctrl.gameMode;

    /// <summary>The screen is laid out for fingers.</summary>
    protected bool IsMobileMode => ctrl.IsMobileMode;

    /// <summary>The keys mean the vehicle, and not what lies in front of it, nor a handle that the player holds.</summary>
    protected bool CanUseShortcuts => CanUseUndoShortcuts && !view.EquipOverlay.IsVisible;

    /// <summary>Those for steps back and forth also work below the catalogue: without a hull it cannot be closed, and only they bring the lost one back.</summary>
    protected bool CanUseUndoShortcuts => !gameMode.CurTestDrive.Get() && !IsTextFieldFocused() && !EditorDialog.IsEditorCovered && !TransformGizmoManager.IsHeld &&
        (!view.EquipOverlay.IsVisible || gameMode.GetRules().Count == 0);

    protected static void SetVisible(Control? element, bool visible) => UDocUIUtil.SetVisible(element, visible);

    /// <summary>Remembers the width of a dock, and whether it is folded.</summary>
    protected static void BindPanelStorage(UIPanelResizer resizer, string widthKey, string collapsedKey) =>
        UIPanelStorage.Bind(resizer, VehicleDIYSettingKeys.Group, widthKey, collapsedKey);

    /// <summary>Keeps a mark on a point of the scene, or hides it while that is behind the player.</summary>
    protected void TryAnchorToWorld(WorldUIItem marker, in WorldUIProjector projector, Vector3 worldPosition)
    {
        if (projector.TryProject(worldPosition, margin: float.PositiveInfinity, out Vector2 position))
            marker.Place(position);
        else
            marker.Hide();
    }
}

/*
 * Holds the window and the game mode of the vehicle workshop, and creates the panels that work on
 * them. OnActivate fills both properties, and InitComponents then attaches the panels, which reach
 * the mode through this controller. Activation therefore has to come first: a panel may read
 * gameMode as soon as it is added, as the camera and X-ray panels do.
 */
using Vantrel.Core.GameMode;
using Vantrel.Core.VehicleWorkshop;

namespace Vantrel.Core;

/// <summary>Screen of the vehicle workshop. The game mode opens it, and adds its panels.</summary>
public sealed class VehicleWorkshopUICtrl : WorkshopUICtrl
{
    public VehicleWorkshopMainWindow_ViewBinding view { get; private set; } = null!;
    public VehicleDIYGameMode gameMode { get; set; } = null!;

    public override string GetLoadPath() => "vehicleworkshop_ui.udoc";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(VehicleWorkshopMainWindow_ViewBinding);

    public override void OnActivate()
    {
        base.OnActivate();
        // The cast must agree with GetViewType, since a view of another type would throw here.
        view = (VehicleWorkshopMainWindow_ViewBinding)ViewResource;
        // The workshop's mode must be current by now: for any other mode the result is null, and
        // the panels use the property without checking it.
        gameMode = (GameModeManager.Instance.GetGameMode() as VehicleDIYGameMode)!;
    }

    /// <summary>Adds the panels. Each is activated as soon as it is added, so it must follow the panels that it depends on.</summary>
    public void InitComponents()
    {
        AddChild<VehicleWorkshopPickItemsUIComponent>();
        AddChild<VehicleWorkshopTrackHullUIComponent>();
        AddChild<VehicleWorkshopTurretUIComponent>();
        AddChild<VehicleWorkshopThirdPartyUIComponent>();
        AddChild<VehicleWorkshopEquipUIComponent>();
        AddChild<VehicleWorkshopHierarchyUIComponent>();
        AddChild<VehicleWorkshopInspectorUIComponent>();
        // After each drag this panel looks up the inspector on its entity and refreshes it, so the
        // two work as a pair.
        AddChild<VehicleWorkshopTransformGizmoUIComponent>();
        AddChild<VehicleWorkshopSnapUIComponent>();
        AddChild<VehicleWorkshopSlotUIComponent>();
        AddChild<VehicleWorkshopVertexUIComponent>();
        AddChild<VehicleWorkshopFloatingTextUIComponent>();
        AddChild<VehicleWorkshopSceneInputUIComponent>();
        AddChild<VehicleWorkshopDragPickUIComponent>();
        AddChild<VehicleWorkshopOutlineUIComponent>();
        AddChild<VehicleWorkshopPlyformUIComponent>();
        AddChild<VehicleWorkshopMultiPickUIComponent>();
        AddChild<VehicleWorkshopCopyPasteUIComponent>();
        AddChild<VehicleWorkshopUndoRedoUIComponent>();
        AddChild<VehicleWorkshopXrayUIComponent>();
        AddChild<VehicleWorkshopCameraUIComponent>();
        AddChild<VehicleWorkshopLoadSaveUIComponent>();
        AddChild<VehicleWorkshopStatUIComponent>();
        AddChild<VehicleWorkshopSettingUIComponent>();
        AddChild<VehicleWorkshopTestDriveUIComponent>();
        AddChild<VehicleWorkshopFileMenuUIComponent>();
        AddChild<VehicleWorkshopMenuUIComponent>();
        AddChild<VehicleWorkshopLoadingUIComponent>();
        AddChild<VehicleWorkshopSupervisedUIComponent>();
    }
}

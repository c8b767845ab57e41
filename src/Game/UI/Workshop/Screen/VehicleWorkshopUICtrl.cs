using Vantrel.Core.GameMode;
using Vantrel.Core.VehicleWorkshop;

namespace Vantrel.Core;

/// <summary>The screen in which a player builds a vehicle. Its panels do the work; the mode opens it and has them added.</summary>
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
        view = (VehicleWorkshopMainWindow_ViewBinding)ViewResource;
        gameMode = (GameModeManager.Instance.GetGameMode() as VehicleDIYGameMode)!;
    }

    /// <summary>Each panel is active as soon as it is added, and may rely on those before it.</summary>
    public void InitComponents()
    {
        AddChild<VehicleWorkshopPickItemsUIComponent>();
        AddChild<VehicleWorkshopTrackHullUIComponent>();
        AddChild<VehicleWorkshopTurretUIComponent>();
        AddChild<VehicleWorkshopThirdPartyUIComponent>();
        AddChild<VehicleWorkshopEquipUIComponent>();
        AddChild<VehicleWorkshopHierarchyUIComponent>();
        AddChild<VehicleWorkshopInspectorUIComponent>();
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

using Vantrel.Core.GameMode;
using Vantrel.Core.MapWorkshop;

namespace Vantrel.Core;

/// <summary>Screen of the map workshop. The game mode opens it, and adds its panels.</summary>
public sealed class MapWorkshopUICtrl : WorkshopUICtrl
{
    public MapWorkshopMainWindow_ViewBinding view { get; private set; } = null!;
    public MapDIYGameMode gameMode { get; private set; } = null!;

    /// <summary>Camera over the map.</summary>
    public FreeCamera? freeCam => gameMode?.FreeCamSystem?.CameraController;

    public override string GetLoadPath() => "mapworkshop_ui.udoc";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(MapWorkshopMainWindow_ViewBinding);

    public override void OnActivate()
    {
        base.OnActivate();
        view = (MapWorkshopMainWindow_ViewBinding)ViewResource;
        gameMode = (GameModeManager.Instance.GetGameMode() as MapDIYGameMode)!;
    }

    /// <summary>Adds the panels. Each is activated as soon as it is added, so it must follow the panels that it depends on.</summary>
    public void InitComponents()
    {
        AddChild<MapWorkshopDockUIComponent>();
        AddChild<MapWorkshopFileUIComponent>();
        AddChild<MapWorkshopShareUIComponent>();
        AddChild<MapWorkshopSelectionUIComponent>();
        AddChild<MapWorkshopInspectorUIComponent>();
        AddChild<MapWorkshopProjectUIComponent>();
        AddChild<MapWorkshopHierarchyUIComponent>();
        AddChild<MapWorkshopTerrainBrushUIComponent>();
        AddChild<MapWorkshopCameraUIComponent>();
        AddChild<MapWorkshopGizmoToolbarUIComponent>();
        AddChild<MapWorkshopNavMeshUIComponent>();
        AddChild<MapWorkshopUndoRedoUIComponent>();
        AddChild<MapWorkshopGridSnapUIComponent>();
        AddChild<MapWorkshopSceneSettingsUIComponent>();
        AddChild<MapWorkshopTouchInteractionUIComponent>();
    }
}

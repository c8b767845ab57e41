using Vantrel.Core.GameMode;
using Vantrel.Core.MapWorkshop;

namespace Vantrel.Core;

/// <summary>The screen in which a player builds a map. Its panels do the work; the mode opens it and has them added.</summary>
public sealed class MapWorkshopUICtrl : WorkshopUICtrl
{
    public MapWorkshopMainWindow_ViewBinding view { get; private set; } = null!;
    public MapDIYGameMode gameMode { get; private set; } = null!;

    /// <summary>Looks at the map.</summary>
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

    /// <summary>Each panel is active as soon as it is added, and may rely on those before it.</summary>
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

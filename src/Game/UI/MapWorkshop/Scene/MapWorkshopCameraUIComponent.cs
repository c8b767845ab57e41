namespace Vantrel.Core.MapWorkshop;

/// <summary>
/// Free camera over the map, locked during drags of the gizmo and the brush. While the mouse turns it, the docks ignore the pointer.
/// </summary>
public sealed class MapWorkshopCameraUIComponent : MapWorkshopUIComponent, ILateUpdatable
{
    private WorkshopCameraOwnership _ownership = null!;

    public override void OnActivate()
    {
        MapWorkshopSelectionUIComponent selection = Entity.Get<MapWorkshopSelectionUIComponent>()!;
        MapWorkshopTerrainBrushUIComponent brush = Entity.Get<MapWorkshopTerrainBrushUIComponent>()!;
        var ghost = new WorkshopFlyGhost(view.Hierarchy, view.BottomDock, view.RightDock);
        _ownership = new WorkshopCameraOwnership(freeCam!, ghost, () => selection.IsDraggingHandle || brush.IsBrushing, () => IsMobileMode);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_ownership.Attach, _ownership.Detach);
    }

    public void LateUpdate(float dt) => _ownership.Poll();
}

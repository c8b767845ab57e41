/*
 * Ties the map's free camera to the life of this component through a camera ownership object.
 * OnActivate creates that object, so it has to run before AddListeners attaches it and LateUpdate
 * polls it; OnDeactivate stops any flight before the base class cleans up.
 */
namespace Vantrel.Core;

/// <summary>Free camera over the map. While the player turns it with the mouse, the panels ignore the pointer.</summary>
public sealed class HistoricalCampaignCameraUIComponent : HistoricalGameModeUIComponent, ILateUpdatable
{
    private WorkshopCameraOwnership _ownership = null!;

    public override void OnActivate()
    {
        FreeCamera camera = ctrl.FreeCamera!;
        HistoricalCampaignSceneUIComponent scene = Entity.Get<HistoricalCampaignSceneUIComponent>()!;
        var ghost = new WorkshopFlyGhost(view.CampaignHierarchyPanel, view.CampaignBottomDock, view.CampaignInspectorPanel);
        // Handle dragging and mobile mode are passed as delegates, so their current state is read
        // on each call.
        _ownership = new WorkshopCameraOwnership(camera, ghost, () => scene.IsDraggingHandle, () => ctrl.IsMobileMode);
        ctrl.Chrome.SetCamera(camera);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_ownership.Attach, _ownership.Detach);
    }

    public void LateUpdate(float dt) => _ownership.Poll();

    public override void OnDeactivate()
    {
        _ownership.StopFlying();
        base.OnDeactivate();
    }
}

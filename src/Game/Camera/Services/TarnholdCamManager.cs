namespace Vantrel.Core;

/// <summary>The game's cameras. While none of them is on, the map is shown, usually from the place that its record names.</summary>
public sealed class TarnholdCamManager : CamManager
{
    /// <summary>Layers that the background camera does not show: armour, modules, x-ray pictures, handles and invisible walls.</summary>
    private static readonly LayerMask Hidden = LayerMask.Of(
        SceneLayers.HitBoxLayer, SceneLayers.WheelHitBoxLayer, SceneLayers.InternalHitBoxLayer, SceneLayers.InternalReplay,
        SceneLayers.XRay, SceneLayers.GizmoLayer, SceneLayers.AirWallLayer);

    public override void RefreshCameras()
    {
        base.RefreshCameras();
        UpdateCameraDefaultPosition();
    }

    public void UpdateCameraDefaultPosition()
    {
        if (backgroundCamera.Exists() && MapDataManager.IsValid && MapDataManager.Instance.currentMap is { } map)
            backgroundCamera.Transform.SetPose(map.GetSceneCameraPos, map.GetSceneCameraRot);
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        AuthorityCameraResolver = GameCameraSystem.ResolveAuthorityCamera;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        backgroundCamera!.CullingMask = backgroundCamera.CullingMask.Without(Hidden);
        CameraPipelineBinder.Attach(backgroundCamera);
    }
}

namespace Vantrel.Core;

/// <summary>
/// Applies the view distance from the settings to the game's camera. Ground and vehicles are visible
/// from farther away than scenery.
/// </summary>
public sealed class CameraGraphicComponent : SceneListener
{
    private const float FarClipPlane = 50000;
    private const float VehicleDistance = 10000;

    private Camera _camera = null!;
    private float _minBuildingDistance;

    /// <summary>Minimum view distance of buildings in metres, whatever the setting: from high above, all of them are far away.</summary>
    public float MinBuildingDistance
    {
        set
        {
            _minBuildingDistance = value;
            ApplyViewDistance(CommonDataManager.Instance.GetBaseGraphic());
        }
    }

    protected override void OnCreated()
    {
        _camera = Object.Get<Camera>()!;
        ApplyViewDistance(CommonDataManager.Instance.GetBaseGraphic());
        Listen(BaseGraphicSetting.OnGraphicChanged, ApplyViewDistance);
    }

    private void ApplyViewDistance(BaseGraphicSetting setting)
    {
        float distance = setting.viewDistance switch
        {
            ELevelMoreOption.low => 1200,
            ELevelMoreOption.high => 2250,
            ELevelMoreOption.ultra => 3000,
            _ => 1500
        };
        _camera.Far = FarClipPlane;
        _camera.SetLayerFar(SceneLayers.DefaultLayer, distance);
        _camera.SetLayerFar(SceneLayers.BuildingLayer, MathF.Max(distance, _minBuildingDistance));
        _camera.SetLayerFar(SceneLayers.VehicleRig, VehicleDistance);
    }
}

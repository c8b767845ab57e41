using Avalonia.Controls;
using Transform = Vantrel.Engine.Transform;

namespace Vantrel.Core;

/// <summary>The vehicle from above, gun up, with every part in the colour of its state; beside it who is still at his post.</summary>
public sealed class VehicleBaseModuleComponent : VehicleBaseComponent, IUpdatable
{
    // In metres.
    private const float CameraHeight = 15;
    private const float DefaultOrthographicSize = 5;

    private IReadOnlyList<InternalModule> _internalModules = [];
    private TopModuleRTPainter? _painter;
    private bool _qualityMaskVisible;

    public override void OnActivate()
    {
        _internalModules = VehicleModuleUtil.GetModules(Vehicle);
        view.selfCameraMask.IsVisible = false;
        RefreshCrew();
        if (Vehicle is not VehicleInitSystem tank || StaticResourcesReferences.Instance?.topCameraModuleRT is not { } picture)
            return;

        PlayerStateParameter state = tank.CurPlayerStateParam;
        _painter = new TopModuleRTPainter(picture, CameraHeight, state.isOverrideModuleOrthographicSize ? state.overrideModuleOrthographicSize : DefaultOrthographicSize);
        view.topCameraRT.Source = picture;
        ApplyDrawingRate(CommonDataManager.Instance.GetBaseGraphic());
    }

    public override void AddListeners()
    {
        base.AddListeners();
        BaseGraphicSetting.OnGraphicChanged += ApplyDrawingRate;
        foreach (InternalModule module in _internalModules)
        {
            module.Component?.OnDamaged.AddListener(OnModuleDamaged);
            module.Component?.OnRepaired.AddListener(OnModuleChanged);
            module.Component?.OnSubstituted.AddListener(OnModuleChanged);
        }
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        BaseGraphicSetting.OnGraphicChanged -= ApplyDrawingRate;
        foreach (InternalModule module in _internalModules)
        {
            module.Component?.OnDamaged.RemoveListener(OnModuleDamaged);
            module.Component?.OnRepaired.RemoveListener(OnModuleChanged);
            module.Component?.OnSubstituted.RemoveListener(OnModuleChanged);
        }
    }

    public void Update(float dt)
    {
        if (_painter is null)
            return;

        BaseModuleDisplayManager? display = BaseModuleDisplayManager.GetFor(Vehicle);
        view.selfCameraMask.IsVisible = _qualityMaskVisible && display is not null;
        if (!view.selfCameraMask.IsEffectivelyVisible || Vehicle is not VehicleInitSystem { referenceManager: { TurretSceneNode: { } turret } parts } tank)
            return;

        Transform followed = (FollowedPoint(tank.CurPlayerStateParam.moduleCameraFollowType, parts) ?? turret).Transform;
        if (_painter.Tick(dt, display, followed.Position, turret.Transform.Rotation))
            view.topCameraRT.Refresh();
    }

    public override void OnDeactivate()
    {
        _painter?.Dispose();
        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _internalModules = [];
        _painter = null;
        _qualityMaskVisible = false;
    }

    /// <summary>Null for the turret.</summary>
    private static SceneObject? FollowedPoint(EModuleCamFollowType type, VehicleComponentsReferenceManager parts) => type switch
    {
        EModuleCamFollowType.CenterOfGravity => parts.CenterOfGravity,
        EModuleCamFollowType.AABBCenter or EModuleCamFollowType.CustomPoint => parts.customModuleCameraFollowPoint,
        _ => null
    };

    private void ApplyDrawingRate(BaseGraphicSetting graphics)
    {
        _qualityMaskVisible = graphics.moduleStatus != ELevelMoreMoreOption.low;
        _painter?.SetInterval(graphics.moduleStatus switch
        {
            ELevelMoreMoreOption.low => -1,
            ELevelMoreMoreOption.middle => 0.5f,
            ELevelMoreMoreOption.high => 0.2f,
            ELevelMoreMoreOption.ultra => 0.1f,
            _ => 1 / 30f
        });
    }

    private void OnModuleDamaged(InternalModule module, IBaseFireSystem? attacker, float damage) => RefreshCrew();
    private void OnModuleChanged(InternalModule module) => RefreshCrew();

    private void RefreshCrew()
    {
        ShowCount(view.reloader, ECrewType.Reloader);
        ShowCount(view.driver, ECrewType.Driver);
        ShowCount(view.gunner, ECrewType.Gunner);
    }

    private void ShowCount(TextBlock counter, ECrewType role)
    {
        float working = VehicleModuleUtil.GetWorkingCrewCount(_internalModules, role, out _);
        counter.Text = $"{working:0.#}";
        counter.Foreground = working > 0 ? HudColors.Plain : HudColors.Bad;
    }
}

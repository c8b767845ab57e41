/*
 * Draws the module picture through a TopModuleRTPainter and keeps three crew counters up to date.
 * OnActivate collects the modules, sizes the view and creates the painter; it has to run before
 * AddListeners, which subscribes to the modules found. Update asks the painter for a new picture
 * from the current pose, at a rate set by the graphics options. The crew counters do not depend on
 * the painter and change only on activation and on events of the modules.
 */
using Avalonia.Controls;
using Transform = Vantrel.Engine.Transform;

namespace Vantrel.Core;

/// <summary>Top view of the vehicle, with every module in the colour of its state; beside it the state of the crew.</summary>
public sealed class VehicleBaseModuleComponent : VehicleBaseComponent, IUpdatable
{
    // In metres.
    private const float CameraHeight = 15;
    /// <summary>
    /// Lower limit for the measured size only: an extent of 3.9 gives 5, one of 6.2 stays 6.2.
    /// Sizes from the override settings are used as they are.
    /// </summary>
    private const float MinOrthographicSize = 5;
    private const float SoldierCameraHeight = 5, SoldierOrthographicSize = 1.5f;

    private IReadOnlyList<InternalModule> _internalModules = [];
    /// <summary>
    /// Null if there is no texture to draw into; Update then does nothing.
    /// </summary>
    private TopModuleRTPainter? _painter;
    private bool _qualityMaskVisible;

    public override void OnActivate()
    {
        _internalModules = VehicleModuleUtil.GetModules(Vehicle);
        view.selfCameraMask.IsVisible = false;
        RefreshCrew();
        view.crewIcons.IsVisible = Vehicle is not FPS.ArmyInitSystem;
        if (StaticResourcesReferences.Instance?.topCameraModuleRT is not { } picture)
            return;

        _painter = new TopModuleRTPainter(picture, Vehicle is FPS.ArmyInitSystem ? SoldierCameraHeight : CameraHeight, Vehicle switch
        {
            FPS.ArmyInitSystem => SoldierOrthographicSize,
            VehicleInitSystem { CurPlayerStateParam: { isOverrideModuleOrthographicSize: true } state } => state.overrideModuleOrthographicSize,
            FlightInitSystem { flightTextData: { isOverrideModuleOrthographicSize: true } data } => data.overrideModuleOrthographicSize,
            _ => MathF.Max(MinOrthographicSize, GetMaxExtent())
        });
        // Needs the painter to exist, as it sets the painter's interval. Later changes arrive
        // through the listener.
        ApplyDrawingRate(CommonDataManager.Instance.GetBaseGraphic());
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(BaseGraphicSetting.OnGraphicChanged, ApplyDrawingRate);
        foreach (InternalModule module in _internalModules)
        {
            // Any module's event recounts all three roles, so no count has to be adjusted by
            // differences.
            Listen(module.Component?.OnStateChanged, _ => RefreshCrew());
            Listen(module.Component?.OnSubstituted, _ => RefreshCrew());
        }
    }

    public void Update(float dt)
    {
        if (_painter is null)
            return;

        BaseModuleDisplayManager? display = BaseModuleDisplayManager.GetFor(Vehicle);
        view.selfCameraMask.IsVisible = _qualityMaskVisible && display is not null;
        // The order matters: Tick comes last, so a hidden mask or a missing pose costs no drawing.
        // False from Tick leaves the shown picture as it is.
        if (!view.selfCameraMask.IsEffectivelyVisible || GetMapPose() is not var (middle, heading) || !_painter.Tick(dt, display, middle, heading))
            return;

        // Show the texture only once it has been drawn: until then, it shows the player's last vehicle.
        view.topCameraRT.Source = StaticResourcesReferences.Instance?.topCameraModuleRT;
        view.topCameraRT.Refresh();
    }

    public override void OnDeactivate()
    {
        _painter?.Dispose();
        base.OnDeactivate();
    }

    /// <summary>The object that the view follows; null for the turret.</summary>
    private static SceneObject? FollowedPoint(EModuleCamFollowType type, VehicleComponentsReferenceManager parts) => type switch
    {
        EModuleCamFollowType.CenterOfGravity => parts.CenterOfGravity,
        EModuleCamFollowType.AABBCenter or EModuleCamFollowType.CustomPoint => parts.customModuleCameraFollowPoint,
        _ => null
    };

    /// <summary>Distance from the view's centre to the vehicle's furthest point, in any orientation.</summary>
    private float GetMaxExtent()
    {
        if (GetMapPose() is not var (middle, heading))
            return 0;

        // Moves the view's centre to the origin, then undoes the heading; the conjugate of a unit
        // quaternion is its inverse. A point 3 m from the centre along the heading's Z axis lands
        // at (0, 0, 3).
        Matrix4x4 toPicture = Matrix4x4.CreateTranslation(-middle) * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(heading));
        // OfType drops plates without a renderer, and DefaultIfEmpty yields 0 where Max would
        // throw on an empty sequence.
        return Vehicle.GetHitBoxes().Select(static plate => plate.Object.Get<MeshRenderer>()).OfType<MeshRenderer>().Select(GetExtent).DefaultIfEmpty().Max();

        float GetExtent(MeshRenderer plate)
        {
            Bounds box = plate.Mesh?.Bounds.Transformed(plate.Transform.Matrix * toPicture) ?? default;
            // Takes the larger distance from the centre on each axis. A box from x = -2 to 1 and z
            // = -4 to 3 gives (2, 4), so an extent of about 4.5. As a radius, it still fits when
            // the heading turns.
            return VectorMath.Horizontal(Vector3.Max(-box.Min, box.Max)).Length();
        }
    }

    /// <summary>Centre and up direction of the view: up is where the turret or the soldier faces, or where the pilot looks.</summary>
    private (Vector3 Middle, Quaternion Heading)? GetMapPose()
    {
        // The followed point moves only the centre; the heading is the turret's in any case. A
        // tank without a turret node falls through to null and gets no picture.
        if (Vehicle is VehicleInitSystem { referenceManager: { TurretSceneNode: { } turret } parts } tank)
            return ((FollowedPoint(tank.CurPlayerStateParam.moduleCameraFollowType, parts) ?? turret).Transform.Position, turret.Transform.Rotation);
        if (Vehicle is FPS.ArmyInitSystem)
            return (Vehicle.GetPosition(), Vehicle.GetRotation());
        if (Vehicle is not FlightInitSystem)
            return null;

        Transform followed = Vehicle.CameraFollowTarget;
        Vector3 look = (Vehicle.GetMainCamera()?.Transform ?? followed).Forward;
        // Removes the part of the look along the aircraft's up axis, which leaves a heading in its
        // own plane. Within about 0.6 degrees of that axis too little is left to give a direction,
        // so the aircraft's forward is used.
        look -= followed.Up * Vector3.Dot(look, followed.Up);
        return (followed.Position, Turn.Look(look.LengthSquared() < 1e-4f ? followed.Forward : look, followed.Up));
    }

    private void ApplyDrawingRate(BaseGraphicSetting graphics)
    {
        // With the low option, Update hides the mask and returns before it reaches Tick.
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

    private void RefreshCrew()
    {
        ShowCount(view.reloader, ECrewType.Reloader);
        ShowCount(view.driver, ECrewType.Driver);
        ShowCount(view.gunner, ECrewType.Gunner);
    }

    private void ShowCount(TextBlock counter, ECrewType role)
    {
        // The count can be fractional, such as 1.5, hence the format with at most one decimal. A
        // role without posts in this vehicle is hidden instead of showing a red 0.
        float working = VehicleModuleUtil.GetWorkingCrewCount(_internalModules, role, out int posts);
        ((Control)counter.Parent!).IsVisible = posts > 0;
        counter.Text = $"{working:0.#}";
        counter.Foreground = working > 0 ? HudColors.Plain : HudColors.Bad;
    }
}

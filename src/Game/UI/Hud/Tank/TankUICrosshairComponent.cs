using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Crosshairs: where the guns point, where the player aims, and the effect of a shot at the target.
/// <see cref="GameDataManager.DispersionMode"/> selects the form: crosshairs for the guns, or a ring that shows the dispersion.
/// </summary>
public sealed partial class TankUICrosshairComponent : TankUIComponent, IUpdatable, ILateUpdatable
{
    private const float RayRefreshInterval = 0.1f;

    /// <summary>In metres.</summary>
    private const float RayLength = 2000;

    /// <summary>Default distance of a marker, in metres.</summary>
    private const float NoHitDistance = 500;

    /// <summary>In millimetres. A smaller gun gets a crosshair only as the main gun, or if the player wants one for every gun.</summary>
    private const int MinSecondaryCaliberMm = 20;

    /// <summary>
    /// Rate at which a marker glides to its new position, per second, and the distance, as a fraction of the screen's width, from which it
    /// jumps there.
    /// </summary>
    private const float SmoothingRate = 10, SnapDistance = 0.25f;

    private readonly List<CrossHairInfo> _crossHairList = [];
    private float _lastRayRefreshTime = float.NegativeInfinity;
    private bool _isDirectionIndicator;

    private Camera MainCamera => VehicleComponents.mainCamera!;
    private Vector2 ScreenSize => new(MainCamera.PixelSize.X, MainCamera.PixelSize.Y);

    public override void OnActivate()
    {
        base.OnActivate();
        view.commonFireState.Text = view.zoomFireState.Text = "";
        view.crossHairKvrDot.IsVisible = view.crossHairKvrAim.IsVisible = GameDataManager.DispersionMode;
        _indicatorPosition = VehicleComponents.mainCamera is null ? default : ScreenSize / 2;
        HidePenetration();
        InitCrossHairs();
        RefreshCameraAim();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(VehicleComponents.mainTankFireIndex, (_, _) => RefreshCrossHairs());
        OnGunsChanged(RefreshCrossHairs);
        Listen<TankCrewSightSkillEvent>(OnHandleTankCrewSightSkillEvent);
        Listen<GunElevationResetEvent>(_ => ShowRange(null));
        if (playerCamera is not { } camera)
            return;

        Listen(() => camera.OnZoomStateChanged += OnZoomChanged, () => camera.OnZoomStateChanged -= OnZoomChanged);
        Listen(() => camera.OnActiveCameraControllerChanged += RefreshCameraAim, () => camera.OnActiveCameraControllerChanged -= RefreshCameraAim);
    }

    public void Update(float dt)
    {
        if (VehicleComponents.mainCamera is null || GameTime.Now - _lastRayRefreshTime < RayRefreshInterval)
            return;

        _lastRayRefreshTime = GameTime.Now;
        foreach (CrossHairInfo mark in _crossHairList)
        {
            Transform muzzle = mark.Gun.GetFFPoint()!;
            mark.Distance = RayUtil.isLineCastHitCamp(vehicleInitSystem.OwnerTeam, muzzle.Position, muzzle.Forward * RayLength, out RayHit hit, out _)
                ? Vector3.Distance(muzzle.Position, hit.Point)
                : -1;
        }

        LookAtTarget();
    }

    public void LateUpdate(float dt)
    {
        if (VehicleComponents.mainCamera is null)
            return;

        foreach (CrossHairInfo mark in _crossHairList)
            PlaceMark(mark, dt);
        PlaceDirectionIndicator(dt);
    }

    public override void OnDeactivate()
    {
        if (AimOutlineManager.IsValid)
            AimOutlineManager.Instance.Clear();
        ReleaseAllCrossHairs();
        base.OnDeactivate();
    }

    private void InitCrossHairs()
    {
        ECrosshairDisplayMode wanted = GameDataManager.DispersionMode
            ? ECrosshairDisplayMode.MainCrosshairOnly
            : CommonDataManager.Instance.GetMiscSetting().crosshairDisplayMode;
        foreach (TankFire gun in VehicleComponents.tankfireList)
        {
            if (gun == VehicleComponents.mainTankFire || wanted == ECrosshairDisplayMode.AllCrosshair ||
                wanted == ECrosshairDisplayMode.MainAndSecondaryCrosshair && gun.GetCaliber() >= MinSecondaryCaliberMm)
                AddCrossHair(gun);
        }
    }

    private void AddCrossHair(TankFire gun)
    {
        Control? cross = null;
        if (!GameDataManager.DispersionMode)
        {
            cross = view.crossHair.CloneInto((Panel)view.pixelMatch);
            ECrosshairOption form = GetCrosshairShape(gun);
            foreach (ECrosshairOption other in Enum.GetValues<ECrosshairOption>())
                cross.Part<Control>(other.ToString()).IsVisible = other == form;
        }

        _crossHairList.Add(new CrossHairInfo(gun, cross));
    }

    private static ECrosshairOption GetCrosshairShape(TankFire gun) => gun.tankFireParam!.crosshairPreferType switch
    {
        ECrosshairPreferType.Circle => ECrosshairOption.Circle,
        ECrosshairPreferType.Triangle => ECrosshairOption.Triangle,
        ECrosshairPreferType.Cross => ECrosshairOption.Cross,
        _ => CommonDataManager.Instance.GetMiscSetting().crosshairType
    };

    private void ReleaseAllCrossHairs()
    {
        foreach (CrossHairInfo mark in _crossHairList)
        {
            if (mark.Cross is not null)
                ((Panel)view.pixelMatch).Children.Remove(mark.Cross);
        }

        _crossHairList.Clear();
    }

    private void PlaceMark(CrossHairInfo mark, float dt)
    {
        bool isHidden = IsCrosshairHidden(mark.Gun);
        Transform muzzle = mark.Gun.GetFFPoint()!;
        float distance = isHidden || mark.Distance <= 0 ? NoHitDistance : mark.Distance;
        Vector3 seen = MainCamera.WorldToScreen(muzzle.Position + muzzle.Forward * distance);
        Vector2 position = seen.Z < 0 ? CanvasMark.Parked : seen.AsVector2();
        mark.ScreenAimPos = Vector2.Distance(mark.ScreenAimPos, position) < SnapDistance * ScreenSize.X
            ? Vector2.Lerp(mark.ScreenAimPos, position, Math.Clamp(dt * SmoothingRate, 0, 1))
            : position;

        if (mark.Cross is not null)
            CanvasMark.Place(mark.Cross, isHidden ? CanvasMark.Parked : mark.ScreenAimPos);
        else
            PlaceDispersion(mark);
    }

    /// <summary>Shows the dispersion of the next shot.</summary>
    private void PlaceDispersion(CrossHairInfo mark)
    {
        const float MinRadius = 20, MinRadiusInSight = 45, RadiusPerSpread = 1.6f, LongDotsBelowFieldOfView = 10;

        Vector3 aim = MainCamera.Transform.Position + MainCamera.Transform.Forward * mark.Distance;
        float spread = mark.Distance / 100 * mark.Gun.GetSpread() * mark.Gun.GetDispersion();
        float radius = RadiusPerSpread * Vector2.Distance(
            MainCamera.WorldToScreen(aim).AsVector2(), MainCamera.WorldToScreen(aim + MainCamera.Transform.Up * spread).AsVector2());
        radius = MathF.Max(radius, playerCamera is { inZoomState: true } ? MinRadiusInSight : MinRadius);
        TankFire next = VehicleComponents.tankFireFireGroupManager.GunOnTurn(mark.Gun);
        view.crossHairKvrDot.Show(radius, next.IsReloaded() ? 1 : next.GetReloadProgress(), MainCamera.FieldOfView <= LongDotsBelowFieldOfView);
        CanvasMark.Place(view.crossHairKvrDot, mark.ScreenAimPos);
        CanvasMark.Place(view.crossHairKvrAim, mark.ScreenAimPos);
    }

    /// <summary>True while the player looks through this gun's own sight, in camera modes with a ring for the aim.</summary>
    private bool IsCrosshairHidden(TankFire gun) =>
        _isDirectionIndicator && playerCamera is { IsInSight: true } camera && camera.GetGunnerTransform() == gun.GetSightPoint();

    private void RefreshCrossHairs()
    {
        ReleaseAllCrossHairs();
        InitCrossHairs();
    }

    private void OnZoomChanged(CameraState state) => RefreshCameraAim();

    private void RefreshCameraAim()
    {
        _isDirectionIndicator = playerCamera?.GetCurrentCameraModule() is IDirectionIndicator;
        view.classicCameraAim.IsVisible = !_isDirectionIndicator && playerCamera is not { inZoomState: true };
        view.directionIndicatorCameraAim.IsVisible = _isDirectionIndicator;
    }

    /// <summary>Places the ring at the player's aim. The ring fills with the reload of the gun that fires next.</summary>
    private void PlaceDirectionIndicator(float dt)
    {
        const float Speed = 5, HurriedSpeed = 15, Margin = 0.2f;

        if (!_isDirectionIndicator || playerCamera is not { } camera || camera.GetCurrentCameraModule() is not IDirectionIndicator indicator)
            return;

        Vector3 direction = Vector3.Transform(Vector3.UnitZ, indicator.GetTargetRot(ECameraZoomType.Sight, isTurretTarget: true));
        Vector3 seen = MainCamera.WorldToScreen(MainCamera.Transform.Position + direction * NoHitDistance);
        Vector2 position = seen.AsVector2();
        bool isLocked = camera.isViewLock.Get();
        if (isLocked && seen.Z < 0)
        {
            position = CanvasMark.Parked;
        }
        else if (!isLocked)
        {
            Vector2 inside = Vector2.Clamp(position, ScreenSize * Margin, ScreenSize * (1 - Margin));
            position = new Vector2(camera.inZoomState ? position.X : inside.X, inside.Y);
        }

        float speed = camera.IsInBinocular || isLocked ? HurriedSpeed : Speed;
        _indicatorPosition = Vector2.Lerp(_indicatorPosition, position, Math.Clamp(dt * speed, 0, 1));
        CanvasMark.Place(view.directionIndicatorCameraAim, _indicatorPosition);

        TankFire? next = VehicleComponents.mainTankFire is { } gun ? VehicleComponents.tankFireFireGroupManager.GunOnTurn(gun) : null;
        bool isReloading = next?.IsReloaded() == false;
        view.directionIndicatorCameraAimNormal.IsVisible = !isReloading;
        view.directionIndicatorCameraAimReloading.IsVisible = view.directionIndicatorCameraAimNotReloaded.IsVisible = isReloading;
        if (isReloading)
            view.directionIndicatorCameraAimReloading.Amount = next!.GetReloadProgress();
    }

    /// <summary>A gun with its marker.</summary>
    private sealed class CrossHairInfo(TankFire gun, Control? cross)
    {
        public TankFire Gun => gun;

        /// <summary>Null if the gun is marked by its dispersion ring.</summary>
        public Control? Cross => cross;

        /// <summary>Distance to the point that the barrel points at; negative if its ray hits nothing.</summary>
        public float Distance { get; set; } = -1;
        public Vector2 ScreenAimPos { get; set; }
    }
}

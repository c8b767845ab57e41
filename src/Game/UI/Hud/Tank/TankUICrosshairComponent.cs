using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Where the guns point and where the player wants them, and what would become of a shot at what the player looks at.
/// <see cref="GameDataManager.DispersionMode"/> decides how a gun is marked: by one mark a gun, or by a ring as wide as its scatter.
/// </summary>
public sealed partial class TankUICrosshairComponent : TankUIComponent, IUpdatable, ILateUpdatable
{
    private const float RayRefreshInterval = 0.1f;

    /// <summary>In metres.</summary>
    private const float RayLength = 2000;

    /// <summary>How far away a mark is put if nothing is hit.</summary>
    private const float OpenDistance = 500;

    /// <summary>Smaller guns get a mark of their own only if the player wants one for all, in millimetres.</summary>
    private const int LeastSecondaryCaliber = 20;

    /// <summary>Of the way to its place, each second; and of the screen's width, what is too far for that.</summary>
    private const float MarkSpeed = 10, LongestGlide = 0.25f;

    private readonly List<CrossHairInfo> _crossHairList = [];
    private float _lastRayRefreshTime = float.NegativeInfinity;
    private bool _isDirectionIndicator;

    private Camera Eye => Parts.mainCamera!;
    private Vector2 Screen => new(Eye.PixelSize.X, Eye.PixelSize.Y);

    public override void OnActivate()
    {
        base.OnActivate();
        view.commonFireState.Text = view.zoomFireState.Text = "";
        view.crossHairKvrDot.IsVisible = view.crossHairKvrAim.IsVisible = GameDataManager.DispersionMode;
        _indicatorPlace = Parts.mainCamera is null ? default : Screen / 2;
        HidePenetration();
        InitCrossHairs();
        RefreshCameraAim();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Hear(Parts.mainTankFireIndex, (_, _) => RefreshCrossHairs());
        OnGunsChanged(RefreshCrossHairs);
        Hear<TankCrewSightSkillEvent>(OnHandleTankCrewSightSkillEvent);
        Hear<GunElevationResetEvent>(_ => ShowRange(null));
        if (playerCamera is not { } camera)
            return;

        Hear(() => camera.OnZoomStateChanged += OnZoomChanged, () => camera.OnZoomStateChanged -= OnZoomChanged);
        Hear(() => camera.OnActiveCameraControllerChanged += RefreshCameraAim, () => camera.OnActiveCameraControllerChanged -= RefreshCameraAim);
    }

    public void Update(float dt)
    {
        if (Parts.mainCamera is null || GameTime.Now - _lastRayRefreshTime < RayRefreshInterval)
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
        if (Parts.mainCamera is null)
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
        foreach (TankFire gun in Parts.tankfireList)
        {
            if (gun == Parts.mainTankFire || wanted == ECrosshairDisplayMode.AllCrosshair ||
                wanted == ECrosshairDisplayMode.MainAndSecondaryCrosshair && gun.GetCaliber() >= LeastSecondaryCaliber)
                AddCrossHair(gun);
        }
    }

    private void AddCrossHair(TankFire gun)
    {
        Control? cross = null;
        if (!GameDataManager.DispersionMode)
        {
            cross = view.crossHair.CloneInto((Panel)view.pixelMatch);
            ECrosshairOption form = FormOf(gun);
            foreach (ECrosshairOption other in Enum.GetValues<ECrosshairOption>())
                cross.Part<Control>(other.ToString()).IsVisible = other == form;
        }

        _crossHairList.Add(new CrossHairInfo(gun, cross));
    }

    private static ECrosshairOption FormOf(TankFire gun) => gun.tankFireParam!.crosshairPreferType switch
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
        float distance = isHidden || mark.Distance <= 0 ? OpenDistance : mark.Distance;
        Vector3 seen = Eye.WorldToScreen(muzzle.Position + muzzle.Forward * distance);
        Vector2 place = seen.Z < 0 ? CanvasMark.Parked : seen.AsVector2();
        mark.ScreenAimPos = Vector2.Distance(mark.ScreenAimPos, place) < LongestGlide * Screen.X
            ? Vector2.Lerp(mark.ScreenAimPos, place, Math.Clamp(dt * MarkSpeed, 0, 1))
            : place;

        if (mark.Cross is not null)
            CanvasMark.Place(mark.Cross, isHidden ? CanvasMark.Parked : mark.ScreenAimPos);
        else
            PlaceDispersion(mark);
    }

    /// <summary>Shows how wide the next shot may miss.</summary>
    private void PlaceDispersion(CrossHairInfo mark)
    {
        const float LeastRadius = 20, LeastRadiusInSight = 45, RadiusPerSpread = 1.6f, LongDotsBelowFieldOfView = 10;

        Vector3 aim = Eye.Transform.Position + Eye.Transform.Forward * mark.Distance;
        float spread = mark.Distance / 100 * mark.Gun.GetSpread() * mark.Gun.GetDispersion();
        float radius = RadiusPerSpread * Vector2.Distance(
            Eye.WorldToScreen(aim).AsVector2(), Eye.WorldToScreen(aim + Eye.Transform.Up * spread).AsVector2());
        radius = MathF.Max(radius, playerCamera is { inZoomState: true } ? LeastRadiusInSight : LeastRadius);
        TankFire next = Parts.tankFireFireGroupManager.GunOnTurn(mark.Gun);
        view.crossHairKvrDot.Show(radius, next.IsReloaded() ? 1 : next.GetReloadProgress(), Eye.FieldOfView <= LongDotsBelowFieldOfView);
        CanvasMark.Place(view.crossHairKvrDot, mark.ScreenAimPos);
        CanvasMark.Place(view.crossHairKvrAim, mark.ScreenAimPos);
    }

    /// <summary>The player looks along this very barrel.</summary>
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

    /// <summary>Marks the place where the player wants the gun, as a ring that fills while the gun loads that fires next.</summary>
    private void PlaceDirectionIndicator(float dt)
    {
        const float Speed = 5, HurriedSpeed = 15, Margin = 0.2f;

        if (!_isDirectionIndicator || playerCamera is not { } camera || camera.GetCurrentCameraModule() is not IDirectionIndicator indicator)
            return;

        Vector3 way = Vector3.Transform(Vector3.UnitZ, indicator.GetTargetRot(ECameraZoomType.Sight, isTurretTarget: true));
        Vector3 seen = Eye.WorldToScreen(Eye.Transform.Position + way * OpenDistance);
        Vector2 place = seen.AsVector2();
        bool isLocked = camera.isViewLock.Get();
        if (isLocked && seen.Z < 0)
        {
            place = CanvasMark.Parked;
        }
        else if (!isLocked)
        {
            Vector2 inside = Vector2.Clamp(place, Screen * Margin, Screen * (1 - Margin));
            place = new Vector2(camera.inZoomState ? place.X : inside.X, inside.Y);
        }

        float speed = camera.IsInBinocular || isLocked ? HurriedSpeed : Speed;
        _indicatorPlace = Vector2.Lerp(_indicatorPlace, place, Math.Clamp(dt * speed, 0, 1));
        CanvasMark.Place(view.directionIndicatorCameraAim, _indicatorPlace);

        TankFire? next = Parts.mainTankFire is { } gun ? Parts.tankFireFireGroupManager.GunOnTurn(gun) : null;
        bool isReloading = next?.IsReloaded() == false;
        view.directionIndicatorCameraAimNormal.IsVisible = !isReloading;
        view.directionIndicatorCameraAimReloading.IsVisible = view.directionIndicatorCameraAimNotReloaded.IsVisible = isReloading;
        if (isReloading)
            view.directionIndicatorCameraAimReloading.Amount = next!.GetReloadProgress();
    }

    /// <summary>A gun that is marked.</summary>
    private sealed class CrossHairInfo(TankFire gun, Control? cross)
    {
        public TankFire Gun => gun;

        /// <summary>Null if the gun is marked by its scatter.</summary>
        public Control? Cross => cross;

        /// <summary>To whatever the barrel points at; negative for the open.</summary>
        public float Distance { get; set; } = -1;
        public Vector2 ScreenAimPos { get; set; }
    }
}

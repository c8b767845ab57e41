/*
 * Builds the stack of camera modes for a vehicle, switches between them, and forwards the helpers'
 * members to modes and displays. CreateModes fills a new stack and a new entity according to
 * control option, ground type and vehicle type. ApplySettings does so again when the control
 * option changes, and carries the view across in _left. SetCameraMode stores a way back before the
 * camera rides with a shell, and ComeBackFromRide runs it once the third-person mode is active
 * again. Members that dereference a helper with an exclamation mark need an attached camera.
 */
namespace Vantrel.Core;

// The camera's modes, and the members that modes and displays use.
public sealed partial class VehicleCameraPlugin
{
    public CameraInputCache CurrentInput { get => Input!.CurrentInput; set => Input!.CurrentInput = value; }
    /// <summary>
    /// Returned by reference, so that an assignment to it, or to its distance, changes the field in
    /// Input itself.
    /// </summary>
    public ref CameraInputCache commonInput => ref Input!.commonInput;
    public float minDistance => Lens!.minDistance;
    public float maxDistance => Lens!.maxDistance;
    public Transform curTargetTrans => Zoom!.curTargetTrans;
    public PropValue<bool> isViewLock => AimLock!.isViewLock;
    public bool isAutoAimLock => AimLock!.isAutoAimLock;
    public Transform? autoAimLockTarget => AimLock!.autoAimLockTarget;
    public Vector3 autoAimLockDelta => AimLock!.autoAimLockDelta;
    public float cameraHorizontalSmoothMoveMagnitude => Lens!.cameraHorizontalSmoothMoveMagnitude;

    public bool inZoomState => Zoom is { inZoomState: true };
    public ECameraZoomType cameraZoomType => Zoom?.cameraZoomType ?? ECameraZoomType.Sight;
    public bool IsInSight => Zoom?.IsInSight() == true;
    public bool IsInBinocular => Zoom?.IsInBinocular() == true;

    /// <summary>See <see cref="VehicleCameraZoom.OnZoomStateChanged"/>. Subscribing has no effect while another unit has the camera.</summary>
    public event Action<CameraState>? OnZoomStateChanged
    {
        // The handlers are held by the present Zoom object. Each attachment makes a new one, so
        // subscribers must add themselves again afterwards.
        add
        {
            if (Zoom is not null)
                Zoom.OnZoomStateChanged += value;
        }
        remove
        {
            if (Zoom is not null)
                Zoom.OnZoomStateChanged -= value;
        }
    }

    /// <summary>False if the present mode forbids the use of optics.</summary>
    public bool CanUseZoom => GetCurrentCameraModule() is not { SupportsZoom: false };

    /// <summary>The settings as last applied. Unless they change, they do not override views that the player has chosen since.</summary>
    private (EZoomPointOption ZoomPoint, ECameraControlOption Control) _followed;

    /// <summary>
    /// Turns the setting Default into a concrete point, since ToggleZoomPointType can only swap the
    /// periscope and the barrel.
    /// </summary>
    private static EZoomPointOption ChosenZoomPoint => CommonDataManager.Instance.GetMiscSetting().zoomPointType_v2 switch
    {
        EZoomPointOption.Default => GameDataManager.IsPureModule ? EZoomPointOption.PeriscopePoint : EZoomPointOption.BarrelPoint,
        var chosen => chosen
    };

    /// <summary>The player's choice of how view and gun are coupled, under the rules of this battle.</summary>
    private static ECameraControlOption ControlOption => GameDataManager.DispersionMode
        ? CommonDataManager.Instance.GetMiscSetting().dispersionModeCameraControlType
        : CommonDataManager.Instance.GetMiscSetting().realisticModeCameraControlType;

    /// <summary>The newest mode, if it can take player input.</summary>
    public IGroundCameraControllerModule? GetCurrentCameraModule() => ModeStack?.CurrentMode as IGroundCameraControllerModule;

    public IGroundCameraControllerModule? GetCameraMode(EPlayerCameraMode mode) => ModeStack?.GetMode(mode) as IGroundCameraControllerModule;

    /// <summary>Whether the player has several views to choose from.</summary>
    public bool HasExtraCameraController() => ModeStack?.GetUserModeCount() > 1;

    public void ToggleCameraController()
    {
        // Without a stack the count is null, and null > 1 is false, so this returns then too.
        if (!HasExtraCameraController())
            return;

        if (inZoomState)
            ToggleZoomState();
        // The player has now chosen a view himself. With the old way back still stored,
        // ComeBackFromRide could later replace his choice.
        _comeBackFromRide = null;
        ModeStack!.SetNextUserMode();
    }

    public void SetCameraMode(EPlayerCameraMode mode, bool restart)
    {
        // Must run before the optic is left below, because RememberView reads inZoomState to know
        // what to restore.
        Action? comeBack = mode == EPlayerCameraMode.GroundFollowBullet ? RememberView() : null;

        // Leave the optic first: a view that fades in over it would show the optic from outside.
        if (inZoomState && ModeStack!.ActiveMode == EPlayerCameraMode.GroundThirdPerson && ModeStack.GetMode(mode) is { BlendIn.BlendTime: > 0 })
            ToggleZoomState();
        ModeStack!.SetMode(mode, restart);
        // Null for modes other than the ride, so setting one of them also cancels an earlier way
        // back.
        _comeBackFromRide = comeBack;
    }

    public void ResetToDefaultCameraController() => ModeStack!.ResetMode();

    public void ToggleZoomState() => Zoom!.ToggleZoomState();

    /// <summary>Switches the sight between the gunner's position and the barrel.</summary>
    public void ToggleZoomPointType()
    {
        ZoomPointType = ZoomPointType switch
        {
            EZoomPointOption.PeriscopePoint => EZoomPointOption.BarrelPoint,
            EZoomPointOption.BarrelPoint => EZoomPointOption.PeriscopePoint,
            _ => ZoomPointType
        };
        if (!inZoomState)
            return;

        // Leaves the optic and enters it again, so that the state ends as it began but the new
        // point takes effect: GetGunnerTransform and ShouldHideExterior both depend on
        // ZoomPointType.
        ToggleZoomState();
        ToggleZoomState();
    }

    /// <summary>Turns the view to a position.</summary>
    public void SetCameraDirection(Vector3 pos) => Input!.SetCameraDirection(pos);

    /// <summary>Turns the player's view to the camera's present direction, whatever code has turned the camera.</summary>
    public void LookAheadOfCamera() => SetCameraDirection(CameraTransform.Position + CameraTransform.Forward * LookAhead);

    public void LockTarget(BaseInitSystem target) => AimLock!.LockTarget(target);
    public void LockView() => AimLock!.LockView();
    public void UnlockView() => AimLock!.UnlockView();
    public Vector3 GetHeldPoint(EViewLockType type, Transform hull) => AimLock!.GetHeldPoint(type, hull);
    /// <summary>
    /// Without a point from the turret, this is one at the distance LookAhead in front of the
    /// vehicle.
    /// </summary>
    public Vector3 GunPoint => VehicleInitSystem.vehicleComponents.mainTurretController?.GetPointAhead() ??
        VehicleInitSystem.GetPosition() + Vector3.Transform(Vector3.UnitZ * LookAhead, VehicleInitSystem.GetRotation());

    public float GetCurrentTargetDistance(float distance) => FpView!.GetCurrentTargetDistance(distance);
    public Vector3 GetCurrentTargetPosition(float distance) => FpView!.GetCurrentTargetPosition(distance);
    public float ClampAngle(float angle, float min, float max) => VehicleCameraInput.ClampAngle(angle, min, max);
    public bool IsCameraControllerActive(IPlayerCameraMode mode) => ModeStack?.IsActive(mode) == true;

    /// <summary>The position of the sight: the barrel, the gunner's position, or one that the vehicle defines.</summary>
    public Transform GetGunnerTransform()
    {
        TankFire gun = VehicleInitSystem.vehicleComponents.mainTankFire!;
        if (ZoomPointType == EZoomPointOption.BarrelPoint)
            return gun.GetSightPoint()!;
        // The gun's own provider goes before the vehicle's data, but may return null. The data can
        // fail as well: CustomPoint on a vehicle without customZoomPoint gives null, and the gun's
        // sight point is used.
        if (gun.gunnerTransformProvider?.Invoke() is { } own)
            return own;

        VehicleComponentsReferenceManager parts = VehicleInitSystem.referenceManager!;
        return VehicleInitSystem.vehicleTextData!.zoomPointType switch
        {
            EMainZoomPointType.GunnerPoint => parts.MainCameraGunner?.Transform,
            EMainZoomPointType.CustomPoint => parts.customZoomPoint?.Transform,
            _ => null
        } ?? gun.GetSightPoint()!;
    }

    protected override void CullActiveMode()
    {
        // Settle the look and capture the state while the modes still run: both read the active
        // mode, which the exit below ends.
        SettleLockedLook();
        PlayerCameraControlState view = CaptureControlState();
        // Intro and death are not views to return to, so the player comes back to the view around
        // the vehicle.
        if (view.Mode is EPlayerCameraMode.Intro or EPlayerCameraMode.Death)
            view.Mode = EPlayerCameraMode.GroundThirdPerson;
        ModeStack!.ExitAllModes();
        // The input is read again after the exit, while view.PrimaryInput holds its value from
        // before. RestoreView uses this one if the old mode does not come back.
        _left = (view, commonInput);
    }

    /// <summary>Stores the direction of a locked view as the player's input: the lock may be gone when the player returns to the view.</summary>
    private void SettleLockedLook()
    {
        if (isAutoAimLock && ModeStack!.ActiveMode == EPlayerCameraMode.GroundThirdPerson)
            LookAheadOfCamera();
    }

    private Action? RememberView()
    {
        // Comes before the copy of zoomInput below, since it writes a locked direction into both
        // inputs.
        SettleLockedLook();
        if (inZoomState)
        {
            (ECameraZoomType optic, CameraInputCache input) = (cameraZoomType, Input!.zoomInput);
            return () =>
            {
                // Enter the optic first and set its input second, since entering can overwrite the
                // input.
                Zoom!.HandleZoomStateChanged(new CameraState(true, optic));
                Input!.zoomInput = input;
            };
        }

        if (ModeStack!.CurrentMode is not GodViewCameraController above)
            return null;

        (Vector3 Point, Vector3 Eye) view = above.Place;
        return () =>
        {
            // ModeStack is read when this runs, not when it is made, so it acts on the present
            // stack even if ApplySettings has replaced the old one during the ride.
            ModeStack!.SetMode(EPlayerCameraMode.GroundGodView, forceCut: true);
            ((GodViewCameraController)ModeStack.CurrentMode!).Place = view;
        };
    }

    private void ComeBackFromRide()
    {
        if (_comeBackFromRide is not { } comeBack || ModeStack!.ActiveMode != EPlayerCameraMode.GroundThirdPerson)
            return;

        // Cleared before the call so that it runs once. An optic belongs to the third-person mode,
        // so the condition above would hold again in the next frame and force the player back into
        // the optic.
        _comeBackFromRide = null;
        comeBack();
    }

    private void ApplySettings()
    {
        (EZoomPointOption zoomPoint, ECameraControlOption control) = _followed;
        // Recorded even if the vehicle is destroyed, so that the same change is not taken for a
        // new one later.
        _followed = (ChosenZoomPoint, ControlOption);
        if (VehicleInitSystem.IsDestroyed)
            return;

        // Toggles only if the setting changed and the point differs from it. If the setting goes
        // from barrel to periscope but the player has already switched to the periscope, a toggle
        // would take him back to the barrel.
        if (zoomPoint != ChosenZoomPoint && ZoomPointType != ChosenZoomPoint)
            ToggleZoomPointType();
        if (control == ControlOption)
            return;

        // From here the order matters: CullActiveMode fills _left, the old entity goes before
        // CreateModes overwrites _entity, and RestoreView comes after ApplyVehicleLens, which may
        // have replaced the player's distance.
        CullActiveMode();
        GameWorldRunner.World!.DestroyEntity(_entity);
        CreateModes(VehicleInitSystem, VehicleInitSystem.CameraFollowTarget);
        ApplyVehicleLens(VehicleInitSystem.CurPlayerStateParam);
        RestoreView();
        // Raised directly, because CreateModes has already set _lastActiveModule to the new
        // stack's mode and the usual comparison could miss the change.
        OnActiveCameraControllerChanged?.Invoke();
    }

    private void CreateModes(VehicleInitSystem vehicle, Transform followTarget)
    {
        ModeStack = new PlayerCameraModeStack();
        ModeStack.BindTarget(new PlayerCameraTargetAdapter(vehicle, CameraPoseRoot, followTarget));
        _entity = GameWorldRunner.World!.CreateEntity(CameraTransform);

        var context = new CameraControllerConfig { cameraController = this };
        // Exactly one of three modes is added here, and it depends on the setting. That is why a
        // change of the control option needs a new stack.
        if (ControlOption == ECameraControlOption.Classic)
            AddMode<OrbitGroundCameraController, CameraControllerConfig>(context);
        else if (ControlOption == ECameraControlOption.SimplifiedDirectionIndicator)
            AddMode<SimplifiedDirectionIndicatorGroundCameraController, CameraControllerConfig>(context);
        else
            AddMode<DirectionIndicatorGroundCameraController, CameraControllerConfig>(context);
        AddMode<DeathCameraController, DeathCameraHostConfig>(new DeathCameraHostConfig { host = this });
        AddMode<FollowBulletCameraController, CameraControllerConfig>(context);
        if (vehicle.groundType == EGroundControlType.Aero)
            AddMode<FollowGroundCameraController, CameraControllerConfig>(context);
        if (vehicle.CurPlayerStateParam.vehicleType == VehicleType.SPG)
        {
            AddMode<GodViewCameraController, CameraControllerConfig>(context);
            AddMode<TopOrbitGroundCameraController, CameraControllerConfig>(context);
        }

        AddMode<IntroCameraController, IntroCameraHostConfig>(new IntroCameraHostConfig { host = this }).Setup(new IntroCameraConfig(IntroSeconds));

        ModeStack.RegisterModifier(new VehicleCameraLensModifier(mainCamera!));
        ModeStack.RegisterModifier(new VehicleCameraShakeModifier(this));
        ModeStack.RegisterModifier(new VehicleCameraIntroModifier(this));
        // Taken as the starting point for FireActiveModuleChangedIfNeeded, so that building the
        // stack does not itself count as a change.
        _lastActiveModule = ModeStack.CurrentMode;
        _entity.Activate();
    }

    private TMode AddMode<TMode, TConfig>(TConfig config) where TMode : GameComponent<TConfig>, IPlayerCameraMode, new() where TConfig : struct
    {
        // The mode becomes a component of the entity and an entry of the stack, so CreateModes
        // must have set both before. It is returned for further setup, as the intro needs.
        TMode mode = _entity!.Add<TMode, TConfig>(config);
        ModeStack!.RegisterMode(mode);
        return mode;
    }
}

/*
 * Runs the life cycle of a vehicle camera and sets the order of its work in a frame. Setup gives
 * it a vehicle, OnAttached builds helpers, modes and listeners, and OnDetached drops them, while
 * _left and ZoomPointType stay until OnRecycled. TickFrame reads input, TickFixed steps the modes,
 * and TickLate carries the camera along with the hull, evaluates the stack and stores the pose for
 * the next frame. CaptureControlState records a view as a state. ApplyView puts such a state back,
 * both for playback and when the player returns to the vehicle.
 */
namespace Vantrel.Core;

/// <summary>
/// The camera of a ground vehicle or ship: around the vehicle, through the gun's sight, through the binoculars. It can give up the
/// shared camera, and take it again later.
/// </summary>
public sealed partial class VehicleCameraPlugin : GameCameraPlugin, ICameraModeContext
{
    /// <summary>Optics have levels from 0 to this.</summary>
    public const int MAX_FOV_INDEX = 4;

    /// <summary>Distance of a point that stands for a direction.</summary>
    private const float LookAhead = 1000;
    private const float IntroSeconds = 2;

    private VehicleInitSystem? _vehicleSystem;
    /// <summary>
    /// Carries the modes as components. ApplySettings destroys and replaces it together with the
    /// stack.
    /// </summary>
    private GameEntity? _entity;
    /// <summary>
    /// The mode for which OnActiveCameraControllerChanged was last considered, compared by
    /// reference.
    /// </summary>
    private IPlayerCameraMode? _lastActiveModule;
    /// <summary>
    /// Local position of the follow target's parent as found on attachment, without the player's
    /// height. UpdateCameraHeight adds to it, and OnDetached puts it back.
    /// </summary>
    private Vector3 _cameraLocalPos;
    /// <summary>
    /// True from late in OnAttached until OnDetached. The ticks and the playback return at once
    /// while it is false, since the helpers may be null.
    /// </summary>
    private bool _isInitialized;

    /// <summary>The view that the player last left, and the input around the vehicle. Null if there is none.</summary>
    private (PlayerCameraControlState View, CameraInputCache Around)? _left;

    /// <summary>Restores the view from before the camera followed a shell: an optic, or the view from above. Null if there is none.</summary>
    private Action? _comeBackFromRide;

    // The camera's pose in the hull's space after the last frame.
    private Vector3 _carriedPosition;
    private Quaternion _carriedRotation;

    public VehicleCameraInput? Input { get; private set; }
    public VehicleCameraZoom? Zoom { get; private set; }
    public VehicleCameraLens? Lens { get; private set; }
    public VehicleCameraAimLock? AimLock { get; private set; }
    public VehicleCameraFpView? FpView { get; private set; }
    public PlayerCameraModeStack? ModeStack { get; private set; }
    public VehicleFireCrossEffect? FireCrossEffect { get; private set; }
    /// <summary>
    /// Outlasts a detachment, so that the point the player switched to is still in use when he
    /// takes the camera again.
    /// </summary>
    public EZoomPointOption ZoomPointType { get; private set; }

    /// <summary>Raised after a change of the active camera mode.</summary>
    public event Action? OnActiveCameraControllerChanged;

    /// <summary>
    /// Null before Setup and after OnRecycled, despite its type.
    /// </summary>
    public VehicleInitSystem VehicleInitSystem => _vehicleSystem!;
    public PropValue<EFpCameraType> fpCameraType => FpView!.fpCameraType;
    public Camera? mainCamera => Controller?.Camera;
    public Transform CameraTransform => Controller!.Transform;
    public Transform cameraTarget => Controller!.CameraTargetTransform;
    /// <summary>
    /// Set by TickFrame and passed on through FrameContext, so the fixed and late ticks use the
    /// value of the latest frame.
    /// </summary>
    public float FrameDeltaTime { get; private set; }
    public double FrameTimeSeconds { get; private set; }

    public override EPlayerCameraMode CameraMode => ActiveMode;
    /// <summary>
    /// Null without a rigidbody. The camera is then not carried along with the hull.
    /// </summary>
    public override Transform? CameraPoseRoot => _vehicleSystem?.GetRigidbody()?.Transform;
    public override bool IsThermalVisionActive => _thermal.IsActive;
    protected override GameCameraLensSettings LensSettings => GameCameraFactory.BattleLens;

    /// <summary>The present view. In the stack, the optics and the interior view are part of the third-person mode.</summary>
    public EPlayerCameraMode ActiveMode => ModeStack?.ActiveMode switch
    {
        null => EPlayerCameraMode.Unknown,
        EPlayerCameraMode.GroundThirdPerson when fpCameraType.Get() != EFpCameraType.None => EPlayerCameraMode.GroundInterior,
        EPlayerCameraMode.GroundThirdPerson when IsInSight => EPlayerCameraMode.GroundSight,
        EPlayerCameraMode.GroundThirdPerson when IsInBinocular => EPlayerCameraMode.GroundBinocular,
        { } mode => mode
    };

    /// <summary>Sets the vehicle. Called before the plugin is attached for the first time.</summary>
    public void Setup(VehicleInitSystem vehicleSystem)
    {
        _vehicleSystem = vehicleSystem;
        ZoomPointType = ChosenZoomPoint;
        // Records the settings as already applied, so that closing the settings without a change
        // does nothing.
        _followed = (ChosenZoomPoint, ControlOption);
    }

    public override void TickFrame(float deltaTime)
    {
        if (!_isInitialized)
            return;

        FrameTimeSeconds = GameTime.Exact;
        FrameDeltaTime = deltaTime;
        FpView!.ResolveAttachments();
        _shakeDelta = _shakes!.UpdateShake(deltaTime);
        FpView.RefreshFpType();
        // The check of the optic is needed as well: ActiveMode tests the interior before the
        // sight, and so stays GroundInterior in an optic if fpCameraType is set.
        WeatherSystem.Instance.IsEyeIndoors = ActiveMode == EPlayerCameraMode.GroundInterior && fpCameraType.Get() == EFpCameraType.InteriorEye && !inZoomState;
        Lens!.TickFrame(deltaTime);
        Input!.TickFrame(readGameplayInput: true);
        // If the aim lock returns false, the keys and the check of the optic are skipped for this
        // frame.
        if (!AimLock!.TickFrame(deltaTime))
            return;

        // In a destroyed vehicle the player can still look around, since Input has ticked above,
        // but the keys for views and thermal vision do nothing.
        if (!VehicleInitSystem.IsDestroyed)
            ReadKeys(InputActionManager.Instance.gameControl.Ground);
        // Comes after the keys, because one of them may just have chosen a mode that forbids
        // optics.
        if (inZoomState && !CanUseZoom)
            ToggleZoomState();
    }

    public override void TickFixed(float fixedDeltaTime)
    {
        if (!_isInitialized)
            return;

        if (inZoomState)
            Zoom!.CheckCamZoom();
        ModeStack!.TickFixed(FrameContext);
    }

    public override void TickLate()
    {
        if (!_isInitialized)
            return;

        // Must precede the hull motion: the way back may lead to the view from above, which is not
        // carried with the hull.
        ComeBackFromRide();
        ApplyHullMotion();
        // Pose and mode are taken after the hull motion but before Evaluate changes them. The aim
        // target is thus driven from the last view, moved with the hull, and by the mode that
        // showed it.
        Vector3 position = CameraTransform.Position;
        Quaternion rotation = CameraTransform.Rotation;
        IPlayerCameraMode? mode = ModeStack!.CurrentMode;
        ModeStack.Evaluate(FrameContext, mainCamera);
        (mode as IVehicleAimTargetDriver)?.DriveAimTarget(position, rotation);
        // Only now does the camera have its final pose, from which ApplyHullMotion starts in the
        // next frame.
        RememberCarriedPose();
        FireActiveModuleChangedIfNeeded();
        FireCrossEffect!.TickLate();
    }

    public override PlayerCameraControlState CaptureControlState()
    {
        // Mode is ActiveMode, which tells sight, binoculars and interior apart, although the stack
        // has one mode for them. ApplyView maps it back. Missing parts give 0: no range control,
        // or a mode that follows no target.
        var state = new PlayerCameraControlState
        {
            Mode = ActiveMode,
            PrimaryInput = Input!.commonInput,
            SecondaryInput = Input.zoomInput,
            ZoomType = cameraZoomType,
            ZoomPointType = ZoomPointType,
            IsZoomed = inZoomState,
            IsViewLocked = isViewLock.Get(),
            IsThermalVisionActive = IsThermalVisionActive,
            ShakeOffset = _shakeDelta,
            FireAngle = RangeSetting?.FireAngle ?? 0,
            MainGunIndex = VehicleInitSystem.vehicleComponents.mainTankFireIndex.Get(),
            FollowTargetId = (ModeStack!.CurrentMode as IReplayFollowTargetCamera)?.FollowTargetId ?? 0
        };
        PlayerCameraOutput.Capture(mainCamera!, ref state);
        return state;
    }

    /// <summary>Shows a recorded view, and restores values that displays and sounds read from the camera.</summary>
    public override void ApplyPlaybackControl(in PlayerCameraControlState state, in PlayerCameraFrameContext frame)
    {
        if (!_isInitialized)
            return;

        FrameTimeSeconds = frame.TimeMs / 1000;
        // Set before ApplyView, since entering an optic there uses it to decide whether the
        // exterior is hidden.
        ZoomPointType = state.ZoomPointType;
        RangeSetting?.FireAngle = state.FireAngle;
        VehicleComponents parts = VehicleInitSystem.vehicleComponents;
        // An index outside the list leaves the present gun selected. With two guns, 0 and 1 are
        // accepted and 2 is ignored.
        if (state.MainGunIndex >= 0 && state.MainGunIndex < parts.tankfireList.Count)
            parts.mainTankFireIndex.Set(state.MainGunIndex);
        ApplyView(state, frame.IsCut);
        WeatherSystem.Instance.IsEyeIndoors = FpView!.ShowSeat(state);
        _shakeDelta = state.ShakeOffset;
        // Follows ApplyView, so that the recorded camera state has the last word over what a
        // change of mode or optic did to the camera.
        PlayerCameraOutput.Apply(mainCamera!, state);
        RememberCarriedPose();
        FireCrossEffect!.TickLate();
    }

    public override void OnRecycled()
    {
        // Clears what OnDetached keeps for a return to the same vehicle. Otherwise the next
        // vehicle would start with this one's view.
        _vehicleSystem = null;
        _left = null;
        _comeBackFromRide = null;
        ZoomPointType = EZoomPointOption.Default;
        _inThermalState = false;
        _followed = default;
        _introInput = default;
        _cameraLocalPos = _carriedPosition = Vector3.Zero;
        _carriedRotation = default;
        FrameDeltaTime = 0;
        FrameTimeSeconds = 0;
        base.OnRecycled();
    }

    protected override void OnAttached()
    {
        VehicleInitSystem vehicle = VehicleInitSystem;
        VehicleComponentsReferenceManager parts = vehicle.referenceManager!;
        Transform top = vehicle.CameraFollowTarget;
        CameraTransform.SetPose(vehicle.GetPosition(), vehicle.GetRotation());
        // Must be read before UpdateCameraHeight below moves this transform, or the player's
        // height would be taken for part of the vehicle.
        _cameraLocalPos = top.Parent!.LocalPosition;

        _shakes = new CameraShakeProvider();
        CameraShakeService.Register(_shakes, CameraTransform);
        Lens = new VehicleCameraLens(this);
        Input = new VehicleCameraInput(this);
        AimLock = new VehicleCameraAimLock(this);
        FpView = new VehicleCameraFpView(this);
        // The near plane depends on the type of interior view, so it is refreshed with each change
        // of that type.
        FpView.fpCameraType.OnValueChanged += (_, _) => Lens.RefreshCameraClipPlane();
        Zoom = new VehicleCameraZoom(this, top)
        {
            sightTrans = parts.customSightPoint?.Transform,
            binocularTrans = parts.customBinocularPoint?.Transform
        };
        vehicle.vehicleComponents.mainCamera = mainCamera;
        vehicle.vehicleComponents.playerCamera = this;
        cameraTarget.SetParent(null);
        UpdateCameraHeight();
        // The view starts straight ahead of the vehicle. This needs Zoom, whose positions are the
        // origins of both directions, and the height set just before.
        Input.SetCameraDirection(vehicle.GetPosition() + Vector3.Transform(Vector3.UnitZ, vehicle.GetRotation()) * LookAhead);

        CreateModes(vehicle, top);
        ApplyVehicleLens(vehicle.CurPlayerStateParam);
        FireCrossEffect = CameraTransform.Object.Add<VehicleFireCrossEffect>();
        FireCrossEffect.Initialize(this);
        vehicle.vehicleComponents.vehicleFireCrossEffect = FireCrossEffect;
        vehicle.ResetPlayerViewPresentation();
        // Set before a view is restored below: RestoreView runs TickFixed, which would otherwise
        // return at once.
        _isInitialized = true;
        if (AimOutlineManager.IsValid)
            AimOutlineManager.Instance.BindView();
        // Listen before the first view is chosen, so that HandleZoomStateChanged hears of an optic
        // that RestoreView enters.
        AddListeners();
        // A view that was left goes before the intro, so the intro does not play again when the
        // player comes back. It needs the local player and his setting; otherwise the default mode
        // starts.
        if (_left is not null)
            RestoreView();
        else if (BaseInitSystem.IsLocalPlayer(vehicle.InstanceNetType) && CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled.ToBool())
            SetCameraMode(EPlayerCameraMode.Intro, restart: false);
        else
            ModeStack!.ResetMode();
        // Gives the first TickLate a pose to carry, instead of one from an earlier attachment.
        RememberCarriedPose();
    }

    protected override void OnDetached()
    {
        if (WeatherSystem.IsValid)
            WeatherSystem.Instance.IsEyeIndoors = false;
        if (AimOutlineManager.IsValid)
            AimOutlineManager.Instance.UnbindView();
        VehicleInitSystem vehicle = VehicleInitSystem;
        if (vehicle.Exists())
        {
            // Without this camera, the vehicle is only seen from outside.
            vehicle.ApplyPlayerViewPresentation(new PlayerViewPresentationState(exteriorVisible: true, interiorAllowed: false));
            // Takes the player's height off again. Otherwise the next attachment would read it as
            // the base and add the height twice.
            Zoom!.topTrans.Parent!.LocalPosition = _cameraLocalPos;
        }

        vehicle.vehicleComponents.playerCamera = null;
        vehicle.vehicleComponents.vehicleFireCrossEffect = null;
        FireCrossEffect!.OnStopUsingFireCross();
        FireCrossEffect.Remove();
        GameWorldRunner.World?.DestroyEntity(_entity);
        CameraShakeService.Unregister(_shakes);

        _isInitialized = false;
        _entity = null;
        _lastActiveModule = null;
        // Drops the subscribers too, so they must subscribe again after the next attachment.
        OnActiveCameraControllerChanged = null;
        _shakeDelta = Vector3.Zero;
        FireCrossEffect = null;
        ModeStack = null;
        _shakes = null;
        Input = null;
        Zoom = null;
        Lens = null;
        AimLock = null;
        FpView = null;
    }

    /// <summary>Controls the elevation for the range; null while the camera's displays are off.</summary>
    private GunElevationController? RangeSetting => CameraTransform.Object.Get<GunElevationController>();

    /// <summary>
    /// Time is in milliseconds here, hence the factor. Live frames are never marked as cuts; only
    /// playback passes on a context that may be.
    /// </summary>
    private PlayerCameraFrameContext FrameContext => new(SceneHost.Current.Now * 1000, FrameDeltaTime, GameTime.Step, IsCut: false);

    private void ReadKeys(GameControl.GroundActions keys)
    {
        // Read before the key that changes the view, since thermal vision can only be toggled in
        // an optic and ToggleCameraController leaves it.
        if (keys.ThermalVision.WasPerformedThisFrame)
            ToggleThermalVision();
        if (keys.ToggleCamera.WasPerformedThisFrame)
            ToggleCameraController();
        if (keys.ToggleCameraZoomType.WasPerformedThisFrame)
            Zoom!.ToggleCameraZoomType();
    }

    private void AddListeners()
    {
        SettingCallback settings = CommonDataManager.SettingCallbacks;
        Listen(() => settings.OnCameraHeightChanged += UpdateCameraHeight, () => settings.OnCameraHeightChanged -= UpdateCameraHeight);
        // The lambdas capture this object rather than the property, so that the removal still
        // names the same lens once Lens is null.
        VehicleCameraLens lens = Lens!;
        Listen(() => settings.OnCameraFovChanged += lens.RefreshFov, () => settings.OnCameraFovChanged -= lens.RefreshFov);
        Listen(() => settings.OnCameraExtraDistanceChanged += lens.RefreshExtraDistances, () => settings.OnCameraExtraDistanceChanged -= lens.RefreshExtraDistances);
        Listen(settings.OnSettingsClosed, ApplySettings);
        Zoom!.OnZoomStateChanged += HandleZoomStateChanged;
        Listen<VehicleCameraMoveEvent>(Input!.HandleVehicleCameraMoveEvent);
        VehicleComponents parts = VehicleInitSystem.vehicleComponents;
        Listen(parts.mainTankFireIndex, HandleMainGunChanged);
        // Covers each gun in the list, not just the main one. OnBulletFired then decides by
        // calibre and settings how much the view shakes.
        foreach (TankFire gun in parts.tankfireList)
            Listen(gun.OnBulletFired, OnBulletFired);
        if (VehicleInitSystem.Entity?.Get<FireAssistComponent>() is not { } assist)
            return;

        Listen(assist.OnToggleLockTargetState, AimLock!.HandleToggleLockTargetState);
        // A target may have been locked before this camera listened. Take it over here, as long as
        // it is alive.
        if (assist.lockBaseInitSystem is { IsAlive: true } target)
            AimLock.LockTarget(target);
    }

    /// <summary>Restores the view that the player left.</summary>
    private void RestoreView()
    {
        (PlayerCameraControlState view, CameraInputCache around) = _left!.Value;
        // Needs _left to be set: OnAttached checks it, and ApplySettings calls CullActiveMode
        // first.
        PlayerCameraOutput.Apply(mainCamera!, view);
        commonInput = around;
        ApplyView(view, isCut: true);

        // The old mode may not come back: the shell that the player flew along with may have landed. Then the input around the vehicle counts.
        if (ActiveMode != view.Mode)
            commonInput = around;

        // Run a physics step of the modes: they read the gun's direction there, on which the limits of the view depend.
        TickFixed(GameTime.Step);
    }

    /// <summary>Restores a view: its mode, optic and direction.</summary>
    private void ApplyView(in PlayerCameraControlState view, bool isCut)
    {
        // The stack knows these three only as the third-person mode. A recorded GroundSight thus
        // becomes GroundThirdPerson here, and IsZoomed with ZoomType brings back the sight below.
        EPlayerCameraMode mode = view.Mode is EPlayerCameraMode.GroundSight or EPlayerCameraMode.GroundBinocular or EPlayerCameraMode.GroundInterior
            ? EPlayerCameraMode.GroundThirdPerson
            : view.Mode;
        (ModeStack!.GetMode(mode) as IReplayFollowTargetCamera)?.SetReplayFollowTarget(view.FollowTargetId);
        ModeStack.SetMode(mode, restart: isCut, forceCut: true);
        FireActiveModuleChangedIfNeeded();
        // Acts only on a difference, so that playback does not enter the same optic anew with each
        // state.
        if (view.IsZoomed != inZoomState || view.ZoomType != cameraZoomType)
            Zoom!.HandleZoomStateChanged(new CameraState(view.IsZoomed, view.ZoomType));

        // Restore the inputs only now, since a change of the mode or the optic can overwrite them.
        (Input!.commonInput, Input.zoomInput) = (view.PrimaryInput, view.SecondaryInput);
        if (view.IsViewLocked && !isViewLock.Get())
            LockView();
        else if (!view.IsViewLocked && isViewLock.Get())
            UnlockView();
        // Changes the picture but not _inThermalState, so a recorded view does not alter what the
        // player himself has chosen.
        if (view.IsThermalVisionActive != IsThermalVisionActive)
            ChangeThermalVision(view.IsThermalVisionActive);
    }

    private void HandleMainGunChanged(int before, int now)
    {
        // Outside an optic there is no sight to move.
        if (!inZoomState)
            return;

        Zoom!.SetTargetToGunnerTransform();
        // Worked out afresh from the player's wish and the optic, so thermal vision goes off or
        // comes on as the new state requires.
        ChangeThermalVision(ShouldInThermalVision);
    }

    /// <summary>Applies the camera height that the player has set for this vehicle.</summary>
    private void UpdateCameraHeight()
    {
        // Starts from the stored base and not from the present position, so repeated calls do not
        // add up: with a base of 2, a height of 0.5 gives 2.5, and a later height of 1 gives 3.
        // Without an override, the base returns.
        if (VehicleInitSystem.Exists() && Lens!.FindConfigure() is { } own)
            Zoom!.topTrans.Parent!.LocalPosition = _cameraLocalPos + (own.isOverrideHeight.ToBool() ? Vector3.UnitY * own.height : Vector3.Zero);
    }

    private void ApplyVehicleLens(PlayerStateParameter state)
    {
        Lens!.RefreshCameraClipPlane();
        Lens.RefreshFov();
        Lens.RefreshExtraDistances();
        Lens.RefreshDefaultDistance();
        if (!state.isOverrideCameraDistance)
            return;

        // The classic value counts only with the classic control option and if above 0; otherwise
        // the general override applies.
        bool isClassic = ControlOption == ECameraControlOption.Classic && state.overrideClassicCameraDistance > 0;
        commonInput.distance = isClassic ? state.overrideClassicCameraDistance : state.overrideCameraDistance;
        Lens.SetDefaultCameraMaxDistance(commonInput.distance);
        // Repeated because the vehicle's distance has just replaced the player's. With an override
        // of 20, an extra distance of 5 and a player's default of 8, the maximum is 25 and the
        // distance ends at 8.
        Lens.RefreshDefaultDistance();
        if (state.isOverrideCameraHorizontalSmoothMoveMagnitude)
            Lens.cameraHorizontalSmoothMoveMagnitude = state.overrideCameraHorizontalSmoothMoveMagnitude;
    }

    /// <summary>
    /// Moves the camera with the hull before a new frame, as if attached: an aim point along the line of sight must not lag
    /// behind a fast vehicle. It is not really attached, or it would be removed with the vehicle.
    /// </summary>
    private void ApplyHullMotion()
    {
        // Reverses RememberCarriedPose with the hull's present pose: if the hull has moved and
        // turned since, the camera moves and turns by the same amount. Other modes keep their
        // pose.
        if (ModeStack!.ActiveMode is EPlayerCameraMode.GroundThirdPerson or EPlayerCameraMode.GroundTopOrbit && CameraPoseRoot is { } hull)
            CameraTransform.SetPose(hull.ToWorld(_carriedPosition), hull.Rotation * _carriedRotation);
    }

    private void RememberCarriedPose()
    {
        if (CameraPoseRoot is not { } hull)
            return;

        _carriedPosition = hull.ToLocal(CameraTransform.Position);
        // The conjugate of a unit quaternion is its inverse, so this is the camera's rotation
        // relative to the hull. Multiplied by an unchanged hull rotation, it gives the camera's
        // rotation again.
        _carriedRotation = Quaternion.Conjugate(hull.Rotation) * CameraTransform.Rotation;
    }

    private void FireActiveModuleChangedIfNeeded()
    {
        if (ModeStack!.CurrentMode == _lastActiveModule)
            return;

        // Stored before the event, so that a handler that leads back here does not raise it twice
        // for one change.
        _lastActiveModule = ModeStack.CurrentMode;
        OnActiveCameraControllerChanged?.Invoke();
    }
}

/*
 * Connects the shared camera with an aircraft's chase, missile, death and intro modes, which live
 * on one mode stack. Setup supplies the aircraft, and the first OnAttached creates the
 * FlightCamera and builds the stack; later attaches reuse both. TickLate hands the player's
 * direction to the chase mode before the base class does its work. When the camera is taken away,
 * CullActiveMode and ResetSharedCameraState remember the missile and thermal vision, and the next
 * OnAttached restores them.
 */
namespace Vantrel.Core;

/// <summary>The player's camera for an aircraft: behind it, behind one of its missiles, in the intro and in the killcam.</summary>
public sealed class FlightCameraPlugin : HostedCameraPlugin, IIntroCameraHost
{
    private const float IntroSeconds = 2;

    private FlightInitSystem? _flightSystem;
    private FlightPlayerCameraMode? _followCameraMode;
    private FlightFollowMissileCameraMode? _followMissileMode;

    // The pilot's view when the camera was taken away: thermal vision, and the missile followed.
    private bool _wasThermal;
    /// <summary>
    /// 0 stands for no missile, here and in the captured control state.
    /// </summary>
    private long _followedMissile;

    /// <summary>The pilot's camera; null until the plugin has had the shared camera.</summary>
    public FlightCamera? Camera { get; private set; }

    /// <summary>Returns the direction in which the player wants to fly. Without a provider the view keeps its direction.</summary>
    public Func<Vector3>? ControlDirectionProvider { get; set; }

    /// <summary>The present mode. Zooming in counts as a mode of its own.</summary>
    public override EPlayerCameraMode CameraMode => ModeStack?.ActiveMode switch
    {
        null or EPlayerCameraMode.Unknown or EPlayerCameraMode.FlightFollow =>
            Camera?.isZoom.Get() == true ? EPlayerCameraMode.FlightZoom : EPlayerCameraMode.FlightFollow,
        { } mode => mode
    };

    public override Transform? CameraPoseRoot => _flightSystem?.GetRigidbody()?.Transform;
    public override bool IsThermalVisionActive => Camera is { inThermalVisionState: true };
    public Transform? IntroBodyTransform => CameraPoseRoot;
    protected override GameCameraLensSettings LensSettings => GameCameraFactory.FlightLens;

    /// <summary>Sets the aircraft. Called before the plugin is attached for the first time.</summary>
    public void Setup(FlightInitSystem flightSystem) => _flightSystem = flightSystem;

    /// <summary>
    /// Needs a first attach, since BuildModes creates the mode that holds the direction.
    /// </summary>
    public void SetControlDirection(Vector3 direction) => _followCameraMode!.ControlDirection = direction;

    public void FollowMissile(long bulletUid)
    {
        // The missile mode looks this id up in its OnEnter, so it has to be set before the mode
        // change. If the projectile is not found there, the mode goes back to the chase view.
        _followMissileMode!.SetFollowTarget(bulletUid);
        SetCameraMode(EPlayerCameraMode.FlightFollowBullet);
    }

    /// <summary>Starts the killcam.</summary>
    public void SetDeathReplayInfo(InternalModuleDamageInfo damageInfo) => DeathMode?.SetReplayInfo(damageInfo);

    public override void TickLate()
    {
        if (ControlDirectionProvider is { } provider)
            SetControlDirection(provider());
        base.TickLate();
    }

    public override Transform? GetPawnAnchor() => _flightSystem!.GetBotPoint();
    public override void ToggleXRay(bool enabled) => XRayLayerVisibility.Set(Controller?.Camera, SceneLayers.XRay, enabled);
    public override void ToggleReplayXRay(bool enabled) => XRayLayerVisibility.Set(Controller?.Camera, SceneLayers.InternalReplay, enabled);

    public float GetIntroStartDistance() => _flightSystem!.flightTextData!.maxCameraDistance;
    public void OnIntroEnter() { }
    public void OnIntroExit() { }
    public void OnIntroCompleted() => ModeStack!.ResetMode();

    public void GetIntroEndPose(out Vector3 position, out Quaternion rotation)
    {
        // Pose is computed from where the rig stands now, so the rig is really moved first, with
        // no elapsed time and as a cut.
        _followCameraMode!.MoveRig(0, isCut: true);
        (position, rotation) = _followCameraMode.Pose;
    }

    public override PlayerCameraControlState CaptureControlState()
    {
        // Only the chase view has a wanted direction of its own; in other modes the aircraft's
        // nose stands in for it.
        Vector3 direction = ModeStack!.IsActive(_followCameraMode!) ? _followCameraMode!.ControlDirection : CameraPoseRoot!.Forward;
        // The direction is stored as two angles: x is 0 along +Z and 90 along +X, and y is
        // negative for a climb. For example, (0, 0.5, 0.866) gives x = 0 and y = -30.
        var state = new PlayerCameraControlState
        {
            Mode = CameraMode,
            PrimaryInput = new CameraInputCache { x = MathF.Atan2(direction.X, direction.Z) * Turn.ToDegrees, y = -Airflow.Asin(direction.Y) * Turn.ToDegrees },
            IsZoomed = Camera!.isZoom.Get(),
            IsThermalVisionActive = IsThermalVisionActive,
            FollowTargetId = ModeStack.IsActive(_followMissileMode!) ? _followMissileMode!.FollowTargetId : 0
        };
        PlayerCameraOutput.Capture(Camera.mainCamera, ref state);
        return state;
    }

    public override void ApplyPlaybackControl(in PlayerCameraControlState state, in PlayerCameraFrameContext frame)
    {
        if (Controller is not { } controller)
            return;

        Camera!.ApplyPlaybackZoom(state.IsZoomed, frame.DeltaTime);
        if (state.IsThermalVisionActive != IsThermalVisionActive)
            Camera.ChangeThermalVision(state.IsThermalVisionActive);
        // The camera hangs below this root, so the root moves before the camera gets its pose.
        controller.RootTransform.Position = CameraPoseRoot!.Position;
        // The recorded pose is the fallback: it applies without a followed missile, or when
        // TryDrivePlayback returns false for an unknown one.
        if (state.FollowTargetId == 0 || !_followMissileMode!.TryDrivePlayback(state.FollowTargetId, frame, controller.Camera))
            PlayerCameraOutput.Apply(controller.Camera, state);
    }

    public override void OnRecycled()
    {
        // A null Camera makes the next OnAttached count as the first, so the modes are built anew
        // for the next aircraft.
        Camera = null;
        ControlDirectionProvider = null;
        _flightSystem = null;
        _followCameraMode = null;
        _followMissileMode = null;
        (_wasThermal, _followedMissile) = (false, 0);
        base.OnRecycled();
    }

    protected override void OnAttached()
    {
        FlightInitSystem aircraft = _flightSystem!;
        Camera output = Controller!.Camera;
        // Read before the assignment below, after which Camera is no longer null.
        bool isFirst = Camera is null;
        Camera ??= new FlightCamera(aircraft, output);
        (aircraft.flightComponents.flightCamera, aircraft.flightComponents.mainCamera) = (Camera, output);
        if (isFirst)
            BuildModes(aircraft, output);

        // Comes after BuildModes, which creates the chase mode. The view starts along the nose on
        // a later attach too.
        SetControlDirection(CameraPoseRoot!.Forward);
        GetIntroEndPose(out Vector3 position, out Quaternion rotation);
        output.Transform.SetPose(position, rotation);
        if (_wasThermal)
            Camera.ChangeThermalVision(true);
        if (FlightPlayerBehavior.CanFollowBullet(_followedMissile))
            FollowMissile(_followedMissile);
        // Chosen last, so the intro is the mode that stays; a later attach does not repeat it.
        if (isFirst && BaseInitSystem.IsLocalPlayer(aircraft.InstanceNetType) && CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled.ToBool())
            SetCameraMode(EPlayerCameraMode.Intro);
    }

    protected override void CullActiveMode()
    {
        // Read while the missile mode can still be active, before the base class culls it. Any
        // other mode stores 0, so an old missile is not resumed.
        _followedMissile = ModeStack?.IsActive(_followMissileMode!) == true ? _followMissileMode!.FollowTargetId : 0;
        base.CullActiveMode();
    }

    protected override void ResetSharedCameraState()
    {
        // Saved before ClearThermalVision, because the property reads the live state.
        _wasThermal = IsThermalVisionActive;
        base.ResetSharedCameraState();
        Camera?.ClearThermalVision();
    }

    protected override void OnBeginPlaybackControl() => ModeStack?.SetMode(EPlayerCameraMode.FlightFollow, forceCut: true);

    private void BuildModes(FlightInitSystem aircraft, Camera output)
    {
        PlayerCameraModeStack stack = CreateModeStack();
        Transform body = CameraPoseRoot!, followed = aircraft.CameraFollowTarget;
        // The chase mode's MoveRig does nothing without a target, and its obstacle test needs one,
        // so the target is bound before OnAttached asks for a pose.
        stack.BindTarget(new PlayerCameraTargetAdapter(aircraft, body, followed));
        // Only the height of the follow target counts, measured in the aircraft's space. A target
        // 3 above the body and a distance of 20 give (0, 3, -20), from which the chase mode takes
        // 20 as its wanted distance.
        var position = new Vector3(0, body.ToLocal(followed.Position).Y, -aircraft.flightTextData!.maxCameraDistance);
        stack.RegisterMode(_followCameraMode = new FlightPlayerCameraMode(stack, output, position));
        stack.RegisterModifier(new FlightCameraLensModifier(Camera!));
        stack.RegisterMode(_followMissileMode = new FlightFollowMissileCameraMode(stack, output));
        RegisterDeathMode();
        RegisterIntroMode(this).Setup(new IntroCameraConfig(IntroSeconds));
    }
}

/*
 * Connects a soldier to the shared camera. Setup supplies the soldier, and the first attachment
 * then builds the Driver and the modes that read it. ShowDeath freezes the Driver and picks the
 * mode for the soldier's end. For replays, CaptureControlState records the view and
 * ApplyPlaybackControl feeds it back.
 */
namespace Vantrel.Core.FPS;

/// <summary>The shared camera while the player is a soldier: over his shoulder, and at his end the killcam or a look from above.</summary>
public sealed class ArmyCameraPlugin : HostedCameraPlugin
{
    /// <summary>The camera comes within 0.15 m of walls. With a farther near plane, it could look through them.</summary>
    private static readonly GameCameraLensSettings Lens = GameCameraFactory.BattleLens with { nearClip = 0.1f, fieldOfView = ArmyThirdPersonCamera.GetProfile(ECameraState.Hip).fov };

    private ArmyInitSystem? _armySystem;
    private ArmyComponentContainer? _container;

    /// <summary>The view over the soldier's shoulder; null until the plugin has had the shared camera.</summary>
    public ArmyThirdPersonCamera? Driver { get; private set; }

    public override Transform? CameraPoseRoot => _container?.Transform;

    /// <summary>
    /// Without a Driver the switch sees null and yields ArmyHip.
    /// </summary>
    public override EPlayerCameraMode CameraMode => Driver?.State switch
    {
        ECameraState.Aim => EPlayerCameraMode.ArmyAim,
        ECameraState.Sprint => EPlayerCameraMode.ArmySprint,
        ECameraState.Dead => EPlayerCameraMode.ArmyDead,
        _ => EPlayerCameraMode.ArmyHip
    };

    protected override GameCameraLensSettings LensSettings => Lens;

    public void Setup(ArmyInitSystem armySystem, ArmyComponentContainer container) => (_armySystem, _container) = (armySystem, container);

    public void SetReplayInfo(InternalModuleDamageInfo damageInfo) => DeathMode?.SetReplayInfo(damageInfo);

    public void ShowDeath()
    {
        // This state stops the Driver's updates and makes a faded body opaque, so the death view
        // does not show it half transparent.
        Driver?.SetState(ECameraState.Dead);
        ToggleXRay(enabled: false);
        // The killcam is used only if it is already replaying at this moment; otherwise the view
        // from above is.
        SetCameraMode(DeathMode is { IsReplaying: true } ? EPlayerCameraMode.Death : EPlayerCameraMode.ArmyDead);
        EvaluateNow();
    }

    public override Transform? GetPawnAnchor() => _armySystem?.GetBotPoint();
    public override void ToggleXRay(bool enabled) => XRayLayerVisibility.Set(Controller?.Camera, SceneLayers.XRay, enabled);
    public override void ToggleReplayXRay(bool enabled) => XRayLayerVisibility.Set(Controller?.Camera, SceneLayers.InternalReplay, enabled);

    public override PlayerCameraControlState CaptureControlState()
    {
        // Yaw goes into x and pitch into y; ApplyPlaybackControl reads them back in the same
        // order.
        var state = new PlayerCameraControlState { Mode = CameraMode, PrimaryInput = new CameraInputCache { x = Driver?.Yaw ?? 0, y = Driver?.Pitch ?? 0 } };
        if (Controller is { } controller)
            PlayerCameraOutput.Capture(controller.Camera, ref state);
        return state;
    }

    public override void ApplyPlaybackControl(in PlayerCameraControlState state, in PlayerCameraFrameContext frame)
    {
        // Reverses the mapping in CameraMode. Other modes, the killcam's included, count as Hip.
        ECameraState stance = state.Mode switch
        {
            EPlayerCameraMode.ArmyAim => ECameraState.Aim,
            EPlayerCameraMode.ArmySprint => ECameraState.Sprint,
            EPlayerCameraMode.ArmyDead => ECameraState.Dead,
            _ => ECameraState.Hip
        };
        // Keeps stance, smoothing and body fade in step with the recording, though the camera
        // itself gets the recorded state below.
        Driver?.ApplyPlaybackControl(stance, state.PrimaryInput.x, state.PrimaryInput.y, frame.DeltaTime);
        if (Controller is { } controller)
            PlayerCameraOutput.Apply(controller.Camera, state);
    }

    public override void OnRecycled()
    {
        (Driver, _armySystem, _container) = (null, null, null);
        base.OnRecycled();
    }

    /// <summary>
    /// The body may be faded at this moment, and another camera would show it so.
    /// </summary>
    protected override void OnDetached() => Driver?.ShowBody();

    protected override void OnAttached()
    {
        // Needs Setup to have run. This is repeated at each attachment, while the steps below run
        // once per Driver, so a returning camera keeps its angles and modes.
        _container!.playerCamera = Controller!.Camera;
        if (Driver is not null)
            return;

        // The constructor already computes a first view, so the modes registered next have one to
        // copy. OnRecycled clears the Driver, so that another soldier gets a new one.
        Driver = new ArmyThirdPersonCamera(_container.characterController, _container.playerData, ArmyBodyFade.Of(_container.characterObject));
        PlayerCameraModeStack stack = CreateModeStack();
        stack.RegisterMode(new ArmyPlayerCameraMode(this, stack));
        stack.RegisterMode(new ArmyDeathCameraMode(_container.Transform));
        RegisterDeathMode();
    }
}

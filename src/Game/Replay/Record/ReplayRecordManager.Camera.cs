/*
 * Samples the player's camera at most about 30 times a second and publishes it as control frames.
 * ReplayCameraHook calls EndFrame late in each frame, which leads to CaptureCameraControl as long
 * as the battle is undecided. The last frame is kept to detect jumps of the view, and keyframes
 * include it as their camera state. ResetCamera clears this memory.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

// Recording of the player's view.
public sealed partial class ReplayRecordManager
{
    private const double CameraSampleIntervalMs = 1000 / 30.0;

    private ReplayCameraControlFrame? _lastCameraControl;
    private Camera? _lastCamera;
    /// <summary>
    /// Earliest time of the next sample, on the clock of CurrentTimeMs.
    /// </summary>
    private double _nextCameraSampleMs;

    private void CaptureCameraControl()
    {
        // The due time moves only after these checks, so the first frame with a working camera is
        // sampled without delay.
        double now = CurrentTimeMs;
        if (!IsRecording || now < _nextCameraSampleMs ||
            LocalPlayerController.Instance?.CameraManager.CurrentCameraSource is not { OutputCamera: { IsWorking: true } camera } source)
        {
            return;
        }

        // Counts from now and not from the previous due time, so missed samples are not made up.
        // With a frame every 10 ms, a sample at 0 is due again at 33.3 and taken at 40, and the
        // next is due at 73.3.
        _nextCameraSampleMs = now + CameraSampleIntervalMs;
        PlayerCameraControlState state = source.CaptureControlState();
        BaseInitSystem? target = source.ViewTarget;
        if (target is not (null or IReplayTrackableVehicle))
        {
            // The replay will not contain the view's target, so the view is recorded in world space.
            target = null;
            state.Mode = EPlayerCameraMode.Free;
        }
        else if (source.CameraPoseRoot is { } root)
        {
            PlayerCameraOutput.ToTargetSpace(root, ref state);
        }

        ReplayCameraControlFrame frame = ToFrame(state, (int)(target?.GetIndex() ?? -1));
        // Marks a frame that does not continue the previous one: the first, or one with another
        // camera, target or mode. The comparison must come before the fields are overwritten
        // below.
        frame.Cut = _lastCameraControl is not { } last || _lastCamera != camera || last.ViewTargetEntityId != frame.ViewTargetEntityId || last.Mode != frame.Mode;
        (_lastCamera, _lastCameraControl) = (camera, frame);
        // The frame stays referenced for later keyframes, so it must not be changed or recycled
        // after this.
        Publish(ReplayMsgType.ReplayMsgTypeCameraControl, frame);
    }

    /// <summary>
    /// With no last frame, the next sample is marked as a cut; with a due time of 0, a late due
    /// time from before cannot hold it back.
    /// </summary>
    private void ResetCamera()
    {
        _lastCameraControl = null;
        _lastCamera = null;
        _nextCameraSampleMs = 0;
    }

    /// <summary>
    /// WorldPosition and WorldRotation take the state as the caller left it, so after ToTargetSpace
    /// they need not be in world space. A viewTarget of -1 means no recorded target.
    /// </summary>
    private static ReplayCameraControlFrame ToFrame(in PlayerCameraControlState state, int viewTarget) => new()
    {
        ViewTargetEntityId = viewTarget,
        Mode = ReplayConvert.ToReplay(state.Mode),
        PrimaryX = state.PrimaryInput.x,
        PrimaryY = state.PrimaryInput.y,
        PrimaryZoom = state.PrimaryInput.zoom,
        PrimaryDistance = state.PrimaryInput.distance,
        SecondaryX = state.SecondaryInput.x,
        SecondaryY = state.SecondaryInput.y,
        SecondaryZoom = state.SecondaryInput.zoom,
        SecondaryDistance = state.SecondaryInput.distance,
        ZoomType = (int)state.ZoomType,
        ZoomPointType = (int)state.ZoomPointType,
        IsZoomed = state.IsZoomed,
        IsViewLocked = state.IsViewLocked,
        ThermalVision = state.IsThermalVisionActive,
        ShakeOffset = BattleExtension.ToBattle(state.ShakeOffset),
        FieldOfView = state.FieldOfView,
        NearClipPlane = state.NearClipPlane,
        FireAngle = state.FireAngle,
        MainGunIndex = state.MainGunIndex,
        FollowTargetId = state.FollowTargetId,
        WorldPosition = BattleExtension.ToBattle(state.Position),
        WorldRotation = BattleExtension.ToBattle(state.Rotation)
    };
}

/// <summary>Calls the recorder after all other late updates of the frame.</summary>
[FrameOrder(32001)]
internal sealed class ReplayCameraHook : SceneComponent
{
    /// <summary>
    /// Runs without checking for a recording; CaptureCameraControl does that itself.
    /// </summary>
    protected override void OnLateFrame(float dt) => ReplayRecordManager.Instance.EndFrame();
}

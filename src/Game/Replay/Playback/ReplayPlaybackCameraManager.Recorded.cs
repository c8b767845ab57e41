using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

// The recorded view, shown by the vehicle's camera, or else by the free camera.
public sealed partial class ReplayPlaybackCameraManager
{
    /// <summary>In milliseconds: after a longer jump, the camera cuts to the new view.</summary>
    private const double MaxGapMs = 250;
    private const double MaxFrameTime = 0.1;

    private readonly ReplayPoseTimeline<ReplayCameraControlFrame> _recordedTimeline = new();

    /// <summary>The vehicle whose camera shows the picture.</summary>
    private RecordedTarget? _activeRecordedTarget;
    private double _lastPlaybackMs = double.NaN;

    public void Configure(List<(uint TimeMs, ReplayCameraControlFrame Frame)> frames) => _recordedTimeline.Configure(frames);

    /// <summary>Shows the recorded view of this moment, if the viewer wants that.</summary>
    public void ApplyFinalOutput(double playbackMs)
    {
        double last = _lastPlaybackMs;
        _lastPlaybackMs = playbackMs;
        if (_freeCam is not { } camera || ReplayCameraType.Get() != EReplayCameraType.RecordedPlayerCamera ||
            !_recordedTimeline.TrySample(playbackMs, out ReplayCameraControlFrame from, out ReplayCameraControlFrame to, out float progress))
            return;

        if (to.Cut || to.ViewTargetEntityId != from.ViewTargetEntityId)
            (to, progress) = (from, 0);
        double delta = double.IsNaN(last) ? 0 : playbackMs - last;
        bool isCut = double.IsNaN(last) || delta is > MaxGapMs or < 0 || from.Cut;
        if (from.Mode == ReplayCameraMode.ReplayCameraModeFree)
        {
            ShowFreeView(camera, Interpolate(from, to, isCut ? 0 : progress), from.Mode);
            return;
        }

        if (!_recordedTargets.TryGetValue(from.ViewTargetEntityId, out RecordedTarget? target))
        {
            // The vehicle had died, but the recorded view still followed its wreck.
            if (_wrecks.GetValueOrDefault(from.ViewTargetEntityId) is { } wreck && wreck.Exists() && wreck.GetRigidbody() is { } hull)
            {
                PlayerCameraControlState view = Interpolate(from, to, isCut ? 0 : progress);
                PlayerCameraOutput.ToWorldSpace(hull.Transform, ref view);
                ShowFreeView(camera, view, from.Mode);
                return;
            }

            DeactivateRecordedRig();
            FocusVehicle.Set(null);
            return;
        }

        if (GetReadyRig(target) is not { } rig)
            return;

        isCut |= ActivateRecordedRig(target);
        if (_activeRecordedTarget != target)
            return;

        PlayerCameraControlState state = Interpolate(from, to, progress);
        if (rig.CameraPoseRoot is { } root)
            PlayerCameraOutput.ToWorldSpace(root, ref state);
        rig.ApplyPlaybackControl(state, new PlayerCameraFrameContext(
            playbackMs, isCut ? 0 : (float)Math.Clamp(delta / 1000, 0, MaxFrameTime), GameTime.Step, isCut));
        FocusVehicle.Set(target.Vehicle);
        RecordedCameraMode.Set(from.Mode);
    }

    private static PlayerCameraControlState Interpolate(ReplayCameraControlFrame from, ReplayCameraControlFrame to, float progress)
    {
        float fraction = Math.Clamp(progress, 0, 1);

        // The yaw of aircraft and soldiers starts again after a full turn, so it takes the shorter way round. That of ground
        // vehicles goes on counting.
        bool isRound = from.Mode is >= ReplayCameraMode.ReplayCameraModeFlightFollow and <= ReplayCameraMode.ReplayCameraModeArmyDead;
        return new PlayerCameraControlState
        {
            Mode = ReplayConvert.ToPlayer(from.Mode),
            PrimaryInput = new CameraInputCache
            {
                x = isRound ? from.PrimaryX + Turn.Delta(from.PrimaryX, to.PrimaryX) * fraction : Mix(from.PrimaryX, to.PrimaryX),
                y = Mix(from.PrimaryY, to.PrimaryY),
                zoom = Mix(from.PrimaryZoom, to.PrimaryZoom),
                distance = Mix(from.PrimaryDistance, to.PrimaryDistance)
            },
            SecondaryInput = new CameraInputCache
            {
                x = Mix(from.SecondaryX, to.SecondaryX),
                y = Mix(from.SecondaryY, to.SecondaryY),
                zoom = Mix(from.SecondaryZoom, to.SecondaryZoom),
                distance = Mix(from.SecondaryDistance, to.SecondaryDistance)
            },
            ZoomType = (ECameraZoomType)from.ZoomType,
            ZoomPointType = (EZoomPointOption)from.ZoomPointType,
            IsZoomed = from.IsZoomed,
            IsViewLocked = from.IsViewLocked,
            IsThermalVisionActive = from.ThermalVision,
            FireAngle = from.FireAngle,
            MainGunIndex = from.MainGunIndex,
            FollowTargetId = from.FollowTargetId,
            ShakeOffset = Vector3.Lerp(from.ShakeOffset.ToPoint(), to.ShakeOffset.ToPoint(), fraction),
            FieldOfView = Mix(from.FieldOfView, to.FieldOfView),
            NearClipPlane = Mix(from.NearClipPlane, to.NearClipPlane),
            Position = ReplayInterpolation.Lerp(from.WorldPosition!, to.WorldPosition!, fraction),
            Rotation = ReplayInterpolation.Slerp(from.WorldRotation!, to.WorldRotation!, fraction)
        };

        float Mix(float a, float b) => float.Lerp(a, b, fraction);
    }

    private void ShowFreeView(FreeCamera camera, in PlayerCameraControlState state, ReplayCameraMode mode)
    {
        DeactivateRecordedRig();
        PlayerCameraOutput.Apply(camera.Camera, state);
        FocusVehicle.Set(null);
        RecordedCameraMode.Set(mode);
    }

    /// <summary>The camera rig of a vehicle. Null until it is loaded; the last view stays meanwhile.</summary>
    private GameCameraRig? GetReadyRig(RecordedTarget target)
    {
        if (PlayerCamera?.TryGetRig(target.Vehicle, out GameCameraRig? rig) == true)
        {
            if (rig.IsReady)
                return rig;
            DiscardRecordedRig(target);
        }

        LoadRig(target).Forget("Loading the camera of a replay");
        return null;
    }

    /// <summary>Switches to the vehicle's camera. False if it is in use already, or cannot be used.</summary>
    private bool ActivateRecordedRig(RecordedTarget target)
    {
        if (_activeRecordedTarget == target)
            return false;

        DeactivateRecordedRig();
        _activeRecordedTarget = target;
        _freeCameraSource!.HideCam();
        if (PlayerCamera!.TryReclaimRig(target.Vehicle, PlayerCameraTransitionParams.Cut, out GameCameraRig? _))
            return true;

        GameLog.Error(LogModule.GameMode, $"Replay rig reclaim failed for {target.Vehicle.Object.Name}");
        _activeRecordedTarget = null;
        _freeCameraSource.ShowCam();
        return false;
    }

    /// <summary>Switches to the viewer's own camera, which starts with the same view.</summary>
    private void DeactivateRecordedRig()
    {
        if (_activeRecordedTarget is not { } target)
            return;

        Transform view = _freeCam!.CameraTransform;
        (Vector3 position, Quaternion rotation) = (view.Position, view.Rotation);
        _activeRecordedTarget = null;
        PlayerCamera?.Park(target.Vehicle);
        _freeCameraSource!.ShowCam();
        view.SetPose(position, rotation);
    }

    private void DiscardRecordedRig(RecordedTarget target)
    {
        if (_activeRecordedTarget == target)
            DeactivateRecordedRig();
        PlayerCamera?.ReleaseImmediate(target.Vehicle);
    }

    private async Task LoadRig(RecordedTarget target)
    {
        if (target.IsLoading)
            return;

        target.IsLoading = true;

        // The player may have taken this vehicle over from a bot during the battle.
        target.Vehicle.IsRecorder = true;
        target.Vehicle.Entity?.Get<VehicleInteriorManagementAttachment>()?.LoadInteriors();
        GameCameraRig? rig = null;
        try
        {
            rig = target.RigProvider.CreatePlayerCameraRig();
            rig.SetLoadDetached();
            if (await rig.LoadAsync(target.Token) && _recordedTargets.GetValueOrDefault(target.EntityId) == target && PlayerCamera is { } cameras)
            {
                rig.BeginPlaybackControl();
                rig.Park();
                cameras.RegisterParkedRig(target.Vehicle, rig);
                return;
            }

            rig.Destroy();
        }
        catch (Exception e)
        {
            rig?.Destroy();
            GameLog.ErrorWithCause(LogModule.GameMode, $"Failed to create replay camera for {target.Vehicle.Object.Name}: {e.Message}", e);
        }
        finally
        {
            target.IsLoading = false;
        }
    }
}

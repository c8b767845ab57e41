using Vantrel.Core.Replay;

namespace Vantrel.Core;

/// <summary>Photo mode: lets the player fly a camera around the battle, which is paused unless it runs on a server.</summary>
public sealed class PhotoModePlugin : GameModePlugin
{
    public const int PhotoCameraPlayerUid = -110;

    private readonly FreeLookSession _session = new(PhotoCameraPlayerUid);
    private BaseInitSystem? _watched;

    /// <summary>A replay's view before photo mode, restored afterwards. A replay has its own free camera, and no vehicle to leave.</summary>
    private (EReplayCameraType Type, FreeCamera.ViewSettings Handling)? _replayViewBefore;

    public PropValue<bool> IsPhotoActive => _session.IsActive;
    public FreeCameraInitSystem? FreeCamSystem => _session.FreeCamSystem;
    public FreeCamera? Camera => Replay?.GetFreeCamera() ?? _session.FreeCamSystem?.CameraController;

    private static IReplayPlaybackControl? Replay => GameModeManager.Instance.ReplayPlaybackControl;

    public bool CanEnter() => GameModeManager.Instance.GetGameMode()?.IsPhotoModeAllowed == true && ViewSessionService.CanBegin(EViewSessionKind.Photo) &&
        (Replay is { } replay ? replay.GetFreeCamera() is not null && !IsPhotoActive.Get() : _session.CanEnter());

    public void Enter()
    {
        if (!CanEnter())
            return;

        if (GameDataManager.OfflineMode.Get())
            TimeScaleManager.Instance.AddTimeScale(this, 0, ETimeScaleType.Pause);
        ViewSessionService.TryBegin(this, EViewSessionKind.Photo, presentHud: false);
        DamageReplayWindowVisibility.AddHide(this);
        if (Replay is { } replay)
        {
            _replayViewBefore = (replay.ReplayCameraType.Get(), Camera!.CurrentViewSettings);
            replay.ReplayCameraType.Set(EReplayCameraType.FreeCamera);
            IsPhotoActive.Set(true);
            ShowPanel();
            return;
        }

        _session.Enter(OnActivated);
        _watched = _session.SuspendedVehicle;
        _watched?.OnVehicleDestroyed.AddListener(OnWatchedDestroyed);
    }

    public void Exit()
    {
        if (!IsPhotoActive.Get())
            return;

        Release();
        if (_replayViewBefore is { } view)
        {
            _replayViewBefore = null;
            IsPhotoActive.Set(false);
            Camera?.CurrentViewSettings = view.Handling;
            Replay?.ReplayCameraType.Set(view.Type);
            return;
        }

        if (!_session.Exit())
            _session.HideCamera();
    }

    protected override void OnStart() => Listen<ModeShowVictoryOrDefeatEvent>(_ => Exit());

    protected override void OnStop()
    {
        if (_watched is not null || _replayViewBefore is not null)
            Release();
        _replayViewBefore = null;
        _session.Drop();
    }

    private void OnActivated()
    {
        // Leave photo mode if the vehicle was destroyed while the camera was loading.
        if (_session.SuspendedVehicle is null)
        {
            Exit();
            return;
        }

        // Reset the camera's settings, since the camera may have been used before.
        (Camera!.roll, Camera.moveScale, Camera.rotateScale) = (0, 1, 1);
        Camera.StaysAboveGround = true;
        ShowPanel();
    }

    private void ShowPanel()
    {
        ViewSessionService.PresentHud(this);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.PHOTO_MODE_PANEL);
    }

    /// <summary>Leaves photo mode, so that the player sees how the vehicle is destroyed.</summary>
    private void OnWatchedDestroyed()
    {
        _session.HandlePlayerVehicleDestroyed();
        Exit();
    }

    private void Release()
    {
        _watched?.OnVehicleDestroyed.RemoveListener(OnWatchedDestroyed);
        _watched = null;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.PHOTO_MODE_PANEL);
        ViewSessionService.End(this);
        DamageReplayWindowVisibility.RemoveHide(this);
        TimeScaleManager.Instance.RemoveTimeScale(this);
    }
}

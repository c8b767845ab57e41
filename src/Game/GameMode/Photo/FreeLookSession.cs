namespace Vantrel.Core;

/// <summary>Switches the player from the vehicle to a free camera, and back.</summary>
/// <param name="cameraPlayerUid">Uid of the battle player who owns the camera.</param>
public sealed class FreeLookSession(int cameraPlayerUid)
{
    private const float OrbitDistance = 20;

    private static readonly Vector3 CameraOffset = new(0, 12, -16);

    private BaseInitSystem? _previousMainPlayer;
    private bool _isEntering;

    public PropValue<bool> IsActive { get; } = new();

    /// <summary>The free camera. It is created on first use, and then reused.</summary>
    public FreeCameraInitSystem? FreeCamSystem { get; private set; }
    public BaseInitSystem? SuspendedVehicle { get; private set; }

    public bool CanEnter() => !IsActive.Get() && !_isEntering &&
        LocalPlayerController.Instance is { Pawn.InitSystem: { } unit, CameraManager.CurrentRig: { } rig } && rig.Owner == unit;

    /// <param name="onActivated">Called when the player controls the camera: at once, or some frames later the first time.</param>
    public void Enter(Action? onActivated)
    {
        SuspendedVehicle = LocalPlayerController.Instance!.Pawn!.InitSystem!;
        _previousMainPlayer = BaseInitSystem.MainPlayer;
        LocalPlayerController.Instance.LookAway();
        if (FreeCamSystem is not null)
        {
            Activate(onActivated);
            return;
        }

        _isEntering = true;
        BattlePlayerManager.Instance.CreateFreeCameraPlayer(cameraPlayerUid, SuspendedVehicle.GetPosition() + CameraOffset, Turn.Look(-CameraOffset), camera =>
        {
            camera.UIMode = FreeCameraUIMode.NoUI;
            FreeCamSystem = camera;
            camera.OnVehicleLoaded.AddListener(() =>
            {
                _isEntering = false;
                if (FreeCamSystem == camera)
                    Activate(onActivated);
            });
        });
    }

    /// <summary>Returns to the vehicle. False if the player has lost it; the free camera then keeps the view.</summary>
    public bool Exit()
    {
        End();
        BaseInitSystem.MainPlayer = _previousMainPlayer;
        if (!LocalPlayerController.IsLookingAway)
            return false;

        HideCamera();
        LocalPlayerController.Instance!.LookBack();
        return true;
    }

    public void HideCamera() => FreeCamSystem?.HideCam();

    public void HandlePlayerVehicleDestroyed() => SuspendedVehicle = null;

    /// <summary>Called when the battlefield is unloaded. The next battlefield gets its own camera.</summary>
    public void Drop()
    {
        End();
        GameModeManager.Instance.RemoveBattlePlayer(cameraPlayerUid);
        (FreeCamSystem, _previousMainPlayer, _isEntering) = (null, null, false);
    }

    private void Activate(Action? onActivated)
    {
        FreeCameraInitSystem camera = FreeCamSystem!;
        if (SuspendedVehicle is { } vehicle)
            LocalPlayerController.Instance!.CameraManager.Park(vehicle);
        BaseInitSystem.MainPlayer = camera;
        camera.ShowCam();
        if (SuspendedVehicle is not null)
        {
            camera.CameraController!.MoveTo(SuspendedVehicle.GetPosition());
            camera.CameraController.SetDistance(OrbitDistance);
        }

        MouseLockManager.Instance.AddUnLock(this);
        IsActive.Set(true);
        onActivated?.Invoke();
    }

    private void End()
    {
        if (IsActive.Get() && MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
        IsActive.Set(false);
        SuspendedVehicle = null;
    }
}

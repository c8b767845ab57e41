namespace Vantrel.Core;

/// <summary>Takes the player out of the vehicle and into a free camera, and back. The vehicle stands idle meanwhile.</summary>
/// <param name="cameraPlayerUid">Of the battle player to whom the camera belongs.</param>
public sealed class FreeLookSession(int cameraPlayerUid)
{
    private const float OrbitDistance = 20;

    private static readonly Vector3 CameraOffset = new(0, 12, -16);

    private IPawn? _suspendedPawn;
    private BaseInitSystem? _previousMainPlayer;
    private bool _isEntering;

    /// <summary>Gives the vehicle back the bot that it had for the times when the player is away.</summary>
    private Action? _restoreLogic;

    public PropValue<bool> IsActive { get; } = new();

    /// <summary>Made the first time, and kept.</summary>
    public FreeCameraInitSystem? FreeCamSystem { get; private set; }
    public BaseInitSystem? SuspendedVehicle { get; private set; }

    public bool CanEnter() => !IsActive.Get() && !_isEntering && LocalPlayerController.Instance is { Pawn.InitSystem: not null, CameraManager.CurrentRig: not null };

    /// <param name="onActivated">Called when the camera is the player's: at once, or some frames later the first time.</param>
    public void Enter(Action? onActivated)
    {
        _suspendedPawn = LocalPlayerController.Instance!.Pawn;
        SuspendedVehicle = _suspendedPawn!.InitSystem!;
        _previousMainPlayer = BaseInitSystem.MainPlayer;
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

    /// <summary>False if there is no vehicle to return to. The free camera keeps the view then.</summary>
    public bool Exit()
    {
        (IPawn? pawn, BaseInitSystem? vehicle) = (_suspendedPawn, SuspendedVehicle);
        _restoreLogic?.Invoke();
        End();
        if (vehicle is not { IsAlive: true })
        {
            BaseInitSystem.MainPlayer = _previousMainPlayer;
            return false;
        }

        HideCamera();
        LocalPlayerController.GetOrCreate()!.Possess(pawn);
        return true;
    }

    public void HideCamera() => FreeCamSystem?.HideCam();

    public void HandlePlayerVehicleDestroyed()
    {
        if (SuspendedVehicle is { } wreck)
            LocalPlayerController.Instance?.CameraManager.ReleaseParked(wreck);
        (_suspendedPawn, SuspendedVehicle) = (null, null);
    }

    /// <summary>The battle is being cleared away: nothing is given back.</summary>
    public void Drop()
    {
        End();
        (FreeCamSystem, _previousMainPlayer, _isEntering) = (null, null, false);
    }

    private void Activate(Action? onActivated)
    {
        FreeCameraInitSystem camera = FreeCamSystem!;
        if (SuspendedVehicle is { } vehicle)
        {
            LocalPlayerController.Instance!.CameraManager.Park(vehicle);
            _restoreLogic = MakeIdle(vehicle);
            _suspendedPawn!.SpawnDefaultController();
        }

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
        (_suspendedPawn, SuspendedVehicle, _restoreLogic) = (null, null, null);
    }

    /// <returns>What undoes it.</returns>
    private static Action? MakeIdle(BaseInitSystem unit)
    {
        switch (unit)
        {
            case VehicleInitSystem { thinkLogic: var before } tank:
                tank.thinkLogic = new TrainBotLogic();
                return () => tank.thinkLogic = before;
            case FlightInitSystem { flightBotLogic: var before } aircraft:
                aircraft.flightBotLogic = new TrainFlightBotLogic();
                return () => aircraft.flightBotLogic = before;
            case FPS.ArmyInitSystem { isAttackBot: var before } soldier:
                soldier.isAttackBot = false;
                return () => soldier.isAttackBot = before;
            default:
                return null;
        }
    }
}

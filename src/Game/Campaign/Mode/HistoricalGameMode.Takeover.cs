namespace Vantrel.Core.GameMode;

// Shows a free camera above the field after the player's vehicle is lost, and lets the player take over a friend's vehicle.
public sealed partial class HistoricalGameMode
{
    private const int DeathFreeCamUid = -1;

    /// <summary>The vehicle that the player drives: his own, or one that he has taken over. Null after its loss.</summary>
    private BaseInitSystem? _mainPlayerVehicle;
    private FreeCameraInitSystem? _deathCamera;
    private bool _isFreeCameraActive;

    public bool CanTakeOverVehicle() =>
        CurStage.Get() == HistoricalGameModeStage.Play && _mainPlayerVehicle is null && _isFreeCameraActive && !GameModeManager.Instance.IsBattleResulted;

    /// <summary>Puts the player into a friend's vehicle. Nothing happens if that is not possible.</summary>
    public void TakeOverVehicle(VehicleInitSystem? vehicle)
    {
        if (!CanTakeOverVehicle() || vehicle is not { IsAlive: true, vehicleComponents.battleVehiclePawn: { IsPlayerControlled: false } pawn } || vehicle.OwnerTeam != CurTeam.Get())
            return;

        LocalPlayerController.GetOrCreate()!.Possess(pawn);
        RemoveDeathFreeCamera();
        MouseLockManager.Instance.AddLock(this);
        FollowMainPlayerVehicle(vehicle);
    }

    protected override void OnPlayerDeathHoldElapsed()
    {
        _isFreeCameraActive = true;
        ViewSessionService.TryBegin(this, EViewSessionKind.DeathFreeCam, presentHud: false);
        CreateFreeCamera(DeathFreeCamUid, camera => _deathCamera = camera, () =>
        {
            if (_deathCamera is not { CameraController: { } controller } camera)
                return;

            controller.StaysAboveGround = true;
            ViewSessionService.PresentHud(this);
            ShowScreen(screen => screen.ShowTakeover(this, camera));
        });
    }

    private void RemoveDeathFreeCamera()
    {
        if (!_isFreeCameraActive)
            return;

        _isFreeCameraActive = false;
        _deathCamera = null;
        ViewSessionService.End(this);
        GameModeManager.Instance.RemoveBattlePlayer(DeathFreeCamUid);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.HISTORICAL_GAME_MODE);
    }

    /// <summary>Listens for the loss of the player's present vehicle. The removal of the vehicle counts as a loss, too.</summary>
    private void FollowMainPlayerVehicle(BaseInitSystem? vehicle)
    {
        _mainPlayerVehicle?.OnVehicleDestroyed.RemoveListener(OnMainPlayerVehicleLost);
        _mainPlayerVehicle?.OnSceneNodeDestroyed.RemoveListener(OnMainPlayerVehicleLost);
        _mainPlayerVehicle = vehicle;
        vehicle?.OnVehicleDestroyed.AddListener(OnMainPlayerVehicleLost);
        vehicle?.OnSceneNodeDestroyed.AddListener(OnMainPlayerVehicleLost);
    }

    private void OnMainPlayerVehicleLost()
    {
        FollowMainPlayerVehicle(null);
        MouseLockManager.Instance.RemoveLock(this);
        if (!GameModeManager.Instance.IsBattleResulted)
            SchedulePlayerDeathFlow();
    }
}

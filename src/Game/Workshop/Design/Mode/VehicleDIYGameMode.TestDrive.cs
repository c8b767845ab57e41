namespace Vantrel.Core.GameMode;

// Test drives: the player drives the design, and returns to the workshop.
public sealed partial class VehicleDIYGameMode
{
    private const float LossNoticeMilliseconds = 4000;

    private OfflineMainBattlePlayer? _driver;

    public PropValue<bool> CurTestDrive { get; } = new();

    /// <summary>Spawns bots on the player's command.</summary>
    private BotSpawnPlugin Targets => GetPlugin<BotSpawnPlugin>()!;

    /// <summary>Begins a test drive of the design as it was last saved.</summary>
    public void EnterTestDrive()
    {
        string noScene = LocalizationManager.Get("PhysicPlaySceneNotFound");
        if (_isEmptyScene && AccountManager.IsConfigured)
            GameDialog.Ask($"{noScene}\n{LocalizationManager.Get("OpenDownloadsQuestion")}", VtrEventManager.FastDispatchEvent<ShowWorkshopDownloadListEvent>);
        else if (_isEmptyScene)
            GameDialog.Tell(noScene);
        else if (!CurTestDrive.Get())
            AsyncEnterTestDrive().Forget("A test drive");
    }

    /// <summary>Returns to the workshop if a test drive is running; otherwise leaves the workshop.</summary>
    public override void LeaveBattle()
    {
        if (CurTestDrive.Get())
            ExitTestDrive();
        else
            base.LeaveBattle();
    }

    /// <summary>Ends the test drive: the player leaves the vehicle.</summary>
    public void ExitTestDrive()
    {
        if (_driver is { IsAlive: true, Vehicle.basePawn: { } pawn })
            pawn.OnDeadActionCalled(EDeadActionType.Abandon);
        else
            EndTestDrive();
    }

    private async Task AsyncEnterTestDrive()
    {
        await WaitForEdits();
        if (!IsRunning || CurTestDrive.Get())
            return;

        if (VehicleInfoManager.Instance.GetVehicleInfoByGuid(CurUserDefined.Get().GetLoadGuid(), checkKey: true) is not { } vehicle)
        {
            GameDialog.ShowToast(LocalizationManager.Get("SaveFileForUpgrade"), NoticeMilliseconds);
            return;
        }

        EditObject();
        ClearPick();
        xRayMode.Set(false);
        CurTestDrive.Set(true);
        ClearVehicle();
        RaiseBindingChanged(isIncrement: false);
        RefreshSceneVisibility();
        FreeCamSystem?.HideCam();
        GameModeManager.Instance.EnableCheat();
        GameModeManager.Instance.LoadBattleUI(static () => GameModeManager.ToggleScore(false));
        RestartClock();
        Targets.Start();

        _driver = BattlePlayerManager.Instance.CreateOfflineMainPlayer(BattlePlayerManager.MainPlayerUid, null);
        GameModeManager.Instance.AddBattlePlayer(_driver);
        _driver.OnVehicleDestroyed.AddListener(EndTestDrive);
        _driver.OnSceneNodeDestroyed.AddListener(EndTestDrive);

        // If there is no spawn point at sea, boats start on land.
        ESpawnPointType kind = vehicle.GetPreferSpawnPointType();
        PointManager.Instance.AsyncSpawn(PointManager.Instance.HasSpawnPoint(kind, _driver.GetTeam()) ? kind : ESpawnPointType.OnGround, _driver.GetTeam(),
            point => _driver?.CreateVehicle(vehicle, SpawnPosition.For(vehicle, point.Position), point.Rotation), _driver);
    }

    private void EndTestDrive()
    {
        if (_driver is not { } driver)
            return;

        // Prevent the crew's last words: they are for a lost vehicle, and the one in the workshop is intact.
        CrewVoiceManager.Instance.Dismiss();
        _driver = null;
        AsyncEndTestDrive(driver).Forget("The end of a test drive");
    }

    /// <summary>Ends the test drive after a frame, since the destruction of the vehicle may still be in progress.</summary>
    private async Task AsyncEndTestDrive(OfflineMainBattlePlayer driver)
    {
        bool wasDestroyed = driver.Vehicle?.basePawn is { isDestroyed: true, Death: not EDeadActionType.Abandon };
        PointManager.Instance.CancelSpawnRequests();
        await Frame.Next();
        if (driver.Vehicle is { IsGone: false } wreck)
        {
            // Wait until the vehicle has left the scene: only then is the mouse lock released.
            wreck.ManualDestroy();
            await Frame.Next();
        }

        if (!IsRunning)
            return;

        // Remove the targets without wrecks, since the player returns to the workshop.
        foreach (OfflineBotBattlePlayer bot in Targets.SpawnedBots)
            bot.WithdrawVehicle();
        Targets.ClearAllBots();
        Targets.Stop();
        GameModeManager.Instance.RemoveBattlePlayer(driver.Uid);
        GameModeManager.Instance.DisableCheat();
        GameModeManager.CloseBattleUI();
        GameMainInternalDamageReplayUIComponent.Instance?.Restart();
        CurTestDrive.Set(false);
        RefreshSceneVisibility();
        FreeCamSystem?.ShowCam();
        await AsyncApplyRuleChanges(isIncrement: false);
        if (wasDestroyed && IsRunning)
            GameDialog.ShowToast(LocalizationManager.Get("DamageVehicleDestroyed"), LossNoticeMilliseconds);
    }
}

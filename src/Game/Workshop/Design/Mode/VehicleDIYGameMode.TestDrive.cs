namespace Vantrel.Core.GameMode;

// The player drives what he has built, and comes back to it.
public sealed partial class VehicleDIYGameMode
{
    private OfflineMainBattlePlayer? _driver;

    public PropValue<bool> CurTestDrive { get; } = new();

    /// <summary>Whoever wants something to shoot at puts it there.</summary>
    private BotSpawnPlugin Targets => GetPlugin<BotSpawnPlugin>()!;

    /// <summary>Drives the design as it was saved last.</summary>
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

    /// <summary>A test drive leads back to the work that it began from.</summary>
    public override void LeaveBattle()
    {
        if (CurTestDrive.Get())
            ExitTestDrive();
        else
            base.LeaveBattle();
    }

    /// <summary>The player gets out, and with that the drive is over.</summary>
    public void ExitTestDrive()
    {
        // Its last words are for a lost vehicle, and would stand over one that is whole.
        CrewVoiceManager.Instance.Dismiss();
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

        // The proving ground has no sea: what starts on water elsewhere stands ashore there.
        ESpawnPointType kind = vehicle.GetPreferSpawnPointType();
        PointManager.Instance.AsyncSpawn(PointManager.Instance.HasSpawnPoint(kind, _driver.GetTeam()) ? kind : ESpawnPointType.OnGround, _driver.GetTeam(),
            point => _driver?.CreateVehicle(vehicle, SpawnPosition.For(vehicle, point.Position), point.Rotation), _driver);
    }

    private void EndTestDrive()
    {
        if (_driver is not { } driver)
            return;

        _driver = null;
        AsyncEndTestDrive(driver).Forget("The end of a test drive");
    }

    /// <summary>The vehicle may be in the middle of its end.</summary>
    private async Task AsyncEndTestDrive(OfflineMainBattlePlayer driver)
    {
        PointManager.Instance.CancelSpawnRequests();
        await Frame.Next();
        if (driver.Vehicle is { IsGone: false } wreck)
        {
            // Whoever holds the mouse for the player lets go when his vehicle has left the scene.
            wreck.ManualDestroy();
            await Frame.Next();
        }

        if (!IsRunning)
            return;

        // They go without a wreck: he gets back to his work.
        foreach (OfflineBotBattlePlayer bot in Targets.SpawnedBots)
            bot.WithdrawVehicle();
        Targets.ClearAllBots();
        Targets.Stop();
        GameModeManager.Instance.RemoveBattlePlayer(driver.Uid);
        GameModeManager.Instance.DisableCheat();
        GameModeManager.CloseBattleUI();
        CurTestDrive.Set(false);
        RefreshSceneVisibility();
        FreeCamSystem?.ShowCam();
        await AsyncApplyRuleChanges(isIncrement: false);
    }
}

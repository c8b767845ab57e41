namespace Vantrel.Core.GameMode.Campaign;

/// <summary>A running campaign. It records events of the battle and passes them to the engine.</summary>
public sealed class HistoricalCampaignSession : ICampaignRuntimeContext, ICampaignWorldReporter
{
    private readonly CampaignWorldState _world = new();
    private readonly CampaignRuntimeEngine _engine = new();
    private readonly CampaignVehicleTrackerBinder _trackers = new();
    private readonly CampaignSceneRuntime _scene;
    private readonly CampaignActionExecutor _actions;

    /// <summary>True while the campaign runs. Units removed at the end of the battle are ignored.</summary>
    private bool _acceptsReports;

    public HistoricalCampaignSession(HistoricalGameMode gameMode, CaptureZonePlugin capturePlugin)
    {
        _scene = new CampaignSceneRuntime(capturePlugin, this);
        _actions = new CampaignActionExecutor(gameMode, _world, _trackers, this);
    }

    public bool IsRunning => _engine.IsRunning;

    /// <inheritdoc cref="CampaignRuntimeEngine.ActiveStage"/>
    public CampaignStagePlan? ActiveStage => _engine.ActiveStage;

    /// <summary>Begins the first stage. False if the campaign is over at once; its result has then been shown.</summary>
    public bool Start(CampaignRuntimePlan plan)
    {
        Stop();
        try
        {
            _world.Reset(plan);
            _trackers.Start(this);
            _actions.Start(plan);
            _acceptsReports = true;
            _scene.Start(plan);
            _engine.Start(plan, this, GameDataManager.PlayerTeam);
            return _engine.IsRunning;
        }
        catch (Exception e)
        {
            Stop();
            GameLog.Error(LogModule.GameMode, $"Campaign session failed to start: {e}");
            GameModeManager.Instance.ShowVictoryOrDefault(isVictory: false);
            return false;
        }
    }

    public void Stop()
    {
        _acceptsReports = false;
        _trackers.Stop();
        _engine.Stop();
        _scene.Stop();
        _actions.Stop();
        _world.Clear();
    }

    public void Tick(float interval) => _trackers.Tick(interval);

    /// <summary>Called when an initial vehicle is requested. <see cref="EndInitialSpawn"/> must follow.</summary>
    public void BeginInitialSpawn()
    {
        if (_acceptsReports)
            _world.BeginInitialSpawn();
    }

    /// <param name="vehicle">Null if the vehicle could not spawn.</param>
    /// <param name="ownerTeam">Team of the vehicle.</param>
    public void EndInitialSpawn(BaseInitSystem? vehicle, TeamManager.Team ownerTeam) => Report(() =>
    {
        _world.EndInitialSpawn(ownerTeam, spawned: vehicle is not null);
        if (vehicle is not null)
            _trackers.BindInitialVehicle(vehicle, ownerTeam);
    });

    /// <summary>Called when all initial vehicles have been requested. From then on, a side without vehicles can be defeated.</summary>
    public void SealInitialSpawns() => Report(_world.SealInitialSpawns);

    public void ReportAreaEntered(int sceneObjectIndex, TeamManager.Team team) => Report(() => _world.EnterArea(sceneObjectIndex, team));
    public void ReportAreaExited(int sceneObjectIndex, TeamManager.Team team) => Report(() => _world.ExitArea(sceneObjectIndex, team));
    public void ReportCaptureCompleted(int sceneObjectIndex, TeamManager.Team team) => Report(() => _world.SetCaptureOwner(sceneObjectIndex, team));
    public void ReportForceVehicleDestroyed(int forceIndex) => Report(() => _world.RemoveForceVehicle(forceIndex));
    public void ReportInitialVehicleDestroyed(TeamManager.Team team) => Report(() => _world.RemoveInitialVehicle(team));

    public bool IsPlayerDefeated(TeamManager.Team playerTeam) => _world.IsPlayerDefeated(playerTeam);
    public bool IsObjectiveCompleted(CampaignObjectivePlan objective, TeamManager.Team playerTeam) => _world.IsObjectiveCompleted(objective, playerTeam);
    public bool IsObjectiveOutOfReach(CampaignObjectivePlan objective, TeamManager.Team playerTeam) => _world.IsObjectiveOutOfReach(objective, playerTeam);
    public void ExecuteAction(CampaignActionPlan action) => _actions.Execute(action);

    public void FinishCampaign(bool defeat)
    {
        _acceptsReports = false;
        _scene.Stop();
        GameModeManager.Instance.ShowVictoryOrDefault(isVictory: !defeat);
    }

    public void AbortCampaign()
    {
        Stop();
        GameModeManager.Instance.ShowVictoryOrDefault(isVictory: false);
    }

    private void Report(Action change)
    {
        if (!_acceptsReports)
            return;

        change();
        _engine.Evaluate();
    }
}

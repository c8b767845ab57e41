using Vantrel.Core.GameMode.Campaign;
using HistoricalCampaignCommandContainer = Vantrel.Core.CommandContainer<Vantrel.Core.GameMode.Campaign.HistoricalCampaignBaseCommand, Vantrel.Core.GameMode.HistoricalGameMode>;

namespace Vantrel.Core.GameMode;

/// <summary>Stages of the mode: choosing a map, writing a campaign, picking a vehicle, playing.</summary>
public enum HistoricalGameModeStage { Set = 0, Editor = 1, Pick = 2, Play = 3 }

/// <summary>
/// Campaigns, which players can write themselves. Two forces of bots fight, one of them with the player, and the campaign's stages lead to
/// victory or defeat.
/// </summary>
public sealed partial class HistoricalGameMode : BaseGameMode, ICaptureZoneMarkerMode
{
    public const string ModeName = "History";

    private readonly HistoricalCampaignCommandContainer _commands;
    private HistoricalCampaignSession? _session;
    private CampaignRuntimePlan? _compiledPlan;
    private SpawnZoneSelectionPlugin _spawnZones = null!;

    public HistoricalGameMode() => _commands = new HistoricalCampaignCommandContainer(this);

    /// <summary>Raised after an edit, and when another campaign is opened. The argument is false if only the initial forces have changed.</summary>
    public StableEvent<bool> OnCommandsChanged { get; } = new();

    public PropValue<HistoricalGameModeStage> CurStage { get; } = new(HistoricalGameModeStage.Set);

    /// <summary>The campaign being edited. It is a copy, so the saved one changes only on saving.</summary>
    public PropValue<CampaignDocument> CurCampaign { get; } = new(CampaignDocumentUtility.Create(null));

    /// <summary>The preset with the campaign's initial forces.</summary>
    public PropValue<CommonData.HistoricalPreset> CurPreset { get; } = new(new CommonData.HistoricalPreset());

    /// <summary>The player's side: red or blue.</summary>
    public PropValue<TeamManager.Team> CurTeam { get; } = new(TeamManager.Team.red);

    /// <summary>Counts as an editor until the campaign begins, so that the map's vehicle spawners stay inactive.</summary>
    public override bool IsContentEditor => CurStage.Get() != HistoricalGameModeStage.Play;

    /// <summary>True while the player's vehicle is spawning, or the camera is moving towards it.</summary>
    public bool IsPlayerArriving => _pickedVehicle is not null || _mainPlayerVehicle is { } own &&
        !(LocalPlayerController.Instance!.CameraManager.TryGetRig(own, out GameCameraRig? rig) && rig.CameraMode != EPlayerCameraMode.Intro);

    /// <summary>The stage that is being played; null if no campaign is running.</summary>
    public CampaignStagePlan? ActiveStage => _session?.ActiveStage;

    public override bool IsOfflineMode() => true;
    public override bool IsLockPlayerMouseInput() => CurStage.Get() != HistoricalGameModeStage.Editor;
    public override string GetModeName() => ModeName;
    public override string GetModeDescription() => "HistoryFullDes";

    /// <summary>The player's present task: the message at the start of the stage, or the stage's objective if there is no message.</summary>
    public override string GetObjective()
    {
        if (ActiveStage is not { } stage)
            return "";

        string told = string.Join('\n', stage.StartActions.Where(static action => action.ActionType == CampaignStageActionType.ShowMessage).Select(static action => action.Message));
        if (told.Length > 0)
            return told;

        string kind = HistoricalCampaignDisplayNameUtility.GetObjectiveName(stage.Objective.ObjectiveType);
        string? target = stage.Objective.ObjectiveType switch
        {
            CampaignObjectiveType.EliminateEnemyInitialForces => null,
            CampaignObjectiveType.DestroyReinforcement => _compiledPlan?.Reinforcements[stage.Objective.TargetIndex].Data.displayName,
            _ => _compiledPlan?.SceneObjects[stage.Objective.TargetIndex].Data.displayName
        };
        return string.IsNullOrWhiteSpace(target) ? kind : LocalizationManager.Label(kind, target);
    }

    public override void OnStartNode()
    {
        base.OnStartNode();
        CurStage.Set(HistoricalGameModeStage.Set);
        ShowMapForm();
    }

    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        _spawnZones = AddPlugin(new SpawnZoneSelectionPlugin());
        _session = new HistoricalCampaignSession(this, AddPlugin(new CaptureZonePlugin(ZoneRules.CaptureSpeed, requireConnected: false)));
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(CurStage, OnStageChanged);
    }

    public override void OnLogicUpdated(float deltaTime)
    {
        base.OnLogicUpdated(deltaTime);
        _session?.Tick(deltaTime);
    }

    public override void OnExitMode()
    {
        FollowMainPlayerVehicle(null);
        MouseLockManager.Instance.RemoveLock(this);
        RemoveDeathFreeCamera();
        _session?.Stop();
        (_session, _compiledPlan) = (null, null);
        LeaveEditor();
        base.OnExitMode();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.HISTORICAL_GAME_MODE);
        _commands.Clear();
    }

    public HistoricalCampaignCommandContainer GetCommands() => _commands;

    public void ExecuteCommand(HistoricalCampaignBaseCommand command, bool isReDo = false)
    {
        _commands.ExecuteCommand(command, isReDo);
        OnCommandsChanged.Invoke(command.AffectsCampaignDocument());
    }

    public void RollCommand()
    {
        if (_commands.RollCommand(out _, out HistoricalCampaignBaseCommand? command))
            OnCommandsChanged.Invoke(command.AffectsCampaignDocument());
    }

    public void ReDoCommand()
    {
        if (_commands.ReDoCommand(out _, out HistoricalCampaignBaseCommand? command))
            OnCommandsChanged.Invoke(command.AffectsCampaignDocument());
    }

    private void OnStageChanged(HistoricalGameModeStage before, HistoricalGameModeStage stage)
    {
        if (stage == HistoricalGameModeStage.Play)
            BeginPlay();
    }

    /// <summary>Starts the session before any initial vehicle is requested, since it would not count earlier ones.</summary>
    private void BeginPlay()
    {
        BeginBattleRecording();
        if (_compiledPlan is not { } plan)
        {
            GameLog.Error(LogModule.GameMode, "Campaign play started without a compiled runtime plan");
            return;
        }

        if (!_session!.Start(plan))
            return;

        CreateMainPlayer();
        CreateInitialBots(TeamManager.Team.red);
        CreateInitialBots(TeamManager.Team.blue);
        _session.SealInitialSpawns();
    }
}

namespace Vantrel.Core.GameMode.Campaign;

public enum CampaignEngineState { Stopped = 0, Running = 1, Completed = 2 }

/// <summary>Gives the campaign engine access to the battle: the state of objectives, and the execution of actions.</summary>
public interface ICampaignRuntimeContext
{
    bool IsPlayerDefeated(TeamManager.Team playerTeam);
    bool IsObjectiveCompleted(CampaignObjectivePlan objective, TeamManager.Team playerTeam);

    /// <summary>True if the enemy would have to reach the objective, and has no units left.</summary>
    bool IsObjectiveOutOfReach(CampaignObjectivePlan objective, TeamManager.Team playerTeam);
    void ExecuteAction(CampaignActionPlan action);
    void FinishCampaign(bool defeat);

    /// <summary>Called when the campaign cannot continue.</summary>
    void AbortCampaign();
}

/// <summary>State machine for the stages of a campaign. It evaluates objectives after events, not in every frame.</summary>
public sealed class CampaignRuntimeEngine
{
    private CampaignRuntimePlan? _plan;
    private ICampaignRuntimeContext? _context;
    private TeamManager.Team _playerTeam = TeamManager.Team.none;
    private int _activeStageIndex = -1;

    /// <summary>Guard against re-entry: actions report events while they are executed, and the running evaluation includes these.</summary>
    private bool _isPumping;

    public CampaignEngineState State { get; private set; }
    public bool IsRunning => State == CampaignEngineState.Running;

    /// <summary>The present stage; null unless the campaign runs.</summary>
    public CampaignStagePlan? ActiveStage => _activeStageIndex < 0 ? null : _plan!.Stages[_activeStageIndex];

    public void Start(CampaignRuntimePlan plan, ICampaignRuntimeContext context, TeamManager.Team playerTeam)
    {
        (_plan, _context, _playerTeam, State) = (plan, context, playerTeam, CampaignEngineState.Running);
        Pump(stageToEnter: 0);
    }

    public void Stop() => Reset(CampaignEngineState.Stopped);

    /// <summary>Evaluates the objectives after an event. This may complete several stages at once.</summary>
    public void Evaluate() => Pump(stageToEnter: -1);

    private void Pump(int stageToEnter)
    {
        if (!IsRunning || _isPumping)
            return;

        _isPumping = true;
        ICampaignRuntimeContext context = _context!;
        try
        {
            if (stageToEnter >= 0)
                EnterStage(stageToEnter);
            while (IsRunning && TryCompleteStage())
            {
            }
        }
        catch (Exception e)
        {
            Stop();
            GameLog.Error(LogModule.GameMode, $"Campaign runtime failed and was aborted: {e}");
            context.AbortCampaign();
        }
        finally
        {
            _isPumping = false;
        }
    }

    private void EnterStage(int index)
    {
        _activeStageIndex = index;
        Execute(_plan!.Stages[index].StartActions);
    }

    private void Execute(CampaignActionPlan[] actions)
    {
        foreach (CampaignActionPlan action in actions)
        {
            if (!IsRunning)
                return;
            _context!.ExecuteAction(action);
        }
    }

    /// <summary>
    /// Ends the present stage if it is decided, and returns true if another
    /// one has begun. If defeat and objective coincide, the defeat counts.
    /// </summary>
    private bool TryCompleteStage()
    {
        if (_context!.IsPlayerDefeated(_playerTeam))
        {
            Finish(defeat: true);
            return false;
        }

        CampaignStagePlan stage = ActiveStage!;
        if (!_context.IsObjectiveCompleted(stage.Objective, _playerTeam))
        {
            // The player wins: the enemy has lost all units that could reach the objective, so the stage would never end.
            if (_context.IsObjectiveOutOfReach(stage.Objective, _playerTeam))
                Finish(defeat: false);
            return false;
        }

        Execute(stage.CompletedActions);
        if (!IsRunning)
            return false;

        switch (stage.CompletionType)
        {
            case CampaignStageCompletionType.NextStage:
                EnterStage(stage.NextStageIndex);
                return IsRunning;
            case CampaignStageCompletionType.Victory:
            case CampaignStageCompletionType.Defeat:
                Finish(defeat: stage.CompletionType == CampaignStageCompletionType.Defeat);
                return false;
            default:
                throw new InvalidOperationException($"Unsupported compiled stage completion: {stage.CompletionType}");
        }
    }

    private void Finish(bool defeat)
    {
        ICampaignRuntimeContext context = _context!;
        Reset(CampaignEngineState.Completed);
        context.FinishCampaign(defeat);
    }

    private void Reset(CampaignEngineState state) => (_plan, _context, _playerTeam, _activeStageIndex, State) = (null, null, TeamManager.Team.none, -1, state);
}

/*
 * Checks the rules of a campaign from compiling to the end of a battle. The compiler tests spoil
 * one detail of a sample campaign at a time and compare the issues, which are translated back from
 * player texts to their keys. The engine test runs a small plan against a fake battle that records
 * the calls it gets. The last two tests feed CampaignWorldState with spawns and losses and ask who
 * is beaten and which objectives are out of reach.
 */
using System.Text.RegularExpressions;
using Vantrel.Core;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Campaign;

public sealed class CampaignRulesTests
{
    private const string Go = "Go";

    [Fact]
    public void Each_thing_that_a_campaign_lacks_is_named_once()
    {
        using var field = new TestField();
        // The unspoiled sample must compile without issues, or the cases below would not show the
        // effect of their one change.
        Check(static _ => { });
        Check(static campaign => campaign.Group.data.ownerTeam = TeamManager.Team.none, "CampaignIssueNoTeamFmt");
        Check(static campaign => campaign.Zone.data.enabled = false, "CampaignIssueNoSpawnFmt");
        // The id exists but belongs to an area, and that does not count as a place to spawn.
        Check(static campaign => campaign.Group.data.spawnObjectId = campaign.Area.objectId, "CampaignIssueNoSpawnFmt");
        Check(static campaign => campaign.Group.vehicles.Clear(), "CampaignIssueNoVehiclesFmt");
        Check(static campaign => campaign.Group.vehicles.Add(CampaignDocumentUtility.CreateVehicle("nobody")), "CampaignIssueMissingVehicleFmt");
        Check(static campaign => campaign.Stages.ForEach(static stage => stage.data.enabled = false), "CampaignNeedOneStage");
        // The sample has four stages. If the second one ends the campaign, the third and the
        // fourth can't be reached, which gives one issue each.
        Check(static campaign => campaign.Stages[1].data.completionType = CampaignStageCompletionType.Defeat, "CampaignIssueUnreachableFmt", "CampaignIssueUnreachableFmt");
        Check(static campaign => campaign.Stages[^1].data.completionType = CampaignStageCompletionType.NextStage, "CampaignIssueNoNextStageFmt");
        Check(static campaign => campaign.Stages[0].startActions[0].data.message = " ", "CampaignIssueActionNoMessageFmt");
        // One fault, two issues: the action has no target, and the group that the stage's
        // objective needs is therefore not spawned in time.
        Check(static campaign => campaign.Stages[2].startActions[0].data.targetId = "", "CampaignIssueActionMissingRefFmt", "CampaignIssueSpawnOrderFmt");
        Check(static campaign => campaign.Stages[2].data.objective.targetId = "", "CampaignIssueMissingReinforcementFmt");
        // With the two lists swapped, the group would arrive only after the objective that asks
        // for its destruction is completed.
        Check(static campaign => (campaign.Stages[2].startActions, campaign.Stages[2].completedActions) = (campaign.Stages[2].completedActions, campaign.Stages[2].startActions), "CampaignIssueSpawnOrderFmt");
        Check(static campaign => campaign.Stages[0].data.objective.targetId = campaign.Point.objectId, "CampaignIssueMissingTargetFmt");
        Check(static campaign => campaign.Stages[1].data.objective.ownerTeam = TeamManager.Team.none, "CampaignIssueObjectiveNoTeamFmt");
        Check(static campaign => campaign.Stages[2].data.objective.objectiveType = CampaignObjectiveType.EliminateEnemyInitialForces, "CampaignIssueRepeatEliminateFmt");
        Assert.Equal(["CampaignNeedForces"], Keys(CampaignCompiler.Compile(new SampleCampaign().Document, hasInitialForces: false)));

        // Comes last because it changes the vehicle's info, which the checks above need in its
        // ready state.
        TestField.Info("is3").isModuleReady = false;
        Assert.EndsWith(LocalizationManager.Get("IsModuleDisabled"), Assert.Single(CampaignCompiler.Compile(new SampleCampaign().Document, hasInitialForces: true).Validation.Issues));
    }

    [Fact]
    public void Stages_that_are_switched_off_are_passed_over()
    {
        using var field = new TestField();
        var campaign = new SampleCampaign();
        // The sample's second stage is switched off, so the plan must join the first one to the
        // third.
        campaign.Stages[1].data.enabled = false;
        string before = RecordJson.Write(campaign.Document);
        CampaignRuntimePlan plan = CampaignCompiler.Compile(campaign.Document, hasInitialForces: true).Plan!;
        Assert.Equal([campaign.Stages[0].stageId, campaign.Stages[2].stageId, campaign.Stages[3].stageId], plan.Stages.Select(static stage => stage.StageId));
        // The indices count within the plan, not within the document. Document stages 0, 2 and 3
        // become 0, 1 and 2, and -1 marks that none follows.
        Assert.Equal([1, 2, -1], plan.Stages.Select(static stage => stage.NextStageIndex));
        // Compiling leaves the document as it was, including the stage that is switched off.
        Assert.Equal(before, RecordJson.Write(campaign.Document));
    }

    [Fact]
    public void One_report_can_lead_through_several_stages_and_a_defeat_counts_first()
    {
        var reach = new CampaignObjectivePlan(CampaignObjectiveType.ReachArea, 0, TeamManager.Team.red);
        // The same single message serves as start and completed action of both stages, so a full
        // run says it four times.
        CampaignActionPlan[] say = [new(CampaignStageActionType.ShowMessage, -1, Go)];
        var plan = new CampaignRuntimePlan([], [],
        [
            new CampaignStagePlan("1", say, reach, say, CampaignStageCompletionType.NextStage, 1),
            new CampaignStagePlan("2", say, reach, say, CampaignStageCompletionType.Victory, -1)
        ]);

        var battle = new Battle();
        var engine = new CampaignRuntimeEngine();
        battle.OnAction = engine.Evaluate;   // actions raise further events
        engine.Start(plan, battle, TeamManager.Team.red);
        // The objective is not reached yet, so only the first stage's start action has run.
        Assert.Equal([Go], battle.Calls);
        battle.IsReached = true;
        engine.Evaluate();
        engine.Evaluate();
        // The first Evaluate finishes stage one, starts stage two and finishes that too, which
        // adds three messages and the victory. The second Evaluate, and those raised by the
        // actions themselves, must add nothing.
        Assert.Equal([Go, Go, Go, Go, "Victory"], battle.Calls);
        Assert.Equal(CampaignEngineState.Completed, engine.State);

        battle.Calls.Clear();
        // IsReached is still true here, so defeat and success hold at once and defeat has to win.
        battle.IsDefeated = true;
        engine.Start(plan, battle, TeamManager.Team.red);
        Assert.Equal([Go, "Defeat"], battle.Calls);

        battle.Calls.Clear();
        (battle.IsDefeated, battle.IsReached, battle.IsOutOfReach) = (false, false, true);
        engine.Start(plan, battle, TeamManager.Team.red);
        // An objective out of reach ends the campaign in victory at once. There is just one
        // message: the completed actions and the second stage are skipped.
        Assert.Equal([Go, "Victory"], battle.Calls);

        battle.Calls.Clear();
        // The exception must not leave Start. The engine ends the campaign through AbortCampaign
        // instead, with neither victory nor defeat.
        battle.OnAction = static () => throw new InvalidOperationException("broken");
        engine.Start(plan, battle, TeamManager.Team.red);
        Assert.Equal([Go, "Abort"], battle.Calls);
        Assert.Equal(CampaignEngineState.Stopped, engine.State);
    }

    [Fact]
    public void Nobody_is_beaten_while_first_vehicles_are_on_their_way()
    {
        var world = new CampaignWorldState();
        world.Reset(new CampaignRuntimePlan([], [], []));
        // Two spawns are announced, without a team. One arrives for blue and is then lost, so one
        // is still open at the first check.
        world.BeginInitialSpawn();
        world.BeginInitialSpawn();
        world.EndInitialSpawn(TeamManager.Team.blue, spawned: true);
        world.SealInitialSpawns();
        world.RemoveInitialVehicle(TeamManager.Team.blue);
        Assert.False(world.AreInitialForcesEliminated(TeamManager.Team.blue));
        // The last open spawn ends without a vehicle. Nothing is on its way any more and blue has
        // no vehicle left, so blue is beaten.
        world.EndInitialSpawn(TeamManager.Team.blue, spawned: false);
        Assert.True(world.AreInitialForcesEliminated(TeamManager.Team.blue));
    }

    [Theory]
    [InlineData(TeamManager.Team.red, false, false)]   // the player's own task
    [InlineData(TeamManager.Team.blue, true, false)]   // red's second wave still fights
    [InlineData(TeamManager.Team.blue, false, true)]
    public void A_task_is_out_of_reach_once_the_enemies_who_had_it_are_gone(TeamManager.Team player, bool hasRedWave, bool expected)
    {
        // Force 0 is blue and force 1 is red. The objective belongs to red and asks for the
        // destruction of force 0, so it is out of reach once a blue player has no red vehicles
        // left to face. In the third case no red vehicle was ever spawned.
        var world = new CampaignWorldState();
        world.Reset(new CampaignRuntimePlan([], [Force(0, TeamManager.Team.blue), Force(1, TeamManager.Team.red)], []));
        world.SpawnForce(0, 3);
        if (hasRedWave)
            world.SpawnForce(1, 1);
        var destroyBlue = new CampaignObjectivePlan(CampaignObjectiveType.DestroyReinforcement, 0, TeamManager.Team.red);
        // Before sealing, the answer is false in each of the three cases, because first vehicles
        // of red could still arrive.
        Assert.False(world.IsObjectiveOutOfReach(destroyBlue, player));   // the first vehicles are on their way
        world.SealInitialSpawns();
        Assert.Equal(expected, world.IsObjectiveOutOfReach(destroyBlue, player));

        static CampaignForcePlan Force(int index, TeamManager.Team team) => new(index, $"{index}", new CampaignForceGroupData { ownerTeam = team }, 0, []);
    }

    /// <summary>
    /// Each call spoils a sample of its own, so changes do not add up. Without expected keys, the
    /// campaign has to compile.
    /// </summary>
    private static void Check(Action<SampleCampaign> spoil, params string[] expected)
    {
        var campaign = new SampleCampaign();
        spoil(campaign);
        CampaignCompileResult result = CampaignCompiler.Compile(campaign.Document, hasInitialForces: true);
        // Number and order count. Keys finds the one text whose pattern fits the issue, with
        // placeholders such as {0} matching any words, and it throws if no key or several keys
        // fit.
        Assert.Equal(expected, Keys(result));
        // A plan exists exactly when there are no issues.
        Assert.Equal(expected.Length == 0, result.Plan is not null);
    }

    /// <summary>The text keys of the issues that the player reads.</summary>
    private static string[] Keys(CampaignCompileResult result) => [.. result.Validation.Issues.Select(static issue =>
        LocalizationManager.LanguageKey.Single(text => text.Key.StartsWith("Campaign", StringComparison.Ordinal) && text.Key.Contains("Issue") | text.Key.Contains("Need") &&
            Regex.IsMatch(issue, $"^{Regex.Replace(Regex.Escape(text.Value), @"\\\{\d}", ".+")}$")).Key)];

    /// <summary>
    /// Answers the engine from flags that the test sets, the same for each objective, and records
    /// in order what the engine asks it to do.
    /// </summary>
    private sealed class Battle : ICampaignRuntimeContext
    {
        public List<string> Calls { get; } = [];
        public bool IsReached { get; set; }
        public bool IsDefeated { get; set; }
        public bool IsOutOfReach { get; set; }
        public Action OnAction { get; set; } = static () => { };

        public bool IsPlayerDefeated(TeamManager.Team playerTeam) => IsDefeated;
        public bool IsObjectiveCompleted(CampaignObjectivePlan objective, TeamManager.Team playerTeam) => IsReached;
        public bool IsObjectiveOutOfReach(CampaignObjectivePlan objective, TeamManager.Team playerTeam) => IsOutOfReach;
        public void FinishCampaign(bool defeat) => Calls.Add(defeat ? "Defeat" : "Victory");
        public void AbortCampaign() => Calls.Add("Abort");

        public void ExecuteAction(CampaignActionPlan action)
        {
            // Recorded before OnAction runs, so the message is in the list even if OnAction
            // throws, and it comes before whatever a nested Evaluate adds.
            Calls.Add(action.Message);
            OnAction();
        }
    }
}

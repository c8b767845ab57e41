/*
 * Checks that campaign edits made through commands can be undone and redone exactly. One test runs
 * long random series of commands and compares text snapshots of the document and the initial
 * forces. Two others follow fixed cases: how adding and removing stages rewrites their endings,
 * and how references to a removed zone or group are cleared and come back. Commands go through the
 * mode's ExecuteCommand, and RollCommand and ReDoCommand walk its history. The tests also write
 * some fields directly, and such writes are not steps of that history.
 */
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Xunit;
using VehiclePreset = Vantrel.Core.CommonData.HistoricalPreset.VehiclePreset;

namespace Vantrel.Tests.Campaign;

public sealed class CampaignCommandTests
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so no history or document carries
    /// over from one test to another.
    /// </summary>
    private readonly HistoricalGameMode _mode = new();

    /// <summary>
    /// Read through the mode at each use, because LoadCampaign may change which document is
    /// current.
    /// </summary>
    private CampaignDocument Document => _mode.CurCampaign.Get();
    private List<VehiclePreset> Forces => _mode.CurPreset.Get().vehiclePresets;

    /// <summary>Everything that commands can change, as text, to compare it before and after.</summary>
    private string State => RecordJson.Write(Document) + string.Concat(Forces.Select(static vehicle => RecordJson.Write(vehicle)));

    [Fact]
    public void Whatever_was_edited_can_be_undone_and_redone_step_by_step()
    {
        for (ulong seed = 1; seed <= 20; seed++)
        {
            // Each seed starts from a fresh campaign. The initial forces belong to the preset, not
            // to the document, so they are emptied separately.
            _mode.LoadCampaign(null);
            Forces.Clear();
            var rand = new Rand(seed);
            // The first entry is the state before any edit, so the list is one longer than the
            // number of executed commands.
            var states = new List<string> { State };
            for (int i = 0; i < 200; i++)
            {
                // An edit that executed nothing adds no state. Otherwise the list and the history
                // would drift apart, and the undo loop would compare the wrong pairs.
                if (Edit(rand))
                    states.Add(State);
            }

            // The last state is the current one, so undoing starts at the one before it. With
            // three states there are two undos, compared with states[1] and then states[0].
            for (int i = states.Count - 2; i >= 0; i--)
            {
                _mode.RollCommand();
                Assert.True(states[i] == State, $"Seed {seed}: step {i + 1} is not undone.");
            }

            // The undo loop ended at states[0], so the first redo must give states[1].
            for (int i = 1; i < states.Count; i++)
            {
                _mode.ReDoCommand();
                Assert.True(states[i] == State, $"Seed {seed}: step {i} is not redone.");
            }
        }
    }

    [Fact]
    public void The_last_stage_ends_the_campaign_and_those_before_it_lead_on()
    {
        // Written without a command, so that undoing has an ending to restore that differs from
        // what the commands set by themselves.
        Document.stages[0].data.completionType = CampaignStageCompletionType.Defeat;
        _mode.ExecuteCommand(new CampaignAddStageCommand(Document, CampaignDocumentUtility.CreateStage(2)));
        Assert.Equal([CampaignStageCompletionType.NextStage, CampaignStageCompletionType.Victory], Endings());
        // The remaining stage is now the last one and gets Victory, not the Defeat that it had at
        // first.
        _mode.ExecuteCommand(new CampaignRemoveStageCommand(Document, Document.stages[1]));
        Assert.Equal([CampaignStageCompletionType.Victory], Endings());
        _mode.RollCommand();
        _mode.RollCommand();
        Assert.Equal([CampaignStageCompletionType.Defeat], Endings());

        IEnumerable<CampaignStageCompletionType> Endings() => Document.stages.Select(static stage => stage.data.completionType);
    }

    [Fact]
    public void What_refers_to_a_removed_part_lets_go_of_it_until_that_returns()
    {
        CampaignForceGroupDefinition group = CampaignDocumentUtility.CreateReinforcement("Group");
        CampaignSceneObjectDefinition zone = CampaignDocumentUtility.CreateSceneObject(CampaignSceneObjectType.SpawnZone, "Zone");
        CampaignStageActionDefinition action = CampaignDocumentUtility.CreateAction(CampaignStageActionType.SpawnReinforcement);
        (group.data.spawnObjectId, action.data.targetId) = (zone.objectId, group.groupId);
        // The parts are added directly, so the history holds just the two removals below and two
        // undos take back both.
        Document.reinforcements.Add(group);
        Document.sceneObjects.Add(zone);
        Document.stages[0].completedActions.Add(action);
        Document.stages[0].data.objective.objectiveType = CampaignObjectiveType.DestroyReinforcement;
        Document.stages[0].data.objective.targetId = group.groupId;

        _mode.ExecuteCommand(new CampaignRemoveSceneObjectCommand(Document, zone));
        _mode.ExecuteCommand(new CampaignRemoveReinforcementCommand(Document, group));
        // The local variables still point to the removed objects, so this also shows that the
        // removed group has lost its link to the zone.
        Assert.Equal(("", "", ""), (group.data.spawnObjectId, action.data.targetId, Document.stages[0].data.objective.targetId));
        _mode.RollCommand();
        _mode.RollCommand();
        // Undo runs in reverse: the group returns first with the two links to it, then the zone
        // with the group's link.
        Assert.Equal((zone.objectId, group.groupId, group.groupId), (group.data.spawnObjectId, action.data.targetId, Document.stages[0].data.objective.targetId));
    }

    /// <summary>Executes a random command. Returns false if nothing has changed.</summary>
    private bool Edit(Rand rand)
    {
        CampaignDocument document = Document;
        // The upper bound is exclusive, so the numbers are 0 to 13 and the last arm stands for 13.
        // An arm gives null when there is nothing to pick, such as removing a group from an empty
        // list. Some vehicle lists name the same vehicle twice, so that repeated entries must
        // survive undo and redo as well.
        HistoricalCampaignBaseCommand? command = rand.Range(0, 14) switch
        {
            0 => new CampaignAddSceneObjectCommand(document, CampaignDocumentUtility.CreateSceneObject((CampaignSceneObjectType)rand.Range(0, 3), "Place")),
            1 => Pick(document.sceneObjects) is { } place ? new CampaignRemoveSceneObjectCommand(document, place) : null,
            2 => new CampaignAddReinforcementCommand(document, CampaignDocumentUtility.CreateReinforcement("Group")),
            3 => Pick(document.reinforcements) is { } group ? new CampaignRemoveReinforcementCommand(document, group) : null,
            4 => new CampaignAddStageCommand(document, CampaignDocumentUtility.CreateStage(document.stages.Count + 1)),
            5 => Pick(document.stages) is { } stage ? new CampaignRemoveStageCommand(document, stage) : null,
            6 => Pick(document.stages) is { } stage ? new CampaignAddActionCommand(stage.startActions, CampaignDocumentUtility.CreateAction((CampaignStageActionType)rand.Range(0, 2))) : null,
            7 => Pick(document.stages) is { startActions: [_, ..] actions } ? new CampaignRemoveActionCommand(actions, Pick(actions)!) : null,
            8 => Pick(document.reinforcements) is { } group ? new CampaignAddVehiclesCommand(group, ["a", "b", "a", rand.Chance(0.5f) ? "c" : "b"]) : null,
            9 => Pick(document.reinforcements) is { vehicles: [_, ..] vehicles } group ? new CampaignRemoveVehicleCommand(group, Pick(vehicles)!) : null,
            10 => new CampaignAddInitialVehiclesCommand(Forces, ["a", "a"], TeamManager.Team.blue),
            11 => Pick(Forces) is { } vehicle ? new CampaignRemoveInitialVehicleCommand(Forces, vehicle) : null,
            12 => Pick(document.reinforcements) is { } group
                ? Change(new CampaignReinforcementEditCommand(group), () => group.data.spawnObjectId = Pick(document.sceneObjects)?.objectId ?? "")
                : null,
            _ => Pick(document.stages) is { } stage
                ? Change(new CampaignStageEditCommand(stage), () => (stage.data.objective.objectiveType, stage.data.objective.targetId) = rand.Chance(0.5f)
                    ? (CampaignObjectiveType.DestroyReinforcement, Pick(document.reinforcements)?.groupId ?? "")
                    : (CampaignObjectiveType.ReachArea, Pick(document.sceneObjects)?.objectId ?? ""))
                : null
        };
        // && binds before ||, so this stops on a missing command or on a field edit whose values
        // came out the same, such as picking the zone that was already set.
        if (command is null || command is CampaignFieldEditCommand edit && !edit.HasChanged())
            return false;

        _mode.ExecuteCommand(command);
        return true;

        T? Pick<T>(List<T> list) where T : class => list.Count == 0 ? null : list[rand.Range(0, list.Count)];
    }

    /// <summary>
    /// The command is built before this method runs, so it sees the object as it was. The change
    /// comes next, and CaptureResult must follow it to see the new values. By the time the command
    /// is executed, the object already holds them.
    /// </summary>
    private static CampaignFieldEditCommand Change(CampaignFieldEditCommand command, Action change)
    {
        change();
        command.CaptureResult();
        return command;
    }
}

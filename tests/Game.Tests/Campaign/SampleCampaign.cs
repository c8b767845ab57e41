/*
 * Builds a campaign of four stages in code, for tests that need one with known contents. The
 * constructor makes the places and the group first, because the stages and actions refer to them
 * by id, and then adds the stages in the order in which they are played. The pieces remain
 * reachable through the properties, so a test can change them before it uses Document. Positions
 * are not set until PutOn is called.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Tests.Campaign;

/// <summary>
/// Red reaches an area, captures a point, destroys a group that arrives then, and at last the enemies that were there from the start.
/// </summary>
internal sealed class SampleCampaign
{
    /// <summary>Depth in metres at which the area, which is 20 m high, and the point are buried.</summary>
    public const float Depth = 15;

    public SampleCampaign()
    {
        // Document has its value already, since property initialisers run before the constructor's
        // body; Place relies on that.
        Zone = Place(CampaignSceneObjectType.SpawnZone);
        Area = Place(CampaignSceneObjectType.TriggerArea);
        Point = Place(CampaignSceneObjectType.ObjectivePoint);
        // The second 20 is the height that the summary of Depth mentions, so the two must change
        // together.
        Area.data.scale = new SerializeVector3(20, 20, 20);

        Group = CampaignDocumentUtility.CreateReinforcement("Group");
        (Group.data.ownerTeam, Group.data.spawnObjectId) = (TeamManager.Team.blue, Zone.objectId);
        Group.vehicles.Add(CampaignDocumentUtility.CreateVehicle("is3"));
        // One entry with a count of 6 stands for six vehicles.
        Group.vehicles[0].count = 6;
        Document.reinforcements.Add(Group);

        // Removes whatever stages the new document has, so that AddStage counts from 1 and
        // Stages[0] is the first one added below.
        Document.stages.Clear();
        AddStage(CampaignObjectiveType.ReachArea, Area.objectId);
        AddStage(CampaignObjectiveType.CapturePoint, Point.objectId);
        AddStage(CampaignObjectiveType.DestroyReinforcement, Group.groupId);
        // This objective needs no target, hence the empty id. Victory replaces the NextStage that
        // AddStage has set, and so makes this stage the end.
        AddStage(CampaignObjectiveType.EliminateEnemyInitialForces, "").data.completionType = CampaignStageCompletionType.Victory;
        Stages[0].startActions.Add(Message("Reach the area"));
        Stages[0].completedActions.Add(Message("Reached"));
        Stages[1].startActions.Add(Message("Take the point"));
        // The group arrives only when the third stage starts, which is the stage that asks for its
        // destruction. Action and objective must name the same groupId.
        CampaignStageActionDefinition arrival = CampaignDocumentUtility.CreateAction(CampaignStageActionType.SpawnReinforcement);
        arrival.data.targetId = Group.groupId;
        Stages[2].startActions.Add(arrival);
    }

    public CampaignDocument Document { get; } = CampaignDocumentUtility.Create("Sample");
    public CampaignSceneObjectDefinition Zone { get; }
    public CampaignSceneObjectDefinition Area { get; }
    public CampaignSceneObjectDefinition Point { get; }
    public CampaignForceGroupDefinition Group { get; }
    public List<CampaignStageDefinition> Stages => Document.stages;

    /// <summary>Buries the area and the point, as if the ground had been raised since they were placed.</summary>
    public void PutOn(Vector3 zone, Vector3 area, Vector3 point) => (Zone.data.position, Area.data.position, Point.data.position) =
        (new SerializeVector3(zone), new SerializeVector3(area - Vector3.UnitY * Depth), new SerializeVector3(point - Vector3.UnitY * Depth));

    private static CampaignStageActionDefinition Message(string text)
    {
        CampaignStageActionDefinition action = CampaignDocumentUtility.CreateAction(CampaignStageActionType.ShowMessage);
        action.data.message = text;
        return action;
    }

    private CampaignSceneObjectDefinition Place(CampaignSceneObjectType type)
    {
        CampaignSceneObjectDefinition place = CampaignDocumentUtility.CreateSceneObject(type, type.ToString());
        Document.sceneObjects.Add(place);
        return place;
    }

    private CampaignStageDefinition AddStage(CampaignObjectiveType objective, string target)
    {
        // The number is taken before the stage is added: with no stages yet it is 1, with three it
        // is 4.
        CampaignStageDefinition stage = CampaignDocumentUtility.CreateStage(Stages.Count + 1);
        (stage.data.objective.objectiveType, stage.data.objective.targetId) = (objective, target);
        stage.data.completionType = CampaignStageCompletionType.NextStage;
        Stages.Add(stage);
        return stage;
    }
}

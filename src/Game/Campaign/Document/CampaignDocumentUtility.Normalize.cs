/*
 * Brings a campaign into a state that the editor can work with: unique IDs, defined enum values,
 * sizes and counts in range, and at least one stage. The public method walks through groups, scene
 * objects and stages, and passes one set of used IDs to the overloads for the parts. IDs are
 * therefore unique across all kinds of parts, and the order of the walk decides which part keeps a
 * duplicate. Clone runs this on its copy, so the source stays unchanged.
 */
namespace Vantrel.Core.GameMode.Campaign;

// Repairs a campaign. References to missing parts stay, since the validation before the battle reports them.
public static partial class CampaignDocumentUtility
{
    private const string CampaignPrefix = "campaign", SceneObjectPrefix = "scene", ReinforcementPrefix = "reinforcement", VehiclePrefix = "vehicle";
    private const string StagePrefix = "stage", ObjectivePrefix = "objective", ActionPrefix = "action";
    private const float MinRadius = 1;

    /// <summary>Repairs all parts. If two have the same ID, the first one keeps it.</summary>
    public static void Normalize(CampaignDocument? document)
    {
        if (document is null)
            return;

        // Only sets the number and converts nothing, which is why FromHistoricalPreset compares
        // the version before it clones.
        document.schemaVersion = CampaignDocument.CurrentSchemaVersion;
        var usedIds = new HashSet<string>(StringComparer.Ordinal);
        EnsureId(ref document.campaignId, CampaignPrefix, usedIds);
        foreach (CampaignForceGroupDefinition group in document.reinforcements)
            Normalize(group, usedIds);

        // Removed before IDs are assigned, so that dropped objects do not reserve any.
        document.sceneObjects.RemoveAll(static place => !Enum.IsDefined(place.objectType));
        foreach (CampaignSceneObjectDefinition sceneObject in document.sceneObjects)
            Normalize(sceneObject, usedIds);

        // Added before the loop, so the new stage's IDs are registered as well.
        if (document.stages.Count == 0)
            document.stages.Add(CreateStage(1));
        foreach (CampaignStageDefinition stage in document.stages)
            Normalize(stage, usedIds);
    }

    /// <summary>Creates a new ID if the part has none, or if the ID is in use.</summary>
    public static void EnsureId(ref string id, string prefix, HashSet<string> usedIds)
    {
        // If two parts have the ID "scene-a", the second gets "scene-" and a new GUID. References
        // to "scene-a" then mean the first.
        if (string.IsNullOrWhiteSpace(id) || usedIds.Contains(id))
            id = CreateId(prefix);
        usedIds.Add(id);
    }

    private static void Normalize(CampaignForceGroupDefinition group, HashSet<string> usedIds)
    {
        EnsureId(ref group.groupId, ReinforcementPrefix, usedIds);
        foreach (CampaignVehicleDefinition vehicle in group.vehicles)
        {
            EnsureId(ref vehicle.entryId, VehiclePrefix, usedIds);
            // A count of 0 becomes 1, and 250 becomes 100.
            vehicle.count = ClampCount(vehicle.count);
        }
    }

    private static void Normalize(CampaignSceneObjectDefinition sceneObject, HashSet<string> usedIds)
    {
        EnsureId(ref sceneObject.objectId, SceneObjectPrefix, usedIds);
        if (!Enum.IsDefined(sceneObject.data.areaShape))
            sceneObject.data.areaShape = CampaignAreaShape.Box;
        if (sceneObject.data.scale.isZero())
            sceneObject.data.scale = SerializeVector3.One;
        // Negative sizes lose their sign: (-2, 1, 3) becomes (2, 1, 3).
        sceneObject.data.scale = new SerializeVector3(Vector3.Abs(sceneObject.data.scale.ToVector3()));
        // Applies to every type of scene object: 0.4 becomes 1, while 5 stays.
        sceneObject.data.radius = MathF.Max(sceneObject.data.radius, MinRadius);
    }

    private static void Normalize(CampaignStageDefinition stage, HashSet<string> usedIds)
    {
        EnsureId(ref stage.stageId, StagePrefix, usedIds);
        // The fallbacks for objective and completion type are the values that CreateStage uses.
        if (!Enum.IsDefined(stage.data.objective.objectiveType))
            stage.data.objective.objectiveType = CampaignObjectiveType.EliminateEnemyInitialForces;
        if (!Enum.IsDefined(stage.data.completionType))
            stage.data.completionType = CampaignStageCompletionType.Victory;
        EnsureId(ref stage.data.objective.objectiveId, ObjectivePrefix, usedIds);
        Normalize(stage.startActions, usedIds);
        Normalize(stage.completedActions, usedIds);
    }

    private static void Normalize(List<CampaignStageActionDefinition> actions, HashSet<string> usedIds)
    {
        actions.RemoveAll(static action => !Enum.IsDefined(action.data.actionType));
        foreach (CampaignStageActionDefinition action in actions)
            EnsureId(ref action.actionId, ActionPrefix, usedIds);
    }
}

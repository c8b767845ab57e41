namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Creates, finds and copies campaigns and their parts.</summary>
public static partial class CampaignDocumentUtility
{
    /// <summary>Maximum number of vehicles in one entry, so that a typing error does not freeze the game.</summary>
    public const int MaxVehicles = 100;

    private const float DefaultRadius = 5, MinAreaSize = 0.1f;

    public static int ClampCount(int count) => Math.Clamp(count, 1, MaxVehicles);

    public static SerializeVector3 ClampAreaSize(Vector3 size) => new(Vector3.Max(size, new Vector3(MinAreaSize)));

    public static string CreateId(string prefix) => $"{prefix}-{Guid.NewGuid():N}";

    /// <summary>Creates a campaign with one stage, whose objective is to destroy the enemy's initial forces.</summary>
    public static CampaignDocument Create(string? displayName) => new()
    {
        campaignId = CreateId(CampaignPrefix),
        displayName = string.IsNullOrWhiteSpace(displayName) ? LocalizationManager.Get("CampaignNewName") : displayName,
        stages = [CreateStage(1)]
    };

    /// <param name="index">Number in the stage's name, from 1.</param>
    public static CampaignStageDefinition CreateStage(int index) => new()
    {
        stageId = CreateId(StagePrefix),
        data = new CampaignStageData
        {
            displayName = LocalizationManager.Format("CampaignStageFmt", index),
            enabled = true,
            completionType = CampaignStageCompletionType.Victory,
            objective = new CampaignObjectiveData
            {
                objectiveId = CreateId(ObjectivePrefix),
                objectiveType = CampaignObjectiveType.EliminateEnemyInitialForces,
                ownerTeam = TeamManager.Team.red
            }
        }
    };

    public static CampaignSceneObjectDefinition CreateSceneObject(CampaignSceneObjectType objectType, string displayName) => new()
    {
        objectId = CreateId(SceneObjectPrefix),
        objectType = objectType,
        data = new CampaignSceneObjectData
        {
            displayName = displayName,
            enabled = true,
            ownerTeam = TeamManager.Team.none,
            scale = SerializeVector3.One,
            radius = DefaultRadius
        }
    };

    public static CampaignForceGroupDefinition CreateReinforcement(string displayName) => new()
    {
        groupId = CreateId(ReinforcementPrefix),
        data = new CampaignForceGroupData { displayName = displayName, ownerTeam = TeamManager.Team.red }
    };

    public static CampaignStageActionDefinition CreateAction(CampaignStageActionType actionType) => new()
    {
        actionId = CreateId(ActionPrefix),
        data = new CampaignActionData { actionType = actionType }
    };

    public static CampaignVehicleDefinition CreateVehicle(string vehicleGuid) => new() { entryId = CreateId(VehiclePrefix), vehicleGuid = vehicleGuid };

    /// <summary>
    /// A copy of the preset's campaign for editing. A campaign of another version cannot be read, and is replaced by a new one.
    /// </summary>
    public static CampaignDocument FromHistoricalPreset(CommonData.HistoricalPreset? preset) =>
        preset?.campaign is { schemaVersion: CampaignDocument.CurrentSchemaVersion } campaign ? Clone(campaign) : Create(preset?.presetName);

    /// <summary>True if the campaign is still as empty as a new one, whatever the names of campaign and stage.</summary>
    public static bool IsDefaultDocument(CampaignDocument? document) => document is null ||
        document is { sceneObjects.Count: 0, reinforcements.Count: 0, stages: [{ startActions.Count: 0, completedActions.Count: 0 } stage] } &&
        stage.data is
        {
            enabled: true,
            completionType: CampaignStageCompletionType.Victory,
            objective.objectiveType: CampaignObjectiveType.EliminateEnemyInitialForces
        };

    /// <summary>Copies and repairs a campaign. Valid IDs stay the same. Null gives a new campaign.</summary>
    public static CampaignDocument Clone(CampaignDocument? document)
    {
        if (document is null)
            return Create(null);

        CampaignDocument copy = IOHelper.DeepCopyByJson(document);
        Normalize(copy);
        return copy;
    }

    public static CampaignSceneObjectDefinition? FindSceneObject(CampaignDocument? document, string? objectId) =>
        string.IsNullOrEmpty(objectId) ? null : document?.sceneObjects.Find(place => place.objectId == objectId);

    public static CampaignForceGroupDefinition? FindReinforcement(CampaignDocument? document, string? groupId) =>
        string.IsNullOrEmpty(groupId) ? null : document?.reinforcements.Find(group => group.groupId == groupId);

    /// <summary>Finds a number for a new item, such that the name made from the number is not in use yet.</summary>
    public static int FreeNumber(IEnumerable<string> names, Func<int, string> nameOf)
    {
        string[] taken = [.. names];
        int number = taken.Length + 1;
        while (taken.Contains(nameOf(number)))
            number++;
        return number;
    }
}

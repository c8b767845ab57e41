namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Makes the parts of campaigns, finds and copies them.</summary>
public static partial class CampaignDocumentUtility
{
    /// <summary>More vehicles of one entry than a battle can bear. A slip of the keyboard must not freeze the game.</summary>
    public const int MaxVehicles = 100;

    private const float DefaultRadius = 5, MinAreaSize = 0.1f;

    public static int ClampCount(int count) => Math.Clamp(count, 1, MaxVehicles);

    public static SerializeVector3 ClampAreaSize(Vector3 size) => new(Vector3.Max(size, new Vector3(MinAreaSize)));

    public static string CreateId(string prefix) => $"{prefix}-{Guid.NewGuid():N}";

    /// <summary>A campaign with one stage: destroy the enemy's first forces.</summary>
    public static CampaignDocument Create(string? displayName) => new()
    {
        campaignId = CreateId(CampaignPrefix),
        displayName = string.IsNullOrWhiteSpace(displayName) ? LocalizationManager.Get("CampaignNewName") : displayName,
        stages = [CreateStage(1)]
    };

    /// <param name="index">Counted from 1, for its name.</param>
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

    /// <summary>A copy of the preset's campaign to edit. A campaign of another version is not understood, and a new one takes its place.</summary>
    public static CampaignDocument FromHistoricalPreset(CommonData.HistoricalPreset? preset) =>
        preset?.campaign is { schemaVersion: CampaignDocument.CurrentSchemaVersion } campaign ? Clone(campaign) : Create(preset?.presetName);

    /// <summary>Whether nothing has been made of the campaign yet. Names do not count.</summary>
    public static bool IsDefaultDocument(CampaignDocument? document) => document is null ||
        document is { sceneObjects.Count: 0, reinforcements.Count: 0, stages: [{ startActions.Count: 0, completedActions.Count: 0 } stage] } &&
        stage.data is
        {
            enabled: true,
            completionType: CampaignStageCompletionType.Victory,
            objective.objectiveType: CampaignObjectiveType.EliminateEnemyInitialForces
        };

    /// <summary>A sound copy with the same ids; a new campaign in place of none.</summary>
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

    /// <summary>The number of the next one, so that its name differs from all that there are.</summary>
    public static int FreeNumber(IEnumerable<string> names, Func<int, string> nameOf)
    {
        string[] taken = [.. names];
        int number = taken.Length + 1;
        while (taken.Contains(nameOf(number)))
            number++;
        return number;
    }
}

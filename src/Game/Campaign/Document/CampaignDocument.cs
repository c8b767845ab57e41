namespace Vantrel.Core.GameMode.Campaign;

/// <summary>
/// A campaign as written by its author: scene objects, reinforcement groups, and stages that are played in order. Its
/// parts refer to each other by IDs; an empty ID means none. Names and order are those in the profile file.
/// </summary>
public sealed class CampaignDocument
{
    public const int CurrentSchemaVersion = 4;

    public int schemaVersion = CurrentSchemaVersion;
    public string campaignId = "";
    public string displayName = "";

    /// <summary>GUID or name of the map on which the campaign is played, and the season of that map.</summary>
    public string mapGuid = "";
    public MapData.Season season;

    public List<CampaignForceGroupDefinition> reinforcements = [];
    public List<CampaignSceneObjectDefinition> sceneObjects = [];
    public List<CampaignStageDefinition> stages = [];
}

/// <summary>A part of a campaign whose data an editor can read, and restore on undo.</summary>
public interface ICampaignDataOwner<TData> where TData : struct
{
    TData Data { get; set; }
}

/// <summary>A zone, trigger area or objective point on the map.</summary>
public sealed class CampaignSceneObjectDefinition : ICampaignDataOwner<CampaignSceneObjectData>
{
    public string objectId = "";
    public CampaignSceneObjectType objectType;
    public CampaignSceneObjectData data = new();

    public CampaignSceneObjectData Data { get => data; set => data = value; }
}

/// <summary>A group of vehicles that an action spawns.</summary>
public sealed class CampaignForceGroupDefinition : ICampaignDataOwner<CampaignForceGroupData>
{
    public string groupId = "";
    public CampaignForceGroupData data = new();
    public List<CampaignVehicleDefinition> vehicles = [];

    public CampaignForceGroupData Data { get => data; set => data = value; }
}

public sealed class CampaignVehicleDefinition
{
    public string entryId = "";

    /// <summary>Load GUID of the vehicle.</summary>
    public string vehicleGuid = "";
    public int count = 1;
}

/// <summary>A step of the campaign, with one objective.</summary>
public sealed class CampaignStageDefinition : ICampaignDataOwner<CampaignStageData>
{
    public string stageId = "";
    public CampaignStageData data = new();
    public List<CampaignStageActionDefinition> startActions = [];
    public List<CampaignStageActionDefinition> completedActions = [];

    public CampaignStageData Data { get => data; set => data = value; }
}

public sealed class CampaignStageActionDefinition : ICampaignDataOwner<CampaignActionData>
{
    public string actionId = "";
    public CampaignActionData data = new();

    public CampaignActionData Data { get => data; set => data = value; }
}

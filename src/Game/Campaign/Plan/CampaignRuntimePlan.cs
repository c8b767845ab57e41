namespace Vantrel.Core.GameMode.Campaign;

/// <summary>A campaign compiled for play. Parts refer to each other by index, and all references are valid.</summary>
public sealed record CampaignRuntimePlan(CampaignSceneObjectPlan[] SceneObjects, CampaignForcePlan[] Reinforcements, CampaignStagePlan[] Stages);

public sealed record CampaignSceneObjectPlan(int Index, string ObjectId, CampaignSceneObjectType ObjectType, CampaignSceneObjectData Data);

/// <param name="Index">Index of the group in the plan.</param>
/// <param name="GroupId">ID of the group in the document.</param>
/// <param name="Data">Name and team of the group.</param>
/// <param name="SpawnObjectIndex">Index of the group's spawn zone.</param>
/// <param name="Vehicles">Vehicles of the group.</param>
public sealed record CampaignForcePlan(int Index, string GroupId, CampaignForceGroupData Data, int SpawnObjectIndex, CampaignVehiclePlan[] Vehicles);

public readonly record struct CampaignVehiclePlan(VehicleInfo VehicleInfo, int Count);

/// <param name="StageId">ID of the stage in the document.</param>
/// <param name="StartActions">Actions at the start of the stage.</param>
/// <param name="Objective">The objective that ends the stage.</param>
/// <param name="CompletedActions">Actions at the end of the stage.</param>
/// <param name="CompletionType">What follows after the stage.</param>
/// <param name="NextStageIndex">Index of the next stage; -1 if the campaign ends.</param>
public sealed record CampaignStagePlan(
    string StageId, CampaignActionPlan[] StartActions, CampaignObjectivePlan Objective, CampaignActionPlan[] CompletedActions,
    CampaignStageCompletionType CompletionType, int NextStageIndex);

/// <param name="ObjectiveType">What has to be done.</param>
/// <param name="TargetIndex">Index of the scene object or group, or -1.</param>
/// <param name="OwnerTeam">The team that has to reach the area or capture the point.</param>
public readonly record struct CampaignObjectivePlan(CampaignObjectiveType ObjectiveType, int TargetIndex, TeamManager.Team OwnerTeam);

/// <param name="ActionType">What happens.</param>
/// <param name="TargetIndex">Index of the spawned group, or -1.</param>
/// <param name="Message">What the player reads.</param>
public readonly record struct CampaignActionPlan(CampaignStageActionType ActionType, int TargetIndex, string Message);

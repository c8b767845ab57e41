namespace Vantrel.Core.GameMode.Campaign;

/// <summary>A campaign as it is played: its parts refer to each other by their places in these lists, and every reference leads somewhere.</summary>
public sealed record CampaignRuntimePlan(CampaignSceneObjectPlan[] SceneObjects, CampaignForcePlan[] Reinforcements, CampaignStagePlan[] Stages);

public sealed record CampaignSceneObjectPlan(int Index, string ObjectId, CampaignSceneObjectType ObjectType, CampaignSceneObjectData Data);

/// <param name="Index">Its place among the reinforcements.</param>
/// <param name="GroupId">Its id in the document.</param>
/// <param name="Data">Its name and team.</param>
/// <param name="SpawnObjectIndex">The zone in which it arrives.</param>
/// <param name="Vehicles">What arrives.</param>
public sealed record CampaignForcePlan(int Index, string GroupId, CampaignForceGroupData Data, int SpawnObjectIndex, CampaignVehiclePlan[] Vehicles);

public readonly record struct CampaignVehiclePlan(VehicleInfo VehicleInfo, int Count);

/// <param name="StageId">Its id in the document.</param>
/// <param name="StartActions">What happens as it begins.</param>
/// <param name="Objective">What ends it.</param>
/// <param name="CompletedActions">What happens then.</param>
/// <param name="CompletionType">Whether the campaign goes on.</param>
/// <param name="NextStageIndex">With which stage; -1 if it ends.</param>
public sealed record CampaignStagePlan(
    string StageId, CampaignActionPlan[] StartActions, CampaignObjectivePlan Objective, CampaignActionPlan[] CompletedActions,
    CampaignStageCompletionType CompletionType, int NextStageIndex);

/// <param name="ObjectiveType">What has to be done.</param>
/// <param name="TargetIndex">The place or the group that it is about, or -1.</param>
/// <param name="OwnerTeam">Who has to do it.</param>
public readonly record struct CampaignObjectivePlan(CampaignObjectiveType ObjectiveType, int TargetIndex, TeamManager.Team OwnerTeam);

/// <param name="ActionType">What happens.</param>
/// <param name="TargetIndex">The group that arrives, or -1.</param>
/// <param name="Message">What the player reads.</param>
public readonly record struct CampaignActionPlan(CampaignStageActionType ActionType, int TargetIndex, string Message);

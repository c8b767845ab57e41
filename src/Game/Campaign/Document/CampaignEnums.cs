/*
 * Kinds of campaign parts; Normalize drops scene objects and actions of undefined type, and gives
 * undefined area shapes, objectives and completion types a default.
 */
namespace Vantrel.Core.GameMode.Campaign;

public enum CampaignSceneObjectType { SpawnZone = 0, TriggerArea = 1, ObjectivePoint = 2 }

public enum CampaignAreaShape { Box = 0, Sphere = 1, Cylinder = 2 }

public enum CampaignObjectiveType { ReachArea = 0, CapturePoint = 1, DestroyReinforcement = 2, EliminateEnemyInitialForces = 3 }

public enum CampaignStageActionType { SpawnReinforcement = 0, ShowMessage = 1 }

public enum CampaignStageCompletionType { NextStage = 0, Victory = 1, Defeat = 2 }

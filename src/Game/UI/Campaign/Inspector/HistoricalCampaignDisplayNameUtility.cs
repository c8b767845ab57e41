/*
 * Turns campaign enum values into translated text, using each value as an index into an array of
 * localization keys. The values must therefore run from zero without gaps, and a new one needs its
 * key at the same position: a missing key throws IndexOutOfRangeException, and a misplaced one
 * gives another value's name.
 */
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Translated names for the enums of a campaign. Each list is in the order of the enum's values.</summary>
public static class HistoricalCampaignDisplayNameUtility
{
    private static readonly string[] SceneObjectKeys = ["CampaignSpawnZone", "CampaignTriggerArea", "CampaignObjectivePoint"];
    private static readonly string[] ObjectiveKeys = ["CampaignObjectiveReachArea", "CampaignObjectiveCapturePoint", "CampaignObjectiveDestroy", "CampaignObjectiveEliminate"];
    private static readonly string[] CompletionKeys = ["CampaignNextStage", "Victory", "Defeat"];
    private static readonly string[] AreaShapeKeys = ["ShapeBox", "ShapeSphere", "ShapeCylinder"];
    private static readonly string[] ActionKeys = ["CampaignActionSpawn", "CampaignActionMessage"];

    public static string GetSceneObjectName(CampaignSceneObjectType type) => LocalizationManager.Get(SceneObjectKeys[(int)type]);
    public static string GetObjectiveName(CampaignObjectiveType type) => LocalizationManager.Get(ObjectiveKeys[(int)type]);
    public static string GetActionName(CampaignStageActionType type) => LocalizationManager.Get(ActionKeys[(int)type]);

    /// <summary>
    /// The results keep the order of the keys, so index 1 here is the name for capturing a point.
    /// Texts are looked up on each call and follow the language of that moment.
    /// </summary>
    public static string[] GetObjectiveNames() => Array.ConvertAll(ObjectiveKeys, LocalizationManager.Get);
    public static string[] GetCompletionNames() => Array.ConvertAll(CompletionKeys, LocalizationManager.Get);
    public static string[] GetAreaShapeNames() => Array.ConvertAll(AreaShapeKeys, LocalizationManager.Get);
}

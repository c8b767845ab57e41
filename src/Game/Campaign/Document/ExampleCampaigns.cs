using HistoricalPreset = Vantrel.Core.CommonData.HistoricalPreset;

namespace Vantrel.Core.GameMode.Campaign;

/// <summary>The campaigns that come with the game. They are written like saved ones, with keys in place of texts.</summary>
public static class ExampleCampaigns
{
    public static string Folder => Path.Combine(GamePaths.GameData, "data", "Campaigns");

    /// <summary>In the player's language.</summary>
    public static List<HistoricalPreset> Load()
    {
        var presets = new List<HistoricalPreset>();
        foreach (string file in (Directory.Exists(Folder) ? Directory.GetFiles(Folder, "*.json") : []).Order(StringComparer.Ordinal))
        {
            try
            {
                presets.Add(Translate(RecordJson.Read<HistoricalPreset>(File.ReadAllText(file))));
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException or BadDataException)
            {
                GameLog.Error(LogModule.GameMode, $"{file} holds no campaign: {e.Message}");
            }
        }

        return presets;
    }

    public static HistoricalPreset Translate(HistoricalPreset preset)
    {
        CampaignDocument campaign = preset.campaign;
        preset.presetName = campaign.displayName = LocalizationManager.Get(preset.presetName);
        campaign.sceneObjects.ForEach(static place => place.data.displayName = LocalizationManager.Get(place.data.displayName));
        campaign.reinforcements.ForEach(static group => group.data.displayName = LocalizationManager.Get(group.data.displayName));
        foreach (CampaignStageDefinition stage in campaign.stages)
        {
            stage.data.displayName = LocalizationManager.Get(stage.data.displayName);
            foreach (CampaignStageActionDefinition action in stage.startActions.Concat(stage.completedActions).Where(static action => action.data.message.Length > 0))
                action.data.message = LocalizationManager.Get(action.data.message);
        }

        return preset;
    }
}

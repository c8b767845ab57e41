using HistoricalPreset = Vantrel.Core.CommonData.HistoricalPreset;

namespace Vantrel.Core.GameMode.Campaign;

/// <summary>
/// The campaigns included in the game. Their files contain text keys instead of texts.
/// </summary>
public static class ExampleCampaigns
{
    public static string Folder => Path.Combine(GamePaths.GameData, "data", "Campaigns");

    /// <summary>Loads the campaigns in the player's language.</summary>
    public static List<HistoricalPreset> Load()
    {
        var presets = new List<HistoricalPreset>();
        foreach (string file in (Directory.Exists(Folder) ? Directory.GetFiles(Folder, "*.json") : []).Order(StringComparer.Ordinal))
        {
            try
            {
                presets.Add(Read(File.ReadAllText(file)));
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException or BadDataException)
            {
                GameLog.Error(LogModule.GameMode, $"{file} holds no campaign: {e.Message}");
            }
        }

        return presets;
    }

    /// <summary>Reads a campaign that contains text keys, and replaces these by texts in the player's language.</summary>
    public static HistoricalPreset Read(string json)
    {
        HistoricalPreset preset = RecordJson.Read<HistoricalPreset>(json);
        var keys = new HashSet<string>();
        TranslateTexts(preset, text =>
        {
            keys.Add(text);
            return text;
        });
        preset.givenTexts = [.. keys.Select(static key => new HistoricalPreset.GivenText { key = key, text = key })];
        Translate(preset);
        return preset;
    }

    /// <summary>Translates the game's texts in a campaign into the player's present language, unless the player has changed them.</summary>
    public static void Translate(HistoricalPreset preset)
    {
        if (preset.givenTexts is not { } given || given.TrueForAll(static one => one.text == LocalizationManager.Get(one.key)))
            return;

        TranslateTexts(preset, text => given.Find(one => one.text == text) is { } own ? LocalizationManager.Get(own.key) : text);
        given.ForEach(static one => one.text = LocalizationManager.Get(one.key));
    }

    private static void TranslateTexts(HistoricalPreset preset, Func<string, string> write)
    {
        CampaignDocument campaign = preset.campaign;
        (preset.presetName, campaign.displayName) = (write(preset.presetName), write(campaign.displayName));
        campaign.sceneObjects.ForEach(place => place.data.displayName = write(place.data.displayName));
        campaign.reinforcements.ForEach(group => group.data.displayName = write(group.data.displayName));
        foreach (CampaignStageDefinition stage in campaign.stages)
        {
            stage.data.displayName = write(stage.data.displayName);
            foreach (CampaignStageActionDefinition action in stage.startActions.Concat(stage.completedActions))
                action.data.message = write(action.data.message);
        }
    }
}

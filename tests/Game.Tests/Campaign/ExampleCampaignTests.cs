using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.Campaign;

public sealed class ExampleCampaignTests : IDisposable
{
    public ExampleCampaignTests() => GamePaths.Configure(["--home", TestHome.NewFolder()]);

    private static List<CommonData.HistoricalPreset> Saved => CommonDataManager.Instance.GetHistoricalPresets();

    public void Dispose() => GamePaths.Configure(["--home", TestHome.Folder]);

    [Fact]
    public void It_waits_in_every_new_profile_and_stays_away_once_it_is_deleted()
    {
        using (var field = new Battlefield())
        {
            // What others save before the player looks does not count as a look.
            CommonDataManager.Instance.SetEnterTutorial();
            field.Game.Run(0.1f);
        }

        using (var field = new Battlefield())
        {
            LocalizationManager.ChangeLanguage(ELangOption.de);
            CommonData.HistoricalPreset preset = Assert.Single(Saved);
            Assert.Equal(("Der Weg zum Meer", "Der Weg zum Meer"), (preset.presetName, preset.campaign.displayName));

            var mode = new HistoricalGameMode();
            mode.LoadPreset(preset);
            Assert.Empty(CampaignCompiler.Compile(mode.CurCampaign.Get(), mode.CanEnterPlayerMode()).Validation.Issues);
            Assert.NotNull(MapDataManager.Instance.GetMapDataByGuid(preset.campaign.mapGuid));
            mode.DeletePreset(preset);
            field.Game.Run(0.1f);
            Assert.Empty(field.Game.Errors);
        }

        using (new Battlefield())
            Assert.Empty(Saved);
    }

    /// <summary>A message stands for two seconds.</summary>
    [Fact]
    public void Its_messages_are_short_in_every_language()
    {
        const int mostWords = 8;
        using var field = new Battlefield();
        foreach (ELangOption language in Enum.GetValues<ELangOption>())
        {
            LocalizationManager.ChangeLanguage(language);
            CampaignDocument campaign = ExampleCampaigns.Load().Single().campaign;
            string[] messages = [.. campaign.stages.SelectMany(static stage => stage.startActions.Concat(stage.completedActions)).Select(static action => action.data.message).Where(static text => text.Length > 0)];
            Assert.All(messages, message => Assert.True(message.Split(' ').Length is > 0 and <= mostWords && !message.StartsWith("Road"), $"{language}: {message}"));
            Assert.All(campaign.stages, static stage => Assert.False(stage.data.displayName.StartsWith("Road")));
        }
    }
}

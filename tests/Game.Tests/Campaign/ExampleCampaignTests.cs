/*
 * Plays the part of a player who meets the campaign that a new profile contains: finds it among
 * the presets, edits, deletes and plays it, and reads its messages. Each test starts games through
 * Battlefield and reads the presets through Saved, which asks the running manager again on each
 * use. The constructor gives the profile a home folder before the first game starts, and Dispose
 * returns to the common one. Games started one after another within a test share that folder, so
 * what one has saved is what the next one finds.
 */
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Campaign;

public sealed class ExampleCampaignTests : IDisposable
{
    /// <summary>
    /// xUnit makes one instance per test, so this runs before each of them, and must do so before a
    /// game reads the profile.
    /// </summary>
    public ExampleCampaignTests() => GamePaths.Configure(["--home", TestHome.NewFolder()]);

    private static List<CommonData.HistoricalPreset> Saved => CommonDataManager.Instance.GetHistoricalPresets();

    /// <summary>
    /// GamePaths is static, so this test's folder would otherwise stay in force for the test
    /// classes that follow.
    /// </summary>
    public void Dispose() => GamePaths.Configure(["--home", TestHome.Folder]);

    [Fact]
    public void It_waits_in_every_new_profile_and_stays_away_once_it_is_deleted()
    {
        // The block ends this game, so the next one can know the campaign only from what was
        // stored in the home folder.
        using (var field = new Battlefield())
        {
            // Other code saves the profile before the player has seen the campaign, which must be there all the same.
            CommonDataManager.Instance.SetEnterTutorial();
            field.Game.Run(0.1f);
        }

        using (var field = new Battlefield())
        {
            // The language is set before the names are read, because the expected ones are German.
            LocalizationManager.ChangeLanguage(ELangOption.de);
            // Single fails on two presets as well as on none, so the second start may not add
            // another copy.
            CommonData.HistoricalPreset preset = Assert.Single(Saved);
            Assert.Equal(("Der Weg zum Meer", "Der Weg zum Meer"), (preset.presetName, preset.campaign.displayName));

            // The campaign's texts follow the language, except for those that the player has written.
            string last = preset.campaign.stages[^1].data.displayName;
            // The first stage stands for text that the player has written, the last for text left
            // alone. After the change to French the first must still be "Meins" and the last must
            // differ; back in German, the last must be exactly what it was.
            preset.campaign.stages[0].data.displayName = "Meins";
            LocalizationManager.ChangeLanguage(ELangOption.fr);
            Assert.Equal("Meins", Saved[0].campaign.stages[0].data.displayName);
            Assert.NotEqual(last, preset.campaign.stages[^1].data.displayName);
            LocalizationManager.ChangeLanguage(ELangOption.de);
            Assert.Equal(("Der Weg zum Meer", last), (Saved[0].presetName, preset.campaign.stages[^1].data.displayName));

            var mode = new HistoricalGameMode();
            mode.LoadPreset(preset);
            Assert.Empty(CampaignCompiler.Compile(mode.CurCampaign.Get(), hasInitialForces: true).Validation.Issues);
            // Vehicles and map are looked up by guid in the managers, so a reference to one that
            // the game does not know fails here.
            Assert.All(preset.vehiclePresets, static force => Assert.NotNull(VehicleInfoManager.Instance.GetVehicleInfoByGuid(force.vehicleGuid, checkKey: true)));
            Assert.NotNull(MapDataManager.Instance.GetMapDataByGuid(preset.campaign.mapGuid));
            mode.DeletePreset(preset);
            field.Game.Run(0.1f);
            Assert.Empty(field.Game.Errors);
        }

        // This third start uses the same home folder. An empty list alone must not make the game
        // add the campaign again.
        using (new Battlefield())
            Assert.Empty(Saved);
    }

    /// <summary>
    /// Wins the campaign as a player would: for each stage it waits for the messages in their
    /// order, goes to the target if that is a place, and has the enemies killed until the stage
    /// ends.
    /// </summary>
    [Fact]
    public void Every_stage_says_what_it_wants_and_the_last_one_wins()
    {
        using var field = new Battlefield();
        HeadlessGame game = field.Game;
        CampaignDocument campaign = Saved.Single().campaign;
        var mode = new HistoricalGameMode();
        mode.LoadPreset(Saved.Single());
        game.Click(game.OpenForm(mode).ConfirmButton);
        game.RunUntil(() => mode.CurStage.Get() == HistoricalGameModeStage.Editor && BattleSteps.IsShown(UDocUIEnum.HISTORICAL_GAME_MODE), atMostSeconds: 120);
        // Opening a saved preset without changing it must not count as work to be saved.
        Assert.False(mode.HasUnsavedWork());
        var results = new List<bool>();
        var safe = new HashSet<BaseInitSystem>();
        void Note(ModeShowVictoryOrDefeatEvent result) => results.Add(result.IsVictory);
        // Listens before the battle starts, so that a result that comes too early is recorded as
        // well.
        VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Note);
        mode.StartBattleFromCampaignEditor();
        game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 10);
        game.Deploy();
        foreach (CampaignStageDefinition stage in campaign.stages)
        {
            // Checked at the start of each stage: a result that came before the last stage ended
            // would fail here.
            Assert.Empty(results);
            foreach (CampaignStageActionDefinition message in stage.startActions.Where(static action => action.data.actionType == CampaignStageActionType.ShowMessage))
                RunUntil(() => Toast() == message.data.message, message.data.message);

            // A target that is no scene object, such as a group of enemies, is not found; the
            // player then stays put and the kills below end the stage.
            if (campaign.sceneObjects.Find(place => place.objectId == stage.data.objective.targetId) is { } goal)
                BattleSteps.Player.MoveTo(goal.data.position.ToVector3());
            // After the last stage there may be no next one to wait for, so a result ends the wait
            // too.
            RunUntil(() => mode.ActiveStage?.StageId != stage.stageId || results.Count > 0, $"the end of {stage.stageId}", isDeadly: true);
        }

        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Note);
        Assert.Equal([true], results);
        Assert.Empty(game.Errors);

        // The player's side cannot lose, and its enemies die on request.
        void RunUntil(Func<bool> isMet, string what, bool isDeadly = false) => game.RunUntil(() =>
        {
            // Add is reached only for living red players, and is true only the first time for a
            // vehicle. The counter therefore rises once per vehicle, although this runs at each
            // check, and a vehicle that joins later is still covered.
            foreach (AbstractBattlePlayer player in BattleSteps.Players.Where(player => player.IsAlive && player.GetTeam() == TeamManager.Team.red && safe.Add(player.Vehicle!)))
                player.Vehicle!.basePawn!.GodModeBuffCounter++;
            // ToList finishes reading the players before the first kill, so a kill that changed
            // their list could not disturb the loop.
            if (isDeadly)
                Enemies().ToList().ForEach(static enemy => enemy.Kill());
            return isMet();
        }, atMostSeconds: 60, what);

        // Gives an empty text while no toast is to be seen, so the caller goes on waiting instead
        // of failing on a missing view.
        string Toast() => BattleSteps.IsShown(UDocUIEnum.GAME_DIALOG) && game.View<GameDialog_ViewBinding>() is { Toast.IsVisible: true } view ? view.ToastLabel.Text! : "";
        static IEnumerable<AbstractBattlePlayer> Enemies() => BattleSteps.Players.Where(static player => player.IsAlive && player.GetTeam() == TeamManager.Team.blue);
    }

    /// <summary>Players have only two seconds to read a message.</summary>
    [Fact]
    public void Its_messages_are_short_in_every_language()
    {
        const int mostWords = 8;
        using var field = new Battlefield();
        foreach (ELangOption language in Enum.GetValues<ELangOption>())
        {
            LocalizationManager.ChangeLanguage(language);
            // Loaded again for each language, after the change, so that the texts are those of
            // that language.
            CampaignDocument campaign = ExampleCampaigns.Load().Single().campaign;
            string[] messages = [.. campaign.stages.SelectMany(static stage => stage.startActions.Concat(stage.completedActions)).Select(static action => action.data.message).Where(static text => text.Length > 0)];
            // Splitting at blanks gives one piece more than there are blanks: "Der Weg zum Meer"
            // counts as 4.
            Assert.All(messages, message => Assert.True(message.Split(' ').Length is > 0 and <= mostWords && !message.StartsWith("Road"), $"{language}: {message}"));
            Assert.All(campaign.stages, static stage => Assert.False(stage.data.displayName.StartsWith("Road")));
        }
    }
}

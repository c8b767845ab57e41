/*
 * Plays runs of RoguelikeGameMode, in which waves of enemies come one after another and each
 * cleared wave offers cards. The constructor picks a vehicle that the mode accepts; a test that
 * needs another replaces it before the battle starts. From then on each test repeats one cycle:
 * wait for the wave, kill it, answer the offers, either with clicks in Panel or by calling the
 * mode directly. Offers have to be answered before the next wave can be expected. Lives, score and
 * cards are read from _mode.
 */
using System.Numerics;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Data;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.GameMode;

public sealed class WaveBattleTests : ModeTests
{
    /// <summary>
    /// Xunit makes a new instance of the class for each test, so each run starts with a fresh mode.
    /// </summary>
    private readonly RoguelikeGameMode _mode = new();

    public WaveBattleTests() => PlayerGameData.SelectedVehicleInfo = TestField.Info("tiger_e");

    private RoguelikePanel_ViewBinding Panel => Game.View<RoguelikePanel_ViewBinding>();
    /// <summary>
    /// Each access takes a new snapshot of the blue team. The loops that kill go through a fixed
    /// array, while conditions that wait see newly arrived enemies.
    /// </summary>
    private static AbstractBattlePlayer[] Enemies => [.. Players.Where(static player => player.GetTeam() == TeamManager.Team.blue)];

    [Fact]
    public void A_run_of_five_waves_ends_with_a_boss_and_a_victory()
    {
        // The first slider of the form sets the length of the run; the label checked below shows
        // that this leaves it at five waves.
        Game.Slide(Game.OpenForm(_mode).ContentContainer.GetLogicalDescendants().OfType<SliderField>().First(), -1);
        Game.Confirm();
        for (int wave = 1; wave <= 5; wave++)
        {
            Game.RunUntil(() => _mode.CurrentWave == wave && Enemies.All(static enemy => enemy.IsAlive), atMostSeconds: 30);
            // A wave has two enemies more than its number: three in the first, seven in the last.
            Assert.Equal((2 + wave, $"Wave {wave} / 5"), (Enemies.Length, Panel.WaveLabel.Text));
            // The boss is known by carrying at least two of these buffs; one enemy of the fifth
            // wave must have them, and nobody before.
            Assert.Equal(wave == 5 ? 1 : 0, Enemies.Count(static enemy => enemy.Vehicle!.VehicleBuffContainer!.GetBuffCount<SerializableBuffCaster>() >= 2));
            Array.ForEach(Enemies, static enemy => enemy.Kill());

            // Three kills of rank 2, and a wave without damage: that is one level, and so a second choice.
            if (wave == 1)
            {
                Assert.Equal(3 * 2 * 150 + 800, _mode.Score);

                // A double click must not take a card from an offer that the player has not read.
                Game.Click(Panel.SkipButton);
                // The click goes to the place where the button was. Skipping also takes a card, so
                // exactly one must be held now; the second comes from the offer that follows.
                Game.Click(Game.MiddleOf(Panel.SkipButton));
                Assert.Single(_mode.AcquiredBuffs);
            }

            // A wave can leave several offers in a row, and all must be answered. The button stays
            // locked until a card is picked, and the mouse has to be free for that.
            while (Game.IsSeen(Panel.SelectionOverlay))
            {
                Assert.False(Panel.ConfirmButton.IsEnabled || MouseLockManager.Instance.GetIsLock());
                Game.Click(Panel.CardContainer.Children[1]);
                Game.Click(Panel.ConfirmButton);
            }

            if (wave == 1)
                Assert.Equal(2, _mode.AcquiredBuffs.Count);
        }

        Assert.Equal([true], Results);
        Assert.Equal([0, 50000], BattleRewardData.battleRewardQueue.Select(static reward => reward.coin));
        GameModeManager.Instance.ExitGameMode();
        Assert.Equal(2, Game.GoOnToGarage());
    }

    [Fact]
    public void Vehicles_that_never_stand_cost_the_player_a_life_and_bring_no_points()
    {
        Game.OpenForm(_mode);
        Game.Confirm();
        // Catches the moment when the vehicle exists but has not loaded. Destroying it then acts
        // like a failed loading, and it must cost one life, as a kill does.
        Game.RunUntil(static () => Player.Vehicle is { IsLoaded: false }, atMostSeconds: 20);
        Player.Vehicle!.ManualDestroy();
        Game.RunUntil(() => _mode.RemainingLives == 2 && Player.IsAlive, atMostSeconds: 20);

        Game.RunUntil(static () => Enemies.Length == 3 && Enemies.All(static enemy => enemy.IsAlive), atMostSeconds: 20);
        Array.ForEach(Enemies, static enemy => enemy.Kill());
        Game.RunUntil(() => Game.IsSeen(Panel.SelectionOverlay), atMostSeconds: 5);
        while (Game.IsSeen(Panel.SelectionOverlay))
        {
            Game.Click(Panel.CardContainer.Children[1]);
            Game.Click(Panel.ConfirmButton);
        }

        // All vehicles of the second wave fail to load.
        int score = _mode.Score;
        // The condition also does the work: each time it is asked, it destroys the vehicles that
        // are still loading. IsGone keeps it from doing so twice. The overlay shows that the wave
        // counts as cleared although no enemy ever stood.
        Game.RunUntil(() =>
        {
            foreach (AbstractBattlePlayer enemy in Enemies.Where(static enemy => enemy.Vehicle is { IsLoaded: false, IsGone: false }))
                enemy.Vehicle!.ManualDestroy();
            return Game.IsSeen(Panel.SelectionOverlay);
        }, atMostSeconds: 30);
        // The 900 are for the wave itself, which paid 800 the first time; three real kills of rank
        // 2 would have added another 900.
        Assert.Equal((2, score + 900), (_mode.CurrentWave, _mode.Score));
    }

    [Fact]
    public void A_vehicle_is_drafted_from_parts_and_later_gets_another_gun()
    {
        // The path is kept outside this object: the mode reads it although the system is thrown
        // away at once. That is why the finally block has to set it back.
        new RoguelikeDIYSystem(static _ => { }, static _ => { }, static () => { }).SetGrowthPath(RoguelikeGrowthPath.DIYLevel);
        try
        {
            Game.OpenForm(_mode);
            Game.Confirm();
            // The parts are offered in this fixed order with six cards each, and the next offer
            // appears only after the last is confirmed.
            foreach (string kind in (string[])["Hull", "Turret", "Gun"])
            {
                Game.RunUntil(() => Game.IsSeen(Panel.SelectionOverlay), atMostSeconds: 30);
                Assert.Equal((kind, 6), (Panel.SelectionTitleLabel.Text, Panel.CardContainer.Children.Count));
                Game.Click(Panel.CardContainer.Children[2]);
                Game.Click(Panel.ConfirmButton);
            }

            Game.RunUntil(static () => Player.IsAlive && Enemies.Length == 3 && Enemies.All(static enemy => enemy.IsAlive), atMostSeconds: 40);
            string[] before = [.. Player.Gun().bulletDataList.Select(static shell => shell.Name)];
            // Another part means another vehicle, so the old one is kept to recognise the change
            // by reference.
            BaseInitSystem old = Player.Vehicle!;
            Assert.True(old.CanEnableModule());

            // The part to choose is a gun with another kind of ammunition.
            DIYGunData gun = DIYDataManager.Instance.datas.OfType<DIYGunData>().Where(static part => part.GetIsModuleReady()).MaxBy(static part => part.rank)!;
            Array.ForEach(Enemies, static enemy => enemy.Kill());
            var part = new RoguelikePartDefinition(RoguelikeDIYPartCategory.Gun, gun);

            // Many tries, since upgrades are offered more often than parts.
            for (int i = 0; i < 60 && Player.Vehicle == old; i++)
            {
                // The test does not look at which kind of offer is open. It answers with the part,
                // clears the wave and then answers with a card, one second a round, until the
                // vehicle is replaced or 60 rounds are over.
                _mode.ConfirmPartSelection(part);
                Array.ForEach(Array.FindAll(Enemies, static enemy => enemy.IsAlive), static enemy => enemy.Kill());
                _mode.ConfirmBuffSelection(RoguelikeBuffCatalog.GetAll().Single(static card => card.Id == "F03"));
                Game.Run(1);
            }

            Game.RunUntil(static () => Player.IsAlive, atMostSeconds: 10);
            // The order and names of the shells are compared, so the new gun must bring a
            // different list from the drafted one.
            Assert.NotEqual(before, Player.Gun().bulletDataList.Select(static shell => shell.Name));

            string? fired = null;
            // Notes the name of the shell that really flies. If no component is found for the
            // shot, the name stays null and the firing below goes on.
            Player.Gun().OnBulletFired.AddListener(shot => fired = BulletManager.Instance.TryGetBulletComponent(shot.bulletUID, out BulletComponent? shell) ? shell.BulletData.Name : null);
            Game.RunUntil(() =>
            {
                // Fires at every check, since the gun may still be loading when the wait begins.
                Player.Gun().DispatchFire(createBullet: true);
                return fired is not null;
            }, atMostSeconds: 30);
            Assert.Contains(fired, gun.TFParameter.bulletData.Select(static shell => shell.Name));
            Assert.Empty(Game.Errors);
        }
        finally
        {
            // Runs after a failure too; otherwise later battles would begin with the draft of
            // parts.
            new RoguelikeDIYSystem(static _ => { }, static _ => { }, static () => { }).SetGrowthPath(RoguelikeGrowthPath.Normal);
        }
    }

    /// <summary>
    /// The two cases fail for different reasons: the first is an aircraft, though its modules are
    /// ready, the second a tank whose modules are not.
    /// </summary>
    [Theory]
    [InlineData("bf109g", true)]
    [InlineData("is3", false)]
    public void Who_comes_from_what_cannot_be_played_here_is_offered_a_vehicle_that_can_hold_its_own_up_close(string inGarage, bool hasModules)
    {
        PlayerGameData.SelectedVehicleInfo = TestField.Info(inGarage);
        PlayerGameData.SelectedVehicleInfo.isModuleReady = hasModules;
        FightOn("proving-ground", _mode);
        Assert.Equal((VehicleInfo.Type.Ground, false, true), (Player.VehicleInfo!.type, Player.VehicleInfo.isArtillery, Player.VehicleInfo.isModuleReady));
    }

    [Fact]
    public void Enemies_hunt_the_player_and_a_card_outlasts_the_vehicle()
    {
        FightOn("proving-ground", _mode);
        // Both measures are taken before anything happens: the distance for the hunt, the loading
        // time for the card.
        float far = NearestEnemy(), usual = Player.Gun().GetReloadTime();
        // The player stands still, so if the nearest enemy gets 60 units closer, the enemies have
        // come to him.
        Game.RunUntil(() => NearestEnemy() < far - 60, atMostSeconds: 40);

        Array.ForEach(Enemies, static enemy => enemy.Kill());
        // This card cuts the loading time to 65 percent, for example from 10 seconds to 6.5. The
        // wave is killed first because the offer belongs to a cleared wave.
        _mode.ConfirmBuffSelection(RoguelikeBuffCatalog.GetAll().Single(static card => card.Id == "F03"));
        Assert.Equal(0.65f * usual, Player.Gun().GetReloadTime(), 0.01f);

        Player.Kill();
        Game.RunUntil(() => Player.IsAlive, atMostSeconds: 8);
        // The new vehicle must have the card exactly once: without it the usual time would return,
        // and applied twice it would fall to about 42 percent.
        Assert.Equal(0.65f * usual, Player.Gun().GetReloadTime(), 0.01f);
        Assert.Equal("Lives: 2", Panel.LifeLabel.Text);

        static float NearestEnemy() => Enemies.Min(static enemy => Vector3.Distance(enemy.Vehicle!.GetPosition(), Player.Vehicle!.GetPosition()));
    }

    [Fact]
    public void A_skill_of_the_crews_is_among_the_cards_and_returns_with_the_next_vehicle()
    {
        FightOn("proving-ground", _mode);
        var pool = new RoguelikeBuffPool(RoguelikeBuffCatalog.GetAll());
        // Cards are drawn at random, so 200 draws are made and repeats removed; more than three
        // different skills must turn up.
        RoguelikeBuffDefinition[] skills = [.. Enumerable.Range(0, 200).Select(_ => pool.SelectBuffs(1)[^1]).Where(static card => card.IsCrewSkill).Distinct()];
        Assert.True(skills.Length > 3);
        RoguelikeBuffDefinition card = skills[0];
        int before = Skills();
        Array.ForEach(Enemies, static enemy => enemy.Kill());
        _mode.ConfirmBuffSelection(card);
        Assert.Equal(before + 1, Skills());

        Player.Kill();
        Game.RunUntil(() => Player.IsAlive, atMostSeconds: 8);
        // Again exactly one more than before: the skill is neither lost with the old vehicle nor
        // added a second time.
        Assert.Equal(before + 1, Skills());

        static int Skills() => Player.Vehicle!.VehicleBuffContainer!.GetBuffCount<CrewSkillBuff>();
    }

    [Fact]
    public void An_untouched_offer_takes_its_first_card_but_not_behind_the_menu_and_a_defeat_closes_it()
    {
        FightOn("proving-ground", _mode);
        // Two lives are spent in advance, so that the defeat further down comes while the offer is
        // still open.
        for (int life = 0; life < 2; life++)
        {
            LockAllVehicles();
            Player.Kill();
            Game.RunUntil(() => Player.IsAlive, atMostSeconds: 12);
        }

        Array.ForEach(Enemies, static enemy => enemy.Kill());
        string? first = Panel.CardContainer.Part<Avalonia.Controls.TextBlock>("card-name").Text;
        Game.Press(Key.Escape);
        // The offer waits between 14 and 15.5 seconds before it takes its first card. The 20
        // seconds behind the menu would exceed that, so an empty list after 14 more proves that
        // they did not count.
        Game.Run(20);
        Game.Press(Key.Escape);
        Game.Run(14);
        Assert.Empty(_mode.AcquiredBuffs);
        Game.Run(1.5f);
        Assert.Equal(first, Assert.Single(_mode.AcquiredBuffs).GetDisplayName());

        // The player has not spent the level from this wave yet, so the choice is offered again after each loss.
        while (Results.Count == 0)
        {
            Game.RunUntil(() => Player.IsAlive, atMostSeconds: 12);
            Assert.True(Panel.SelectionOverlay.IsVisible);
            // Each pass costs a life, so the loop ends with the defeat.
            Player.Kill();
        }

        Assert.Equal([false], Results);
        // A defeat must not queue the reward of this mode.
        Assert.DoesNotContain(BattleRewardData.battleRewardQueue, static reward => reward.battleResult is WaveDefenceMissionResult);
        Assert.False(Panel.SelectionOverlay.IsVisible);
        Field.Leave();
        // A battle of another mode follows, to show that the mouse is locked again and the enemy
        // tags are off, so nothing of the run is left behind.
        Game.Fight(new TotalWarGameMode());
        Assert.True(MouseLockManager.Instance.GetIsLock() && !GameDataManager.showEnemyTag);
    }
}

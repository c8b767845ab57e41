/*
 * Plays whole battles on one map in several game modes and checks that they come to an end, or
 * that bots turn up properly. A test picks its mode and sides through the inherited and imported
 * helpers, then moves game time forward itself. An entry in Results is the sign that a battle is
 * over. The time limits turn a battle that hangs into a failure.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.GameMode.Commander;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.MapWorkshop;

/// <summary>Modes on a map that is built as players build theirs.</summary>
public sealed class GullHarbourModeTests : ModeTests
{
    private const string Map = "Gull Harbour";

    [Fact]
    public void A_battle_of_bots_is_decided_without_anybody_drowned_or_off_the_map()
    {
        Choose("skirmish", ("FriendTankNum", 7), ("EnemyTankNum", 7), ("FriendScoreToEnd", 10), ("EnemyScoreToEnd", 10));
        FightOn(Map, new TotalWarGameMode());
        // A pass is one second of game time, so places are sampled once a second and the battle
        // may take 1200 seconds, or 20 minutes.
        for (int second = 0; Results.Count == 0; second++)
        {
            Assert.True(second < 1200, "The battle has no end.");
            Game.Run(1);
            foreach (AbstractBattlePlayer player in Players.Where(static player => player.IsAlive))
            {
                Vector3 place = player.Vehicle!.GetPosition();
                // The larger of the two distances makes the border a square: a tank at (390, 390)
                // passes, although it is about 550 from the centre.
                Assert.True(MathF.Max(MathF.Abs(place.X), MathF.Abs(place.Z)) < 400, $"{player.Vehicle} has left the map at {place}.");
                // A vehicle without an entity or without this component counts as not drowning.
                Assert.False(player.Vehicle.Entity?.Get<PassiveWaterInteractComponent>()?.IsDrowning.Get() ?? false, $"{player.Vehicle} drowns at {place}.");
            }
        }
    }

    [Fact]
    public void Two_armies_of_a_commander_meet_until_one_is_gone()
    {
        CommanderGameMode mode = Game.Command(Map);
        mode.LineUp(Team.blue, CommanderSteps.HomeOf(Team.blue), 10, "is3", "t34_85");
        mode.LineUp(Team.red, CommanderSteps.HomeOf(Team.red), 3, "pz4_h");
        Game.StartBattle(mode);
        mode.SelectAllUnits(Team.blue);
        mode.IssueMoveOrder(CommanderSteps.HomeOf(Team.red));
        Game.RunUntil(() => Results.Count > 0, atMostSeconds: 900);
    }

    [Fact]
    public void Waves_come_until_the_player_has_fallen()
    {
        // A thinly armoured tank: against a heavy one, a wave may last until its time is up.
        PlayerGameData.SelectedVehicleInfo = TestField.Info("ru251");
        var mode = new RoguelikeGameMode();
        FightOn(Map, mode);
        // Killing the player further down needs a living one, so the test first waits for wave 1
        // and for a blue player who is alive.
        Game.RunUntil(() => mode.CurrentWave == 1 && Players.Exists(static player => player.GetTeam() == Team.blue && player.IsAlive), atMostSeconds: 60);
        Game.Run(20);
        Player.Kill();

        // The player has more lives, and the bots have to come for each of them.
        Game.RunUntil(() => Results.Count > 0, atMostSeconds: 400);
    }

    [Fact]
    public void Bots_of_the_play_field_appear_around_the_player()
    {
        FightOn(Map, new PlayFieldGameMode());
        BotSpawnPlugin bots = GameModeManager.Instance.GetGameMode()!.GetPlugin<BotSpawnPlugin>()!;
        BaseInitSystem[] tanks = [.. Enumerable.Range(0, 6).Select(i => bots.SpawnBotRandomRing(Battlefield.AnyTank, i % 2 == 0 ? Team.red : Team.blue, aiAttack: true).Vehicle!)];
        Game.RunUntil(() => tanks.All(static tank => tank.IsAlive), atMostSeconds: 20);
        Game.Run(3);
        // The tank's own up axis is turned into world space, where Y is the cosine of its tilt.
        // From 0.8 on, a lean of up to about 37 degrees passes; a tank on its roof gives about -1.
        Assert.All(tanks, static tank => Assert.InRange(Vector3.Transform(Vector3.UnitY, tank.GetRotation()).Y, 0.8f, 1));
    }
}

/*
 * Plays battles of the NvsN mode in simulated time and checks the clock, the score, the result and
 * what the player sees after a loss. xUnit builds a new instance for each test case, so the game
 * and the recorded values start afresh. The constructor subscribes both Note overloads, which
 * store what the mode announces, and the tests compare those fields after letting time pass.
 * Settings are chosen before the mode starts, as Begin does, and Dispose unsubscribes before it
 * ends the game.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.GameMode;

public sealed class BlitzTests : IDisposable
{
    private readonly Battlefield _field = new();
    /// <summary>
    /// A list and not a flag, so that comparing it with a single value also fails when a result is
    /// announced twice.
    /// </summary>
    private readonly List<bool> _results = [];
    private int _kills;
    /// <summary>
    /// Holds the last announced score; the two Need values are the totals, such as 2 vehicles times
    /// 2 sorties = 4.
    /// </summary>
    private (int Friends, int Enemies, int FriendsNeed, int EnemiesNeed) _score;

    public BlitzTests()
    {
        VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Note);
        VtrEventManager.AddListener<GameModeUpdateGameScoreEvent>(Note);
    }

    private HeadlessGame Game => _field.Game;

    public void Dispose()
    {
        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Note);
        VtrEventManager.RemoveListener<GameModeUpdateGameScoreEvent>(Note);
        _field.EndWithoutErrors(Game);
    }

    /// <summary>
    /// Zero minutes leaves the length to the mode, which gives 300 seconds to the smallest battle
    /// here and 1800 to the one with 20 friends. In the last case 12 minutes take precedence over
    /// the sizes: 12 * 60 = 720.
    /// </summary>
    [Theory]
    [InlineData(5, 5, 3, 0, 375)]
    [InlineData(20, 3, 10, 0, 1800)]
    [InlineData(1, 1, 1, 0, 300)]
    [InlineData(1, 20, 10, 12, 720)]
    public void The_time_follows_the_size_of_the_battle_unless_the_player_sets_it(int friends, int enemies, int sorties, int minutes, float seconds)
    {
        Choose("nvn", ("FriendTankNum", friends), ("EnemyTankNum", enemies), ("Sorties", sorties), ("ManualDuration", minutes));
        var mode = new NvsNGameMode();
        Game.OpenForm(mode);
        Game.Confirm();
        Game.Run(2);
        // The exact comparison also requires that the clock has not begun to run in the two
        // seconds after the form was confirmed.
        Assert.Equal(seconds, mode.GetPassTime());
    }

    [Fact]
    public void A_side_wins_when_the_other_has_no_vehicle_left()
    {
        // Two bots with two sorties make four vehicles to lose. Two go with the first bot, the
        // third with the second bot, and the fourth is destroyed while it is still loading.
        NvsNGameMode mode = Begin(friends: 2, enemies: 2, sorties: 2);
        AbstractBattlePlayer[] enemies = [.. Players.Where(static player => player.GetTeam() == TeamManager.Team.blue)];
        Assert.Equal((4, 2), (Players.Count, enemies.Length));
        Assert.Contains(enemies, enemy => enemy.VehicleInfo!.GetRank() == Player.VehicleInfo!.GetRank());
        // Everyone has to face the other side's spawn centre to within 60 degrees.
        Assert.All(Players, static player => Assert.InRange(Turn.Between(Vector3.Transform(Vector3.UnitZ, player.Vehicle!.GetRotation()),
            PointManager.Instance.GetTeamSpawnCenter(TeamManager.GetOpposite(player.GetTeam())) - player.Vehicle.GetPosition()), 0, 60));
        Assert.All(Players, static player => Assert.False(player.Gun().canControl));
        // The guns are held until the countdown drops below 300 seconds, so control is checked on
        // both sides of that moment.
        Game.RunUntil(() => mode.GetPassTime() < 300, atMostSeconds: 15);
        Assert.All(Players, static player => Assert.True(player.Gun().canControl));
        // From here on losses should come from the test's own kills, or the exact scores below
        // would not hold.
        LockAllVehicles();

        for (int life = 0; life < 2; life++)
        {
            Game.RunUntil(() => enemies[0].IsAlive, atMostSeconds: 20);
            enemies[0].Kill();
        }

        Game.Run(12);
        Assert.False(enemies[0].IsAlive, "it had only two vehicles");
        // Two enemy vehicles are lost and no friendly one, each side having four in all.
        Assert.Equal((2, 0, 4, 4), _score);

        enemies[1].Kill();
        // Catches the replacement between its creation and the end of its loading, the only time
        // at which the case below can be played.
        Game.RunUntil(() => enemies[1].Vehicle is { IsLoaded: false }, atMostSeconds: 20);
        Assert.Empty(_results);

        // A bot whose vehicle cannot be assembled counts as lost as well.
        enemies[1].Vehicle!.ManualDestroy();
        Game.Run(12);
        Assert.Equal([true], _results);
        Assert.Empty(Identity.GlobalTeamList);
    }

    [Fact]
    public void Where_the_only_vehicle_of_a_tier_is_banned_bots_come_in_the_nearest()
    {
        VehicleInfo own = TestField.Info("pz4_h");
        // The ban must be in place before Begin, because the bots already have their vehicles when
        // it returns. The player's own choice is expected to stand in spite of it.
        CommonDataManager.Instance.GetBPVehicleList().Add(own.GetLoadGUID());
        PlayerGameData.SelectedVehicleInfo = own;
        Begin(friends: 5, enemies: 5, sorties: 1);
        Assert.Equal((10, own), (Players.Count, Player.VehicleInfo));
        Assert.DoesNotContain(Players, player => !player.IsLocalPlayer() && player.VehicleInfo == own);
    }

    [Fact]
    public void After_the_last_vehicle_the_player_watches_from_where_it_was_lost()
    {
        Begin(friends: 2, enemies: 1, sorties: 2);
        LockAllVehicles();
        Player.Kill();
        Game.RunUntil(() => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 6);
        Game.Deploy();
        Game.RunUntil(() => Player.IsAlive, atMostSeconds: 20);
        Game.Run(3);

        // Taken before the kill, as the point from which the camera may not stray.
        Vector3 wreck = Player.Vehicle!.GetPosition();
        Player.Kill();
        // The condition is evaluated again and again while the game runs, so the assertion inside
        // it covers the way to the free camera and not just its end.
        Game.RunUntil(() =>
        {
            Assert.InRange(Vector3.Distance(wreck, CameraAPI.GetCameraTransform()!.Position), 0, 30);
            return IsShown(UDocUIEnum.FREE_CAMERA_PANEL);
        }, atMostSeconds: 6);
        Game.Run(1);
        Assert.False(IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) || MouseLockManager.Instance.GetIsLock());

        // The player can move the camera down to the ground and up again.
        Game.Hold(Key.Q);
        Game.Run(3);
        Game.LetGo(Key.Q);
        Vector3 low = CameraAPI.GetCameraTransform()!.Position;
        // After three seconds of sinking, the ground must lie within 10 units below the camera,
        // which shows that it stopped above the terrain.
        Assert.True(Physics.Raycast(low, -Vector3.UnitY, out _, 10, 1 << SceneLayers.TerrainLayer));
        Game.Hold(Key.E);
        Game.Run(1);
        Game.LetGo(Key.E);
        // One second of rising brings 10 units, give or take 0.5.
        Assert.Equal(10, CameraAPI.GetCameraTransform()!.Position.Y - low.Y, 0.5f);

        // The player's two vehicles are gone, so the two of this bot are the last of red's four.
        // Its second death decides the battle.
        AbstractBattlePlayer friend = Players.Single(static player => player.GetTeam() == TeamManager.Team.red && !player.IsLocalPlayer());
        friend.Kill();
        Game.RunUntil(() => friend.IsAlive, atMostSeconds: 20);
        friend.Kill();
        Game.Run(1);
        Assert.Equal([false], _results);
        Assert.False(IsShown(UDocUIEnum.FREE_CAMERA_PANEL));
    }

    [Fact]
    public void When_the_players_death_decides_the_battle_the_result_counts_that_life_and_ends_its_film()
    {
        Begin(friends: 1, enemies: 2, sorties: 1);
        LockAllVehicles();
        AbstractBattlePlayer[] enemies = [.. Players.Where(static player => !player.IsLocalPlayer())];
        // This enemy is put down to the player's gun, which is where the expected single kill
        // comes from. The other enemy stays alive, so the battle is still open when the player
        // dies.
        Player.Gun().DestroyVehicle(enemies[0].Vehicle!);
        enemies[0].Kill();
        Player.KillWithFilm(enemies[1]);
        Game.Run(1);
        Assert.Equal([false], _results);
        // The film of the death must not outlast the result: time runs at normal speed again and
        // the replay panel is gone.
        Assert.Equal((1, 1, false), (_kills, GameTime.Scale, IsShown(UDocUIEnum.DEATH_REPLAY_PANEL)));
    }

    /// <summary>
    /// With equal losses the player's side wins. One lost vehicle of two turns that into a defeat
    /// without ending the battle early.
    /// </summary>
    [Theory]
    [InlineData(false, true)]
    [InlineData(true, false)]
    public void When_time_runs_out_the_side_wins_that_has_not_lost_more(bool isBehind, bool isVictory)
    {
        NvsNGameMode mode = Begin(friends: 1, enemies: 1, sorties: 2);
        Game.RunUntil(() => mode.GetPassTime() < 300, atMostSeconds: 15);
        LockAllVehicles();
        if (isBehind)
            Player.Kill();

        // At eight times the speed the remaining 300 seconds pass in about 37.5, within the limit
        // of 60.
        GameTime.Scale = 8;
        Game.RunUntil(() => _results.Count > 0, atMostSeconds: 60);
        Assert.Equal([isVictory], _results);
        Assert.False(IsShown(UDocUIEnum.VEHICLE_PICK_PANEL));
    }

    [Fact]
    public void An_area_that_the_player_points_at_holds_for_one_vehicle()
    {
        // Begin is of no use here, since it returns with the player already in a vehicle, and the
        // zone must be selected before the first deployment.
        Choose("nvn", ("FriendTankNum", 1), ("EnemyTankNum", 1));
        Game.OpenForm(new NvsNGameMode());
        Game.Confirm();
        var far = new SpawnZone();
        far.Points.Add(PointManager.Instance.GetTeamBPoints()[0]);
        VtrEventManager.DispatchEvent(new SpawnZoneSelectedEvent { Zone = far });

        Assert.InRange(DistanceOfNextVehicle(), 0, 5);
        Player.Kill();
        Game.RunUntil(() => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 6);
        Assert.True(DistanceOfNextVehicle() > 100);

        // Deploys the next vehicle and measures from the same point both times, so a small and
        // then a large distance shows that the selection was used up.
        float DistanceOfNextVehicle()
        {
            Game.Deploy();
            Game.RunUntil(() => Player.IsAlive, atMostSeconds: 20);
            return Vector3.Distance(Player.Vehicle!.GetPosition(), far.Points[0].Transform.Position);
        }
    }

    private NvsNGameMode Begin(int friends, int enemies, int sorties)
    {
        Choose("nvn", ("FriendTankNum", friends), ("EnemyTankNum", enemies), ("Sorties", sorties));
        return Game.Fight(new NvsNGameMode());
    }

    /// <summary>
    /// The event type picks the overload, both when subscribing and when unsubscribing.
    /// </summary>
    private void Note(ModeShowVictoryOrDefeatEvent result)
    {
        _results.Add(result.IsVictory);
        _kills = result.Kills;
    }

    private void Note(GameModeUpdateGameScoreEvent score) =>
        _score = (score.FriendTeamScore, score.EnemyTeamScore, score.TotalFriendTeamScore, score.TotalEnemyTeamScore);
}

/*
 * Plays skirmish battles in TotalWarGameMode and checks who takes part, which vehicles they bring
 * and when the battle ends. Each test stores its settings with Choose or ChooseQueue and, where it
 * matters, the vehicle of the garage, then starts the battle on a named map through FightOn. That
 * order counts, because the battle is made from what is stored at its start. The results are then
 * read from Players, Score, Results or StorageAPI.
 */
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.GameMode;

public sealed class SkirmishTests : ModeTests
{
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Everybody_returns_until_a_side_has_its_kills_unless_the_battle_is_endless(bool isEndless)
    {
        // The player stands alone against one enemy and needs two kills, the enemy three. One kill
        // each gives 1:1, which ends nothing, so both have to come back.
        Choose("skirmish", ("FriendTankNum", 0), ("EnemyTankNum", 1), ("FriendScoreToEnd", 2), ("EnemyScoreToEnd", 3), ("IsInfinite", isEndless ? 1 : 0));
        FightOn("proving-ground", new TotalWarGameMode());
        LockAllVehicles();
        AbstractBattlePlayer enemy = Players.Single(static player => !player.IsLocalPlayer());
        Player.Kill();
        enemy.Kill();
        Game.RunUntil(() => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 6);
        Game.Deploy();
        Game.RunUntil(() => Player.IsAlive && enemy.IsAlive, atMostSeconds: 15);
        Assert.Empty(Results);

        // This second kill makes it 2:1 and reaches FriendScoreToEnd. A limited battle is then won
        // and the enemy stays dead; an endless one has no result and the enemy is alive again
        // within ten seconds.
        enemy.Kill();
        Game.Run(10);
        Assert.Equal((2, 1), Score);
        Assert.Equal(isEndless ? [] : [true], Results);
        Assert.Equal((isEndless, false), (enemy.IsAlive, IsShown(UDocUIEnum.VEHICLE_PICK_PANEL)));
    }

    [Fact]
    public void From_a_queue_of_aircraft_everybody_comes_flying_also_where_tanks_were_asked_for()
    {
        ChooseQueue("skirmish", AircraftQueue);
        FightOn("river-valley", new TotalWarGameMode());
        Assert.Equal(11, Players.Count);
        Assert.All(Players, static player => Assert.Equal(VehicleInfo.Type.Aviation, player.VehicleInfo!.type));
    }

    [Fact]
    public void Where_a_tier_has_no_aircraft_those_of_the_nearest_come()
    {
        // Ranks 14 to 20 are asked for, but each pilot must come with rank 13, just below that
        // range.
        Choose("skirmish", ("FriendMinRank", 14), ("FriendMaxRank", 20), ("FriendTankNum", 0), ("FriendFlightNum", 2), ("EnemyTankNum", 0));
        FightOn("river-valley", new TotalWarGameMode());
        AbstractBattlePlayer[] pilots = [.. Players.Where(static player => !player.IsLocalPlayer())];
        Assert.NotEmpty(pilots);
        Assert.All(pilots, static pilot => Assert.Equal((VehicleInfo.Type.Aviation, 13), (pilot.VehicleInfo!.type, pilot.VehicleInfo.GetRank())));
    }

    [Fact]
    public void A_jet_from_the_garage_meets_more_tanks_than_anti_aircraft()
    {
        Choose("skirmish", ("FriendMinRank", 5), ("FriendMaxRank", 7), ("EnemyMinRank", 5), ("EnemyMaxRank", 7), ("EnemyTankNum", 20));
        PlayerGameData.SelectedVehicleInfo = VehicleInfoManager.Instance.GetVehicleInfoByGuid("mig29", checkKey: true)!;
        FightOn("river-valley", new TotalWarGameMode());
        VehicleInfo[] enemies = [.. Players.Where(static player => player.GetTeam() != GameDataManager.PlayerTeam).Select(static player => player.VehicleInfo!)];
        Assert.Contains(enemies, static enemy => enemy.GetLoadGUID() == "m60a1");
        // The division drops a remainder, so the test is strict for odd numbers: of 21 enemies at
        // most 9 may be anti-aircraft.
        Assert.True(enemies.Count(static enemy => enemy.isAA) < enemies.Length / 2);
    }

    [Fact]
    public void Tiers_that_follow_the_garages_vehicle_are_for_this_battle_alone()
    {
        Choose("skirmish", ("EnemyMinRank", 3), ("EnemyMaxRank", 4));
        PlayerGameData.SelectedVehicleInfo = VehicleInfoManager.Instance.GetFilteredVehicles(VehicleInfoManager.MinRank, 4)
            .Where(static vehicle => vehicle.type == VehicleInfo.Type.Ground).MinBy(static vehicle => vehicle.GetRank());
        // MinBy gives null for an empty sequence, so this fails early if no ground vehicle up to
        // rank 4 exists.
        Assert.NotNull(PlayerGameData.SelectedVehicleInfo);
        FightOn("river-valley", new TotalWarGameMode());
        // The default of 0 makes a missing value fail as well as a changed one.
        Assert.All(["skirmish", "skirmish__0"], static group =>
            Assert.Equal((3, 4), (StorageAPI.GetNumberValue(group, "EnemyMinRank", 0), StorageAPI.GetNumberValue(group, "EnemyMaxRank", 0))));
    }
}

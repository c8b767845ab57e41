/*
 * Lets boats and ships fight and sail by themselves for minutes of game time and checks the
 * outcome. One test runs a whole war and reads its records of lives. The other launches four ships
 * on a coast map, lets them sail second by second while it looks for ground under them, and then
 * orders one of them to a place on land.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.AI;

public sealed class BotFleetTests
{
    [Fact]
    public void Whoever_holes_a_boat_has_sunk_it_though_it_takes_its_time()
    {
        using var war = new AirWar(seed: 1, EDamageMode.ModuleBased);
        war.Add(TeamManager.Team.red, "pr1124", "s100", "s100");
        war.Add(TeamManager.Team.blue, "pr1124", "s100", "s100");
        war.Run(600, until: () => war.Lives.Count(static life => life.End is not null) >= 5);
        // The war stops once five lives have ended, or after 600 s. Four killers are enough, so
        // one of five losses may go without.
        Assert.InRange(war.Lives.Count(static life => life.Killer is not null), 4, 10);
    }

    [Fact]
    public void Four_ships_patrol_and_fight_on_the_coast_and_one_that_is_sent_ashore_stops_short_of_it()
    {
        using var field = new Battlefield();
        field.Enter(new PlainMode(), "coast");
        VehicleInitSystem[] ships = [.. Enumerable.Range(0, 4).Select(Launch)];
        float[] sailed = new float[ships.Length];
        Sail(seconds: 600);
        Assert.All(sailed, static way => Assert.True(way > 500, $"One has sailed only {way:0} m."));
        Assert.Contains(ships, static ship => ((TankBotTaskLogic)ship.thinkLogic!).GetContainer()!.TurretLayer!.GetTarget() is not null || ship.basePawn!.totalDamage.Get() > 0);

        // The ground patrol point nearest to the first ship, a goal that it cannot reach by water.
        Vector3 inland = PointManager.Instance.GetPatrolPoints(ESpaceType.OnGround).Select(static point => point.Transform.Position).MinBy(place => Vector3.Distance(place, ships[0].GetPosition()));
        ships[0].SetCommanderTask(ECommanderTaskType.Move, inland, null);
        Sail(seconds: 200);

        // While the ship looks for a way round the land, it only moves to and fro.
        Vector3 shore = ships[0].GetPosition();
        Sail(seconds: 30);
        Assert.InRange(Vector3.Distance(ships[0].GetPosition(), shore), 0, 30);
        Assert.Empty(field.Game.Errors);

        // Ships 0 and 3 are of the same type, and even numbers are red and odd ones blue, which
        // makes two against two.
        VehicleInitSystem Launch(int uid)
        {
            VehicleInfo info = TestField.Info(Roster.Boats.ElementAt(uid % 3));
            OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, $"Bot {uid}", null);
            bot.BotTeam = uid % 2 == 0 ? TeamManager.Team.red : TeamManager.Team.blue;
            GameModeManager.Instance.AddBattlePlayer(bot);
            // The vehicle is made in a callback once a spawn point has been found, hence the wait
            // below.
            PointManager.Instance.AsyncSpawn(info.preferSpawnPoint, bot.BotTeam, point => bot.CreateVehicle(info, point.Position, point.Rotation));
            field.Game.RunUntil(() => bot.IsAlive, atMostSeconds: 60);
            bot.Vehicle!.basePawn!.GodModeBuffCounter++;
            return (VehicleInitSystem)bot.Vehicle;
        }

        void Sail(int seconds)
        {
            for (int second = 0; second < seconds; second++)
            {
                field.Game.Run(1);
                foreach ((int i, VehicleInitSystem ship) in ships.Index())
                {
                    // One sample of the speed a second adds up to metres: 5 m/s over 600 s would
                    // give 3000 m.
                    sailed[i] += ship.GetRigidbody()!.Velocity.Length();
                    Vector3 above = ship.GetPosition() with { Y = OceanManager.Instance.GetSeaLevel() + 50 };
                    // The ray starts 50 m above the sea and is 52 m long, so it finds land and any
                    // bottom less than 2 m below the surface.
                    Assert.False(Physics.Raycast(above, -Vector3.UnitY, out _, 52, 1 << SceneLayers.TerrainLayer), $"{ship.VehicleName} is aground at {above} after {second} s.");
                }
            }
        }
    }
}

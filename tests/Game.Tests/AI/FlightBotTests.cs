/*
 * Puts bot pilots into aircraft and checks that they obey orders, fight and stay in the air. Small
 * scenes use an Airspace, where Enlist returns a flight whose body, nose, weapons and tasks the
 * test reads while the game runs. Longer ones use an AirWar with a seed, add teams by vehicle
 * names and afterwards count lives, crashes and kills. Since fights depend on luck, those tests
 * allow a few losses or try several seeds.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Aircraft;
using Xunit;
using static Vantrel.Core.TeamManager;

namespace Vantrel.Tests.AI;

public sealed class FlightBotTests
{
    [Theory]
    [InlineData("bf109g", 1000, 2000)]
    [InlineData("mi24", 150, 700)]
    public void A_pilot_who_is_sent_somewhere_flies_there_and_circles(string id, float height, float widest)
    {
        using var air = new Airspace();
        Flight flight = air.Enlist(id, new Vector3(0, height, -1500), Team.red, pilot: new FlightBotTaskLogic());
        var goal = new Vector3(600, 0, 600);
        flight.Unit.SetCommanderTask(ECommanderTaskType.Move, goal, null);

        // The pilot's state is known only from his debug label, so this wait depends on the
        // wording of that label.
        air.Game.RunUntil(() => flight.Unit.GetBotTasks()!.GetDebugLabel().Contains("Loiter"), atMostSeconds: 120);
        for (int i = 0; i < 8; i++)
        {
            air.Game.Run(5);
            // Only the distance over the ground counts; both points are compared at height 0.
            // Eight samples 5 s apart cover 40 s of circling.
            Assert.InRange((flight.Body.Position with { Y = 0 } - goal).Length(), 0, widest);
        }

        Assert.True(flight.Unit.IsAlive);
    }

    [Fact]
    public void An_order_to_attack_ends_with_its_target()
    {
        using var air = new Airspace();
        Flight flight = air.Enlist("bf109g", Vector3.UnitY * 1500, Team.red, pilot: new FlightBotTaskLogic());
        // An enemy straight ahead and only 1000 m away. The chosen one is 3000 m to the left, so a
        // nose that points there shows that the order outweighs the nearer prey.
        air.Enlist("il2", new Vector3(0, 1500, 1000), Team.blue);
        Flight chosen = air.Enlist("ju88", new Vector3(-3000, 1500, 0), Team.blue);
        flight.Unit.SetCommanderAttackTarget(chosen.Unit);

        air.Game.RunUntil(() => Turn.Between(flight.Nose, chosen.Body.Position - flight.Body.Position) < 10, atMostSeconds: 20);
        chosen.Unit.ManualDestroy();
        air.Game.Run(1);

        Assert.True(flight.Unit.TryGetCommanderTask(out CommanderTask? order));
        // The task object itself remains after the target's end; only its type goes back to none.
        Assert.Equal(ECommanderTaskType.None, order.CommanderTaskType.Get());
        Assert.Empty(air.Game.Errors);
    }

    [Theory]
    [InlineData("il2")]
    [InlineData("ju88")]
    [InlineData("ju88", ECommanderTaskType.NonAction)]
    public void The_gunner_fires_at_a_fighter_on_his_tail_unless_he_is_to_hold_his_fire(string id, ECommanderTaskType order = ECommanderTaskType.None)
    {
        using var air = new Airspace();
        // The fighter comes from 300 m behind and 50 m above, where only a gunner can reach it.
        air.Enlist("bf109g", new Vector3(0, 1550, -300), Team.blue);
        Flight flight = air.Enlist(id, Vector3.UnitY * 1500, Team.red, pilot: new FlightBotTaskLogic());
        flight.Unit.SetCommanderTask(order, default, null);
        int shots = 0;
        foreach (FlightFireSystem gunner in flight.Parts.fireSystems.Where(static weapon => weapon.fireData.isInRangeFire))
            gunner.OnFired.AddListener((_, _) => shots++);
        air.Game.Run(10);
        // Without an order more than five shots are needed. Under the order to hold fire, five or
        // fewer still pass.
        Assert.Equal(order == ECommanderTaskType.None, shots > 5);
    }

    [Fact]
    public void The_plain_dogfighter_turns_on_an_enemy_and_flies_on_when_that_is_removed()
    {
        using var air = new Airspace();
        Flight flight = air.Enlist("bf109g", Vector3.UnitY * 1500, Team.red, pilot: new SimpleFlightBotLogic());
        Flight enemy = air.Enlist("il2", new Vector3(2500, 1500, 0), Team.blue);

        // A pressed cannon trigger is the sign that the pilot has turned on the enemy, who starts
        // 2500 m to his right.
        air.Game.RunUntil(() => flight.Weapons(FlightFireData.KeyType.Cannon)[0].isFirePressed.Get(), atMostSeconds: 20);
        enemy.Unit.ManualDestroy();
        air.Game.Run(15);

        Assert.True(flight.Unit.IsAlive);
        Assert.Empty(air.Game.Errors);
    }

    [Fact]
    public void Pilots_fight_and_break_off_without_flying_into_the_ground()
    {
        using var war = new AirWar(seed: 1, EDamageMode.ModuleBased);
        war.Add(Team.red, "f4f", "ju88", "mig29", "t34_85");
        war.Add(Team.blue, "f4f", "ju88", "bf109g", "t34_85");
        war.Run(400);

        // Do not count crashes high up, where two fighting aircraft may have collided.
        Assert.InRange(war.Flights.Count(static life => life is { HasCrashed: true, End.Y: < 1000 }), 0, 1);
    }

    [Fact]
    public void Bombers_find_their_way_among_mountains()
    {
        using var war = new AirWar(seed: 1, EDamageMode.ModuleBased, "winter-pass");
        // The other side has only tanks and no aircraft, and up to two of the five bombers may
        // crash.
        war.Add(Team.red, "ju88", "ju88", "ju88", "il2", "il2");
        war.Add(Team.blue, "t34_85", "t34_85");
        war.Run(600);
        Assert.InRange(war.Flights.Count(static life => life.HasCrashed), 0, 2);
    }

    [Fact]
    public void On_the_moon_a_helicopter_comes_down_from_its_start_and_stays_in_the_air()
    {
        using var air = new Airspace();
        CommonDataManager.Instance.GetGameModeSetting().isMoonGravity = EToggleOption.opened;
        // The changed setting has to be applied before the helicopter is enlisted, so that it
        // flies under moon gravity from its first moment.
        CommonDataManager.Instance.GetGameModeSetting().ApplyGameModeSetting();
        Flight flight = air.Enlist("mi24", new Vector3(0, 500, -2000), Team.red, pilot: new FlightBotTaskLogic());
        // It starts at 500 m. First it has to sink below 250 m, and a minute later it must neither
        // have come down to the ground nor have climbed back.
        air.Game.RunUntil(() => flight.Body.Position.Y < 250, atMostSeconds: 100);
        air.Game.Run(60);
        Assert.InRange(flight.Body.Position.Y, 50, 300);
    }

    [Fact]
    public void A_helicopter_dips_its_nose_in_the_hover_so_that_its_rockets_hit()
    {
        using var air = new Airspace();
        Flight flight = air.Enlist("mi24", new Vector3(0, 300, -2000), Team.red, pilot: new FlightBotTaskLogic());
        OfflineBotBattlePlayer target = BattlePlayerManager.Instance.CreateOfflineBotPlayer(1, "Target", null);
        (target.BotTeam, target.IsIdle) = (Team.blue, true);
        GameModeManager.Instance.AddBattlePlayer(target);
        target.CreateVehicle(TestField.Info("t72b"), new Vector3(30, 0.3f, 0), Quaternion.Identity);
        air.Game.RunUntil(() => target.IsAlive, atMostSeconds: 20);
        // The counter keeps the target in place, and the hits below are counted through the event
        // for hits on such a target.
        target.Vehicle!.basePawn!.GodModeBuffCounter++;

        int hits = 0;
        foreach (FlightFireSystem pod in flight.Parts.fireSystems.Where(static weapon => weapon.GetCurrentBulletFromChain().GetWarHead() == BulletWarHead.ROCKET))
            pod.OnHitGodMode.AddListener(() => hits++);
        air.Game.RunUntil(() => hits >= 20, atMostSeconds: 60);
    }

    [Theory]
    [InlineData("mig29", "ju88", true)]
    [InlineData("mi24", "t34_85", false)]
    [InlineData("il2", "t34_85", false)]
    [InlineData("ju88", "t34_85", false)]
    [InlineData("ju88", "pr1124", false)]
    [InlineData("il2", "t34_85", false, ECommanderTaskType.Attack)]
    public void Above_the_coast_a_pilot_finds_his_prey_and_destroys_it(string hunter, string prey, bool flies, ECommanderTaskType order = ECommanderTaskType.None)
    {
        // One of five pilots must succeed. A single one may have bad luck: an aeroplane dives only twice in four minutes, and does not kill every
        // time.
        Assert.Contains(Enumerable.Range(1, 5), seed => IsWon((ulong)seed));

        // Fights a separate war for one seed and reports whether the hunter has got a kill. An
        // error in the game fails the whole test, even if another seed would have won.
        bool IsWon(ulong seed)
        {
            using var war = new AirWar(seed, EDamageMode.ModuleBased);
            war.Add(Team.red, hunter);
            war.Add(Team.blue, prey, prey);
            // The condition also has a side effect: whenever it is asked, it repeats the order to
            // the flights before it looks at the kills. The first kill ends the run.
            war.Run(600, until: () =>
            {
                // The order only tells the pilot where the enemy comes from, not where he is now.
                foreach (AirWar.Life life in war.Flights)
                    life.Unit.SetCommanderTask(order, PointManager.Instance.GetTeamSpawnCenter(Team.blue), null);
                return war.Kills(flies, hunter) > 0;
            });
            Assert.Empty(war.Game.Errors);
            return war.Kills(flies, hunter) > 0;
        }
    }
}

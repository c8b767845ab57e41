/*
 * Gives orders to single tanks on a small field and checks where they drive, which way they face
 * and whom they shoot at. A test usually bakes a navigation mesh, spawns its vehicles, issues an
 * order and lets the game run. It then reads position and heading from the vehicle, or handler,
 * task and target from the container that TasksOf returns. Obstacles and water are placed by hand,
 * with distances chosen so that the wrong behaviour cannot pass by chance.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Vehicle;
using Xunit;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.AI;

/// <summary>Bots with all their tasks, and a commander who gives them orders.</summary>
public sealed class BotOrderTests : IDisposable
{
    /// <summary>
    /// Edge length in metres of the mesh that most tests bake; goals and enemies have to lie within
    /// 250 m of the middle.
    /// </summary>
    private const float FieldSize = 500;

    private readonly BotField _field = new();

    public void Dispose() => _field.Dispose();

    [Theory]
    [InlineData(ECommanderTaskType.Move, 8)]
    [InlineData(ECommanderTaskType.Attack, 25)]
    public void Sent_somewhere_a_bot_stops_there_and_faces_on(ECommanderTaskType order, float near)
    {
        _field.BakeNavMesh(FieldSize);
        VehicleInitSystem tank = _field.Spawn("t34_85", Vector3.Zero);
        var goal = new Vector3(-120, 0, 0);
        tank.SetCommanderTask(order, goal, null);
        _field.Game.Run(45);
        // An attack may stop up to 25 m away, a plain move only 8 m.
        Assert.InRange(Vector3.Distance(tank.GetPosition(), goal), 0, near);
        // The goal lies towards negative X as seen from the start, so a tank that faces on still
        // looks that way.
        Assert.InRange(Turn.Between(ForwardOf(tank), -Vector3.UnitX), 0, 40);
    }

    [Fact]
    public void An_ordered_target_is_faced_and_kept_while_others_shoot_and_its_end_ends_the_order()
    {
        _field.BakeNavMesh(FieldSize);
        VehicleInitSystem target = _field.Spawn("tiger_e", new Vector3(200, 0, 0), team: Team.blue, isIdle: true);
        VehicleInitSystem other = _field.Spawn("t34_85", new Vector3(0, 0, 60), team: Team.blue, isIdle: true);
        VehicleInitSystem tank = _field.Spawn("t34_85", Vector3.Zero);
        // Keeps the tank's own fire from ending the target before the test does so itself.
        target.basePawn!.GodModeBuffCounter++;
        tank.SetCommanderAttackTarget(target);
        _field.Game.Run(5);
        // Tells the bot's tasks directly that the other tank has attacked, so that there is
        // something to draw it away from its order.
        TasksOf(tank).OnAttacked(other);
        _field.Game.Run(10);
        Assert.Same(target, TasksOf(tank).TurretLayer!.GetTarget());
        Assert.InRange(Turn.Between(ForwardOf(tank), Vector3.UnitX), 0, 8);

        // Ends the target by calling its death action, whatever the god-mode counter says. The bot
        // must then fall back to its normal attack handler and take the tank that attacked it.
        target.basePawn.OnDeadActionCalled(EDeadActionType.Normal);
        _field.Game.RunUntil(() => TasksOf(tank).GetCurrentHandler() is TankAttackHandler, atMostSeconds: 3);
        Assert.Same(other, TasksOf(tank).GetCurrentTarget());
    }

    [Theory]
    [InlineData("su100", ECommanderTaskType.Defence)]
    [InlineData("vt1", ECommanderTaskType.Follow)]
    public void A_tank_without_a_turret_turns_to_an_enemy_beside_it_whatever_it_was_told(string id, ECommanderTaskType order)
    {
        _field.BakeNavMesh(FieldSize);
        VehicleInitSystem leader = _field.Spawn("t34_85", new Vector3(-20, 0, -20), isIdle: true), tank = _field.Spawn(id, Vector3.Zero);
        // The enemy stands at a right angle to the hull. These tanks have to turn the whole hull
        // to aim, so a single shot shows that they have turned.
        _field.Spawn("tiger_e", new Vector3(130, 0, 0), team: Team.blue, isIdle: true);
        int shots = 0;
        tank.vehicleComponents.mainTankFire!.OnFired.AddListener((_, _) => shots++);
        tank.SetCommanderTask(order, default, leader.GetBotPoint());
        _field.Game.RunUntil(() => shots > 0, atMostSeconds: 20);
    }

    [Fact]
    public void A_chaser_follows_its_quarry_until_that_is_gone()
    {
        _field.BakeNavMesh(FieldSize);
        VehicleInitSystem tank = _field.Spawn("t34_85", Vector3.Zero);
        SceneObject quarry = Scene.Create("quarry");
        // The handler for the chase is not there by default in this test; it is added first, and
        // then the task that supplies the transform to follow.
        TasksOf(tank).AddHandler<TankRoguelikeChaseHandler>();
        TasksOf(tank).AddTask<RoguelikeChaseTask>().TargetTransform = quarry.Transform;
        foreach (Vector3 place in (Vector3[])[new(100, 0, 0), new(100, 0, -120)])
        {
            quarry.Transform.Position = place;
            _field.Game.Run(45);
            float away = Vector3.Distance(tank.GetPosition(), place);
            Assert.InRange(away, 0, 24);

            // The tank may stop right on a target that has no body. From there it cannot face the target.
            if (away > 2)
                Assert.InRange(Turn.Between(ForwardOf(tank), (place - tank.GetPosition()) with { Y = 0 }), 0, 8);
        }

        quarry.Destroy();
        _field.Game.RunUntil(() => TasksOf(tank).GetCurrentHandler() is TankPatrolHandler, atMostSeconds: 1);
    }

    [Fact]
    public void A_tank_behind_a_wood_is_fired_on_only_once_it_comes_out()
    {
        _field.BakeNavMesh(FieldSize);
        // The block covers x from -20 to 20 around z = 100. The line from the origin to the hidden
        // tank at (0, 125) crosses it; the line to (60, 125) passes z = 100 at x = 48 and is
        // clear.
        BotField.AddBlock(new Vector3(0, 5, 100), new Vector3(40, 10, 10)).Layer = SceneLayers.ViewObstacleLayer;
        VehicleInitSystem hidden = _field.Spawn("t34_85", new Vector3(0, 0, 125), heading: 90, Team.blue, isIdle: true);
        VehicleInitSystem tank = _field.Spawn("tiger_e", Vector3.Zero);
        // Holds the tank at the origin, so that it does not drive round the wood and see the enemy
        // from there.
        tank.SetCommanderTask(ECommanderTaskType.Defence, Vector3.Zero, null);
        _field.Game.Run(15);
        Assert.Equal((null, 0), (TasksOf(tank).TurretLayer!.GetTarget(), tank.basePawn!.totalDamage.Get()));

        Traveller.TakeOver(hidden, new Vector3(60, 0, 125));
        _field.Game.RunUntil(() => tank.basePawn.totalDamage.Get() > 0, atMostSeconds: 60);
    }

    [Fact]
    public void Who_hides_is_looked_for_and_shot_at_even_after_the_last_shell()
    {
        // The wall stands before the mesh is baked, so that the bake can take it into account.
        BotField.AddBlock(new Vector3(0, 5, 80), new Vector3(60, 10, 4));
        _field.BakeNavMesh(FieldSize);
        _field.Spawn("tiger_e", new Vector3(0, 0, 150), team: Team.blue, isIdle: true).basePawn!.GodModeBuffCounter = 1;
        VehicleInitSystem tank = _field.Spawn("t34_85", Vector3.Zero);
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        // Leaves one shell of the current kind and none of any other. A second shot therefore
        // proves that the gun goes on after the store has run out.
        Array.Clear(gun.bulletCountList);
        gun.bulletCountList[gun.currentBulletId] = 1;
        int shots = 0;
        gun.OnFired.AddListener((_, _) => shots++);
        _field.Game.RunUntil(() => shots > 1, atMostSeconds: 120);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(90)]
    [InlineData(180)]
    public void Set_into_deep_water_a_bot_makes_for_the_bank_whatever_it_was_told(float heading)
    {
        const float level = 20;
        SceneObject beach = BotField.AddBlock(new Vector3(0, level - 10, 0), new Vector3(FieldSize, 20, 200));
        beach.Layer = SceneLayers.TerrainLayer;
        // Tilts the slab so that it rises towards positive Z. At z = -16 its surface lies about
        // 2.7 m under water, and the tank is set down just above it.
        beach.Transform.Rotation = Turn.Euler(-10, 0, 0);
        ShipTests.Flood(level);
        _field.BakeNavMesh(size: 180, level);

        VehicleInitSystem tank = _field.Spawn("t34_85", new Vector3(0, level - 2.4f, -16), heading);
        tank.SetCommanderTask(ECommanderTaskType.Defence, Vector3.Zero, null);
        _field.Game.Run(20);
        Assert.True(tank.IsAlive);
        // Back at the water's edge: at most 1 m below the surface, where it began 2.4 m below.
        Assert.InRange(tank.GetPosition().Y, level - 1, level + 3);
    }

    /// <summary>
    /// Throws for a vehicle without tank bot logic or without a container.
    /// </summary>
    private static BotTaskContainer TasksOf(VehicleInitSystem tank) => ((TankBotTaskLogic)tank.thinkLogic!).GetContainer()!;

    private static Vector3 ForwardOf(VehicleInitSystem tank) => Vector3.Transform(Vector3.UnitZ, tank.GetRotation());
}

/*
 * Checks boats, amphibians and tanks in water against real units: draught in metres, speed in
 * knots, tilt as a direction. Most tests flood the world with Flood, spawn a vehicle, let it
 * settle, then set its throttle and run the game. Damage goes through Hole, which breaks chosen
 * bulkheads, and the boat's float, list or loss follows from that. The last tests cover bots that
 * find their own way, the rudder servo alone, and broken vehicle data.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.AI;
using Vantrel.Tests.Workshop;
using Xunit;

namespace Vantrel.Tests.Vehicle;

public sealed class ShipTests
{
    private const float SeaLevel = 12;

    [Theory]
    [InlineData("s100", 42, 1.5f)]
    [InlineData("elco80", 41, 1.1f)]
    [InlineData("pr1124", 19, 0.85f)]
    public void A_boat_lies_at_its_draught_makes_its_knots_and_answers_the_helm(string guid, float knots, float draught)
    {
        using var field = new TestField();
        Flood(SeaLevel);

        // The spawn point lies on the seabed.
        VehicleInitSystem boat = field.Spawn(guid, new Vector3(0, 0, -900));
        // Right after the spawn the boat must already be near the surface, within 0.3 metres of
        // its draught. After eight seconds of settling the margin shrinks to 0.05.
        Assert.Equal(draught, SeaLevel - boat.GetPosition().Y, 0.3f);
        field.Game.Run(8);
        Assert.Equal(draught, SeaLevel - boat.GetPosition().Y, 0.05f);

        Input(boat).accelG = 1;
        field.Game.Run(40);
        Assert.InRange(Knots(boat) / knots, 0.95f, 1.05f);
        // The output gives the speed in kilometres per hour, and one knot is 1.852 of them.
        Assert.Equal(1.852f, boat.vehicleComponents.vehicleController!.vehicleOutput!.currentSpeed / Knots(boat), 0.02f);
        Input(boat).steerG = 1;
        field.Game.Run(7);
        Assert.InRange(Turn.Angles(boat.GetRotation()).Y, 40, 140);
        // This is the cosine of the tilt, so 0.95 allows a heel of about 18 degrees in the turn.
        Assert.InRange(Up(boat).Y, 0.95f, 1);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void On_the_moon_a_boat_lies_as_deep()
    {
        using var field = new TestField();
        CommonDataManager.Instance.GetGameModeSetting().isMoonGravity = EToggleOption.opened;
        // The setting has no effect on gravity until it is applied.
        CommonDataManager.Instance.GetGameModeSetting().ApplyGameModeSetting();
        Flood(SeaLevel);
        VehicleInitSystem boat = field.Spawn("s100", new Vector3(0, SeaLevel, -900));
        field.Game.Run(15);
        // This proves that gravity has really dropped. Otherwise the same draught would show
        // nothing, as weight and buoyancy shrink alike.
        Assert.InRange(-Physics.Gravity.Y, 1, 5);
        Assert.Equal(1.5f, SeaLevel - boat.GetPosition().Y, 0.1f);
    }

    [Theory]
    [InlineData("s100", 42, 1.5f, 1)]
    [InlineData("elco80", 41, 1.1f, 1)]
    [InlineData("elco80", 41, 0.55f, 0.5f)]
    [InlineData("elco80", 41, 2.2f, 2)]
    [InlineData("pr1124", 19, 0.85f, 1)]
    public void The_hull_of_a_boat_carries_the_turret_of_a_tank_and_sinks_by_its_holes(string guid, float knots, float draught, float scale)
    {
        using var field = new TestField();
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        Flood(SeaLevel);
        DesignBuilder design = DesignBuilder.Tank(guid, "m5a1");
        // The size has to be set before the design is registered and spawned. Draught grows with
        // it, from 1.1 metres to 0.55 at half size and 2.2 at double, while the expected speed
        // stays at 41 knots.
        design[DIYDataEnum.Hull].scaleSize = new SerializeVector3(new Vector3(scale));
        VehicleInitSystem boat = field.Spawn(design.Register(), new Vector3(0, SeaLevel - draught, -900));
        field.Game.Run(8);
        Assert.Equal(draught, SeaLevel - boat.GetPosition().Y, 0.05f);
        Input(boat).accelG = 1;
        field.Game.Run(30);
        Assert.InRange(Knots(boat) / knots, 0.8f, 1.15f);
        Assert.InRange(Up(boat).Y, 0.95f, 1);

        // With all bulkheads broken the boat must be lost within 40 seconds.
        Hole(boat.referenceManager!.InternalModules.Where(static module => module.moduleType == EInternalModuleType.Bulkhead));
        field.Game.RunUntil(() => boat.IsDestroyed, atMostSeconds: 40);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void No_boat_moves_while_it_is_held_or_without_an_engine()
    {
        using var field = new TestField();
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        Flood(SeaLevel);
        VehicleInitSystem held = field.Spawn("elco80", new Vector3(0, SeaLevel - 1, 0)), broken = field.Spawn("elco80", new Vector3(50, SeaLevel - 1, 0));
        Input(held).canControl = false;
        foreach (InternalModule engine in broken.referenceManager!.InternalModules.Where(static module => module.moduleType == EInternalModuleType.Engine))
            engine.Component!.DoDamage(null, 10_000);
        // Both get full throttle, so standing still is due to the missing control or the missing
        // engine and not to a missing order.
        Input(held).accelG = Input(broken).accelG = 1;
        field.Game.Run(4);
        Assert.All([held, broken], static boat => Assert.InRange(boat.GetPosition().Z, -0.2f, 0.2f));
    }

    [Fact]
    public void Holed_on_one_side_a_boat_lists_to_it_and_holed_further_it_is_lost()
    {
        using var field = new TestField();
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        Flood(SeaLevel);
        VehicleInitSystem boat = field.Spawn("s100", new Vector3(0, SeaLevel - 1.5f, 0));
        InternalModule[] cells = [.. boat.referenceManager!.InternalModules.Where(static module => module.moduleType == EInternalModuleType.Bulkhead)];
        // These are the third and fourth of the cells on the side of positive X: enough for a
        // list, too few to sink the boat.
        Hole(cells.Where(static cell => cell.GetCenterPosition().X > 0).Skip(2).Take(2));
        field.Game.Run(6);
        // The boat's up direction leans towards positive X, the holed side, by about 2 to 30
        // degrees.
        Assert.InRange(Up(boat).X, 0.03f, 0.5f);
        Assert.True(boat.IsAlive);

        Hole(cells);
        field.Game.RunUntil(() => boat.IsDestroyed, atMostSeconds: 40);
        Assert.Empty(field.Game.Errors);
    }

    [Theory]
    [InlineData("s100")]
    [InlineData("elco80")]
    [InlineData("pr1124")]
    public void Holed_in_the_bow_a_boat_still_makes_way(string guid)
    {
        using var field = new TestField();
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        Flood(SeaLevel);
        VehicleInitSystem boat = field.Spawn(guid, new Vector3(0, SeaLevel - 1, -900));
        // The boat points along positive Z, so the two cells with the greatest Z are the foremost.
        Hole(boat.referenceManager!.InternalModules.Where(static module => module.moduleType == EInternalModuleType.Bulkhead)
            .OrderByDescending(static cell => cell.GetCenterPosition().Z).Take(2));
        // The flooding gets 40 seconds to run its course before the throttle opens, so the speed
        // is that of a boat already down by the bow.
        field.Game.Run(40);
        Input(boat).accelG = 1;
        field.Game.Run(20);
        Assert.True(boat.IsAlive);
        Assert.InRange(Knots(boat), 5, 50);
    }

    [Theory]
    [InlineData("s100")]
    [InlineData("elco80")]
    public void A_torpedo_holes_a_boat_at_800_metres(string guid)
    {
        using var field = new TestField();
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        Flood(SeaLevel);
        VehicleInitSystem hunter = field.Spawn(guid, new Vector3(0, SeaLevel - 1.5f, 0), TeamManager.Team.red), prey = field.Spawn("s100", new Vector3(0, SeaLevel - 1.5f, 800));
        // The prey lies broadside to the torpedo's path.
        prey.GetRigidbody()!.Rotation = Turn.Euler(0, 90, 0);
        TankFire tube = hunter.vehicleComponents.tankfireList.First(static gun => gun.currentBullet is TorpedoBullet);
        field.Game.Run(5);
        field.Game.RunUntil(tube.IsReloaded, atMostSeconds: 60);
        tube.FireActionToClient(createBullet: true);
        // Either a broken bulkhead or the loss of the whole boat counts as a hit, since the prey
        // may be gone before a single cell is looked at. The torpedo has 55 seconds for the 800
        // metres.
        field.Game.RunUntil(
            () => prey.IsDestroyed ||
                prey.referenceManager!.InternalModules.Any(static module => module.moduleType == EInternalModuleType.Bulkhead && module.Component!.IsModuleDestroyed()),
            atMostSeconds: 55);
        Assert.True(hunter.IsAlive);
        Assert.Empty(field.Game.Errors);
    }

    [Theory]
    [InlineData("pt76", 1.3f)]
    [InlineData("pt76", 1.45f)]
    [InlineData("osa", 1.7f)]
    public void An_amphibian_that_has_stopped_where_it_only_just_floats_gets_away(string guid, float depth)
    {
        using var field = new TestField();
        Flood(depth);
        VehicleInitSystem tank = field.Spawn(guid);
        field.Game.Run(6);
        // The wait is itself the check: the vehicle must pass z = 8 in time. The throttle is set
        // on each look because Input asks for the current controller, which can change between
        // land and water.
        field.Game.RunUntil(() =>
        {
            Input(tank).accelG = 1;
            return tank.GetPosition().Z > 8;
        }, atMostSeconds: 15);
    }

    [Theory]
    [InlineData("pt76", 10)]
    [InlineData("osa", 8)]
    public void An_amphibian_drives_into_the_sea_swims_and_climbs_the_other_beach(string guid, float speed)
    {
        using var field = new TestField();
        const float level = 4, shore = 60;
        foreach (int side in (int[])[-1, 1])
        {
            SceneObject beach = Scene.Create("Beach");
            beach.Layer = SceneLayers.TerrainLayer;
            // Each slab is tilted by 11 degrees, down towards the middle, and its top meets the
            // water at z = -60 and z = 60. The two beaches face each other across the sea.
            beach.Transform.SetPose(new Vector3(0, level - 1, side * shore), Turn.Euler(-side * 11, 0, 0));
            beach.Add<BoxCollider>(static box => box.Size = new Vector3(100, 2, 80));
        }

        Flood(level);
        // Ten metres behind the shoreline the slope has risen by about 1.9 metres, so the vehicle
        // starts just above it, tilted to match.
        VehicleInitSystem tank = CreateVehicleUtility.CreateTankBot(
            TestField.Info(guid), new Vector3(0, level + 2.3f, -shore - 10), Turn.Euler(11, 0, 0), TeamManager.Team.blue, isIdle: true);
        field.Game.RunUntil(() => tank.IsLoaded, atMostSeconds: 10);
        DriveTo(0);
        Assert.IsType<ShipController>(tank.vehicleComponents.vehicleController);
        // The expected speed is in kilometres per hour. Knots works only under a ShipController,
        // which the line before has made sure of.
        Assert.InRange(Knots(tank) * 1.852f, speed * 0.9f, speed * 1.1f);
        // Ten metres past the far shoreline it is back on land, and its tracks must have taken
        // over again.
        DriveTo(shore + 10);
        Assert.IsType<TrackController>(tank.vehicleComponents.vehicleController);
        Assert.True(tank.IsAlive);
        Assert.Empty(field.Game.Errors);

        void DriveTo(float z) => field.Game.RunUntil(() =>
        {
            Input(tank).accelG = 1;
            return tank.GetPosition().Z > z;
        }, atMostSeconds: 50);
    }

    [Theory]
    [InlineData(0.7f, false)]
    [InlineData(SeaLevel, true)]
    public void A_tank_wades_for_as_long_as_it_likes_but_drowns_in_ten_seconds(float depth, bool drowns)
    {
        using var field = new TestField();
        VehicleInitSystem tank = field.Spawn("t34_85");
        field.Game.Run(1);
        // The water comes after the tank is in place, so the time under water starts here. At 9.5
        // seconds the tank lives in either depth, and at 11 only the wading one does.
        Flood(depth);
        field.Game.Run(9.5f);
        Assert.True(tank.IsAlive && tank.vehicleComponents.passiveWaterInteractComponent!.IsInWater.Get());
        field.Game.Run(1.5f);
        Assert.Equal(drowns, tank.IsDestroyed);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void Bots_take_their_boats_around_an_island_for_ten_minutes_and_never_touch_it()
    {
        using var field = new BotField();
        var island = new Vector3(160, 30, 160);
        BotField.AddBlock(Vector3.Zero, island);
        Flood(SeaLevel);
        // The island has to stand before the mesh is baked, or the bots' paths would lead through
        // it. The straight way from the first mark to the second crosses it.
        field.BakeNavMesh(size: 900, SeaLevel);
        Vector3[] marks = [new(-300, SeaLevel, -40), new(300, SeaLevel, 40), new(30, SeaLevel, 300), new(-30, SeaLevel, -300)];
        Traveller[] boats = [.. Roster.Boats.Take(marks.Length - 1).Select((guid, i) => field.Send(guid, marks[i] - Vector3.UnitY, marks[i + 1]))];
        int[] legs = new int[boats.Length];
        for (int second = 0; second < 600; second++)
        {
            field.Game.Run(1);
            foreach ((int i, Traveller boat) in boats.Index())
            {
                Vector3 place = boat.Vehicle.GetPosition();
                // The larger of the two distances follows the island's square outline: its half
                // width is 80, so each boat's centre must stay beyond 83.
                Assert.True(MathF.Max(MathF.Abs(place.X), MathF.Abs(place.Z)) > island.X / 2 + 3, $"{boat.Vehicle.VehicleName} is at {place}");
                // A boat within 110 metres of its goal gets the next mark, and after the last mark
                // the first. Boat 2 sets out for marks[3], and its first change gives (2 + 1 + 1)
                // % 4 = 0.
                if (Vector3.Distance(place, boat.Goal) < 110)
                    boat.Goal = marks[(i + 1 + ++legs[i]) % marks.Length];
            }
        }

        // Five legs show that a boat gets around. The upper bound catches one whose goals fly by
        // without a voyage.
        Assert.All(legs, static count => Assert.InRange(count, 5, 100));
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void A_bot_that_has_drifted_into_the_shallows_takes_its_boat_out_of_them()
    {
        using var field = new BotField();
        SceneObject beach = BotField.AddBlock(new Vector3(0, SeaLevel - 10, 0), new Vector3(900, 20, 700));
        beach.Layer = SceneLayers.TerrainLayer;
        // The beach rises by 2 degrees towards positive Z and meets the water at z = 0, so the
        // depth is about 0.035 times the distance from there.
        beach.Transform.Rotation = Turn.Euler(-2, 0, 0);
        Flood(SeaLevel);
        field.BakeNavMesh(size: 600, SeaLevel);

        // The boat starts in two metres of water with its bow towards the beach, and its destination lies along the shore.
        VehicleInitSystem boat = field.Send("elco80", new Vector3(-200, SeaLevel - 1.3f, -60), new Vector3(250, SeaLevel, 30)).Vehicle;
        field.Game.RunUntil(() =>
        {
            // The checks run each time the condition is looked at, so they cover the whole
            // manoeuvre. At z = -45 the water is about 1.6 metres deep, and success needs z below
            // -72, where it is about 2.5.
            Assert.InRange(boat.GetPosition().Z, -300, -45);
            Assert.True(Knots(boat) > -2, "While it comes about it is not stuck, and does not go astern.");
            return boat.GetPosition() is { X: > 0, Z: < -72 };
        }, atMostSeconds: 150);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void A_rudder_s_servo_answers_late_slowly_and_only_so_far()
    {
        var rudder = new RudderActuator(deltaMaxDeg: 35, deltaRateMaxDeg: 5, lagSeconds: 0.04f, delaySeconds: 0.08f, fixedDt: 0.04f);
        // The command of 2 radians is far beyond the limit of 35 degrees. A delay of 0.08 seconds
        // is two steps at zero, then 5 degrees per second adds 0.2 in each step of 0.04. 300 steps
        // would reach almost 60 degrees, so the end value shows the limit.
        float[] angles = [.. Enumerable.Range(0, 300).Select(_ => MathF.Round(float.RadiansToDegrees(rudder.Step(2)), 2))];
        Assert.Equal([0, 0, 0.2f, 0.4f], angles[..4]);
        Assert.Equal(35, angles[^1]);
    }

    [Theory]
    [InlineData("s100", "engine")]
    [InlineData("s100", "speed")]
    [InlineData("s100", "cells")]
    [InlineData("bastion", "animator")]
    public void A_faulty_drive_is_named_and_the_battle_goes_on(string guid, string fault)
    {
        using var field = new TestField();
        // The sound vehicle has to be spawned before the data is spoilt. The changes below are
        // made in the loaded data and model themselves, which the second spawn then uses.
        VehicleInitSystem sound = field.Spawn(guid, new Vector3(50, 0, 0));
        VehicleInfo info = TestField.Info(guid);
        ShipControllerParameter ship = Await(field, VehicleTextDataManager.AsyncLoadCommonVehicleTextData(info))!.ShipControllerParameter;
        SceneObject model = Await(field, AssetSys.Scheduler!.LoadAssetAsync<SceneObject>(info.GetModelBundleName()))!.Asset;
        if (fault == "engine")
            ship.sharedShipEngineData = null;
        else if (fault == "speed")
            ship.sharedShipEngineData!.maxSpeedInKnots = 0;
        else if (fault == "cells")
            model.GetBelow<ShipBuoyancyComponent>(inactive: true)!.compartments[0].BulkheadVerticalCount = 500_000;
        else
            model.Get<Animator>()!.Controller = null;

        field.Spawn(guid);
        field.Game.Run(2);
        // There must be exactly one error, and it must name the vehicle. Both are of the same
        // kind, so the sound one supplies the name.
        Assert.Contains(sound.VehicleName, Assert.Single(field.Game.Errors));
        Assert.True(sound.IsAlive);
    }

    private static void Hole(IEnumerable<InternalModule> cells)
    {
        // No one is given as the source of the damage. Cells that are already broken may be hit
        // again, as when a test holes some and then all.
        foreach (InternalModule cell in cells)
            cell.Component!.DoDamage(null, 1000);
    }

    internal static void Flood(float level) => OceanManager.Instance.AsyncInitialize(new Vector3(0, level, 0), Quaternion.Identity, reuseSceneObject: true);

    private static T Await<T>(TestField field, Task<T> task)
    {
        // The game has to run while the task is pending, as blocking on it would stop the loop
        // that completes it. GetResult then throws the task's own exception if it failed.
        field.Game.RunUntil(() => task.IsCompleted, atMostSeconds: 10);
        return task.GetAwaiter().GetResult();
    }

    private static VehicleInput Input(VehicleInitSystem vehicle) => vehicle.vehicleComponents.vehicleController!.vehicleInput!;

    /// <summary>
    /// The cast fails for a vehicle on its tracks or wheels, so call this only for boats and for
    /// amphibians that swim.
    /// </summary>
    private static float Knots(VehicleInitSystem vehicle) => ((ShipController)vehicle.vehicleComponents.vehicleController!).Knots;

    private static Vector3 Up(VehicleInitSystem vehicle) => Vector3.Transform(Vector3.UnitY, vehicle.GetRotation());
}

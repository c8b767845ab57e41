using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.AI;

/// <summary>Bots that have somewhere to go, and what may keep them from it.</summary>
public sealed class BotDrivingTests : IDisposable
{
    /// <summary>The bridge of River Valley: two tanks fit side by side.</summary>
    private static readonly Vector3 NearBank = new(-75, 10, 20), FarBank = new(-5, 10, 150);

    private readonly Battlefield _field = new();

    public BotDrivingTests() => _field.Enter(new PlainMode());

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Ten_tanks_cross_a_bridge_at_once()
    {
        Traveller[] tanks = [.. PlacesAround(NearBank).Zip(PlacesAround(FarBank)).Take(10).Select((way, i) => Spawn(i, way.First, way.Second))];
        _field.Game.RunUntil(() => tanks.All(static tank => tank.HasArrived), atMostSeconds: 120);
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void Two_who_meet_on_a_bridge_pass_each_other()
    {
        Traveller[] tanks = [Spawn(0, NearBank, FarBank), Spawn(1, FarBank, NearBank)];
        _field.Game.RunUntil(() => tanks.All(static tank => tank.HasArrived), atMostSeconds: 60);
    }

    [Fact]
    public void Who_is_stuck_backs_out_and_tries_again()
    {
        Traveller tank = Spawn(0, NearBank, FarBank);
        SceneObject[] walls = [AddWall(new Vector3(0, 1, 5), new Vector3(8, 4, 1)), AddWall(new Vector3(-3, 1, 0), new Vector3(1, 4, 9)), AddWall(new Vector3(3, 1, 0), new Vector3(1, 4, 9))];
        _field.Game.RunUntil(() => tank.Vehicle.vehicleComponents.vehicleController!.vehicleOutput!.currentSpeed < -3, atMostSeconds: 13);
        foreach (SceneObject wall in walls)
            wall.Destroy();
        _field.Game.RunUntil(() => tank.HasArrived, atMostSeconds: 60);

        SceneObject AddWall(Vector3 place, Vector3 size)
        {
            SceneObject wall = Scene.Create("wall");
            wall.Layer = SceneLayers.BuildingLayer;
            wall.Transform.SetPose(tank.Vehicle.InstanceMesh!.Transform.ToWorld(place), tank.Vehicle.GetRotation());
            wall.Add<BoxCollider>(box => box.Size = size);
            return wall;
        }
    }

    [Fact]
    public void Who_has_fallen_into_the_river_gets_out_of_it()
    {
        Traveller tank = Spawn(0, NearBank, FarBank);
        var river = new Vector3(-40, 10, 90);
        Assert.True(Physics.Raycast(river, -Vector3.UnitY, out RayHit bed, 50, 1 << SceneLayers.TerrainLayer));
        tank.Vehicle.GetRigidbody()!.Position = bed.Point + Vector3.UnitY;
        _field.Game.RunUntil(() => tank.HasArrived, atMostSeconds: 120);
    }

    /// <summary>Places to drive on, some metres apart, the nearest first.</summary>
    private static IEnumerable<Vector3> PlacesAround(Vector3 center) =>
        from x in Enumerable.Range(-6, 13)
        from z in Enumerable.Range(-6, 13)
        orderby x * x + z * z
        let place = center + new Vector3(x, 0, z) * 13
        where NavMeshGraph.Instance!.IsOnMesh(place)
        select place;

    private Traveller Spawn(int uid, Vector3 start, Vector3 goal)
    {
        Assert.True(NavMeshGraph.Instance!.TryGround(start, out start) && NavMeshGraph.Instance.TryGround(goal, out goal));
        OfflineBotBattlePlayer bot = _field.Spawn(uid, TeamManager.Team.red, start);
        var vehicle = (VehicleInitSystem)bot.Vehicle!;
        var logic = new Traveller(goal);
        vehicle.thinkLogic = logic;
        vehicle.basePawn!.UnPossessed();
        vehicle.basePawn.SpawnDefaultController();
        return logic;
    }

    /// <summary>A bot that wants nothing but to get somewhere.</summary>
    private sealed class Traveller(Vector3 goal) : BotLogic
    {
        private bool _isUnderway;

        public new VehicleInitSystem Vehicle => base.Vehicle;
        public bool HasArrived { get; private set; }

        public override void Think(BotPathFollower driver)
        {
            if (!_isUnderway)
                driver.SetDestination(goal);
            _isUnderway = true;
            HasArrived |= driver.remainingDistance < 15;
            Drive(driver.drivingCommand);
        }
    }
}

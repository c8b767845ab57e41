/*
 * Sends bots across fields with gates, walls, slopes, rivers and bridges and checks how they get
 * to their goal. A test places its blocks with `BotField.AddBlock`, bakes the navigation mesh
 * around them, sends one or more `Traveller` bots and runs the game until a condition holds or the
 * time is up. Blocks have to stand before the mesh is baked if the bots are to plan around them.
 * Heading 0 looks along +Z, and speeds are in km/h, negative backwards.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.AI;

/// <summary>Bots on their way to a destination.</summary>
public sealed class BotDrivingTests : IDisposable
{
    private const float FieldSize = 300;

    private readonly BotField _field = new();

    public void Dispose() => _field.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Ten_tanks_get_through_one_gate(bool fromBothSides)
    {
        AddWallWithGate(width: 14, depth: 4);
        _field.BakeNavMesh(FieldSize);
        string[] vehicles = [.. Roster.Tracked.Where(static info => info.rank <= 7).Select(static info => info.GetLoadGUID())];
        Traveller[] tanks = [.. Enumerable.Range(0, 10).Select(i =>
        {
            // Five columns 16 m apart, from x = -32 to 32, in rows 50 and 66 m from the wall. Tank
            // 3 stands at x = -16, z = -66 and is sent to z = 99; from both sides, it starts at z
            // = 66 and goes to -99. Those beyond the wall start with their backs to the gate.
            var place = new Vector3((i / 2 - 2) * 16, 0, (fromBothSides && i % 2 == 1 ? 1 : -1) * (50 + i % 2 * 16));
            return _field.Send(vehicles[i % vehicles.Length], place, place with { Z = -place.Z * 1.5f });
        })];
        _field.Game.RunUntil(() => tanks.All(static tank => tank.HasArrived), atMostSeconds: 300);
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void Two_who_meet_in_a_lane_pass_each_other()
    {
        AddWallWithGate(width: 13, depth: 80);
        _field.BakeNavMesh(FieldSize);
        // The walls of the lane reach from z = -40 to 40, and each tank starts at the other's
        // goal, so they meet inside it.
        var end = new Vector3(0, 0, 70);
        Traveller[] tanks = [_field.Send("tiger_e", -end, end), _field.Send("is3", end, -end, heading: 180)];
        _field.Game.RunUntil(() => tanks.All(static tank => tank.HasArrived), atMostSeconds: 60);
    }

    [Fact]
    public void Who_stands_against_a_wall_backs_out_and_tries_again()
    {
        _field.BakeNavMesh(FieldSize);
        // Added after baking, so the mesh knows nothing of it and the path leads straight into the
        // wall. The bot can learn of it only by getting stuck.
        SceneObject wall = BotField.AddBlock(new Vector3(0, 2, 5), new Vector3(30, 4, 1));
        Traveller tank = _field.Send("t34_85", Vector3.Zero, new Vector3(0, 0, 80));
        _field.Game.RunUntil(() => tank.Speed < -3, atMostSeconds: 13);
        wall.Destroy();
        _field.Game.RunUntil(() => tank.HasArrived, atMostSeconds: 60);
    }

    [Fact]
    public void Who_has_waited_for_the_start_drives_off_forwards()
    {
        _field.BakeNavMesh(FieldSize);
        Traveller tank = _field.Send("t34_85", Vector3.Zero, new Vector3(0, 0, 80));
        VehicleInput controls = tank.Vehicle.vehicleComponents.vehicleController!.vehicleInput!;
        controls.canControl = false;
        _field.Game.Run(5.5f);
        controls.canControl = true;
        _field.Game.Run(1.5f);
        // A bot that took the enforced halt for an obstacle would be backing out by now, with a
        // negative speed.
        Assert.InRange(tank.Speed, 5, 40);
    }

    [Fact]
    public void Who_has_slipped_onto_a_slope_too_steep_for_ways_gets_off_it()
    {
        SceneObject slope = BotField.AddBlock(Vector3.Zero, new Vector3(60, 2, 100));
        slope.Transform.Rotation = Turn.Euler(-20, 0, 0);
        _field.BakeNavMesh(FieldSize);
        Vector3 start = slope.Transform.ToWorld(new Vector3(0, 2, 12));
        // Makes sure that the start really is off the mesh; otherwise the test would pass without
        // showing anything.
        Assert.False(NavMesh.SamplePosition(start, 4, ~0, out _));
        Traveller tank = _field.Send("is3", start, new Vector3(20, 0, -80));
        _field.Game.RunUntil(() => tank.HasArrived, atMostSeconds: 90);
    }

    [Fact]
    public void A_goal_beyond_a_river_ends_at_the_bank()
    {
        const float height = 5, bank = 20;
        foreach (int side in (int[])[-1, 1])
            BotField.AddBlock(new Vector3(0, height / 2, side * (bank + FieldSize / 2)), new Vector3(2 * FieldSize, height, FieldSize));
        _field.BakeNavMesh(FieldSize, seaLevel: height - 1);
        Traveller tank = _field.Send("ru251", new Vector3(0, height, -140), new Vector3(0, height, 100));
        _field.Game.Run(30);
        Assert.InRange(tank.Vehicle.GetPosition().Z, -bank - 15, -bank - 1);
        Assert.InRange(tank.Speed, -1, 1);
    }

    [Theory]
    [InlineData("ru251", 0)]
    [InlineData("ru251", 9)]
    [InlineData("tiger_e", 9)]
    [InlineData("su100", -9)]
    public void Called_to_a_place_behind_it_a_bot_turns_round_and_drives_no_loop(string vehicle, float slope)
    {
        SceneObject hill = BotField.AddBlock(new Vector3(0, 40, 0), new Vector3(2 * FieldSize, 2, 1.2f * FieldSize));
        hill.Transform.Rotation = Turn.Euler(slope, 0, 0);
        _field.BakeNavMesh(FieldSize);
        Traveller tank = _field.Send(vehicle, hill.Transform.ToWorld(new Vector3(0, 1.5f, -100)), hill.Transform.ToWorld(new Vector3(0, 1, 130)));
        _field.Game.Run(10);

        // The offset is taken in the hill's own axes, so the new goal lies on the slope as well: 8
        // m aside and 12 m behind.
        tank.Goal = hill.Transform.ToWorld(hill.Transform.ToLocal(tank.Vehicle.GetPosition()) + new Vector3(8, 0, -12));
        float turned = 0, heading = Heading(), aside = 0;
        _field.Game.RunUntil(() =>
        {
            // IEEERemainder takes the short way round: from 359 to 1 degree it gives 2, not -358.
            // Absolute values are summed, so turning to and fro adds up. A turn to face the goal
            // stays well below 300, a full loop does not.
            turned += MathF.Abs(MathF.IEEERemainder(Heading() - heading, 360));
            heading = Heading();
            aside = MathF.Max(aside, MathF.Abs(tank.Vehicle.GetPosition().X - tank.Goal.X));
            return Vector3.Distance(tank.Vehicle.GetPosition(), tank.Goal) < 5;
        }, atMostSeconds: 40);
        Assert.True(turned < 300 && aside < 20, $"It turned by {turned:0} degrees and swung out by {aside:0} m.");

        float Heading() => Turn.Angles(tank.Vehicle.GetRotation()).Y;
    }

    [Theory]
    [InlineData("sdkfz234_2")]
    [InlineData("ru251")]
    public void Called_back_on_a_bridge_a_bot_does_not_drive_off_it(string vehicle)
    {
        const float height = 8, bank = 60, width = 13.6f;
        foreach (int side in (int[])[-1, 1])
            BotField.AddBlock(new Vector3(0, height / 2, side * (bank + FieldSize / 2)), new Vector3(2 * FieldSize, height, FieldSize));
        // Its upper side is level with the banks at 8 m, and it spans the 120 m between them.
        BotField.AddBlock(new Vector3(0, height - 0.45f, 0), new Vector3(width, 0.9f, 2 * bank));
        _field.BakeNavMesh(FieldSize, seaLevel: height - 4);
        Traveller tank = _field.Send(vehicle, new Vector3(0, height, -bank - 60), new Vector3(0, height, 120));
        // The new goal comes only when the bot is 40 m out on the bridge, where it has 13.6 m of
        // width to turn in.
        _field.Game.RunUntil(() => tank.Vehicle.GetPosition().Z > -20, atMostSeconds: 30);
        tank.Goal = new Vector3(0, height, -bank - 40);
        _field.Game.RunUntil(() => tank.Vehicle.GetPosition().Z < -bank, atMostSeconds: 60);
        Assert.InRange(tank.Vehicle.GetPosition().Y, height - 1, height + 1);
    }

    [Theory]
    [InlineData("t34_85")]
    [InlineData("is3")]
    [InlineData("kestrel")]
    public void Who_may_back_keeps_the_front_to_the_enemy_and_angles_the_hull_at_the_end(string vehicle)
    {
        _field.BakeNavMesh(FieldSize);
        Traveller tank = _field.Send(vehicle, Vector3.Zero, new Vector3(12, 0, -40));
        // The goal lies behind the bot while the point to face is far ahead, so it has to back all
        // the way. The heading is checked each time the condition is evaluated, not just at the
        // end.
        tank.Intent = new MovementIntent(new Vector3(0, 0, 2000), facingOffsetDeg: -30, allowReverse: true);
        _field.Game.RunUntil(() =>
        {
            Assert.InRange(Heading(), -70, 20);
            return tank.HasArrived;
        }, atMostSeconds: 60);
        _field.Game.Run(20);
        // The offset of -30 degrees, give or take 6, once the bot has had time to settle.
        Assert.InRange(Heading(), -36, -24);

        // Measured as a signed difference from 0, so that a range across 0 can be tested.
        float Heading() => Turn.Delta(0, Turn.Angles(tank.Vehicle.GetRotation()).Y);
    }

    private static void AddWallWithGate(float width, float depth)
    {
        // Each block's inner edge lies at half the gate's width: for 14 m, the middle is at 157
        // and the edge at 157 - 150 = 7.
        foreach (int side in (int[])[-1, 1])
            BotField.AddBlock(new Vector3(side * (width + FieldSize) / 2, 3, 0), new Vector3(FieldSize, 6, depth));
    }
}

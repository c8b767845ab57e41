/*
 * Drives tanks through the throttle and steering of their drive and checks speed, way, tilt and
 * spin within ranges rather than as exact values. Most tests build a PhysicsRange with a floor,
 * let the tank settle on its wheels, give orders and then step. A physics step lasts 0.04 s, so 75
 * steps are three seconds. Two tests use PhysicsBattle instead, to see how many tanks behave
 * together and whether threads change the result. The last two deal with the drawn pose and with
 * tanks that are moved from outside.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Vehicles stand, drive, turn and stop as they should.</summary>
public sealed class PhysicsDriveTests
{
    [Fact]
    public void A_tank_rests_drives_off_turns_and_stops()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        Tank tank = range.AddTank(Vector3.Zero);

        range.Step(75);
        Vector3 parked = tank.Position;
        range.Step(75);
        // After three seconds to settle, the tank may creep no more than 1 mm in the next three.
        Assert.InRange(Vector3.Distance(parked, tank.Position), 0, 0.001f);

        tank.Drive.Throttle = 1;
        range.Step(75);
        Assert.InRange(tank.Drive.Speed, 24, 30);
        range.Step(300);
        Assert.InRange(tank.Drive.Speed, 37, 45);

        tank.Drive.Throttle = 0;
        Vector3 braking = tank.Position;
        range.Step(50);
        Assert.InRange(Vector3.Distance(braking, tank.Position), 5, 9);
        // Without throttle the drive brakes, so two seconds must be enough to come to rest.
        Assert.InRange(tank.Body.Velocity.Length(), 0, 0.05f);

        // The throttle is still zero, so the tank has to turn on the spot.
        tank.Drive.Steer = 1;
        range.Step(75);
        Assert.InRange(tank.Body.AngularVelocity.Y * Turn.ToDegrees, 25, 40);
        Assert.InRange(tank.UpY, 0.99f, 1.001f);
    }

    [Fact]
    public void A_braked_tank_holds_on_a_steep_slope()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        Tank tank = range.AddTank(Vector3.Zero);
        // Tilts gravity instead of the ground, which makes the flat floor act as a slope of 30
        // degrees across the tank.
        Physics.Gravity = Vector3.Transform(new Vector3(0, -9.81f, 0), Turn.Euler(0, 0, 30));
        range.Step(100);
        Vector3 parked = tank.Position;

        range.Step(250);

        Assert.InRange(Vector3.Distance(parked, tank.Position), 0, 0.02f);
        // Holding still by constant small corrections would not do: the brakes must let the body
        // fall asleep.
        Assert.True(tank.Body.IsSleeping);

        // A sleeping tank must wake up and roll when its brakes are released.
        tank.Drive.Enabled = false;
        foreach (Transform wheel in tank.Body.Transform.Children)
            wheel.Object.Get<WheelCollider>()!.BrakeTorque = 0;
        // Turns the tank to face down the slope, since wheels do not roll sideways. The pull of
        // 4.9 m/s² could bring it to about 10 m/s in two seconds.
        tank.Body.Rotation = Turn.Euler(0, 90, 0);
        range.Step(50);
        Assert.InRange(tank.Body.Velocity.Length(), 3, 12);
    }

    [Theory]
    [InlineData(0.2f, true)]
    [InlineData(0.35f, true)]
    [InlineData(0.6f, false)]
    public void A_tank_climbs_a_step_that_clears_its_hull(float height, bool climbs)
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        // The block is centred on the floor, so half of it is buried and its top is at the given
        // height.
        range.AddFixed(new Vector3(0, 0, 30), new Vector3(20, height * 2, 4));
        Tank tank = range.AddTank(Vector3.Zero);
        range.Step(50);
        tank.Drive.Throttle = 1;
        float hardest = 0, steepest = 1, before = 0;

        range.Step(250, () =>
        {
            float rise = tank.Body.Velocity.Y;
            // Vertical acceleration from the change of speed in one step. A tank that is thrown up
            // by the edge would exceed the limit.
            hardest = MathF.Max(hardest, MathF.Abs(rise - before) / Physics.FixedStep);
            steepest = MathF.Min(steepest, tank.UpY);
            before = rise;
        });

        // The block ends at z = 32, so beyond 40 the tank has crossed it.
        Assert.Equal(climbs, tank.Position.Z > 40);
        Assert.InRange(hardest, 0, 15);
        Assert.InRange(steepest, 0.95f, 1.001f);
    }

    [Fact]
    public void Ramming_stops_at_a_wall_and_pushes_another_tank_aside()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        range.AddFixed(new Vector3(0, 4, 12), new Vector3(12, 10, 1));
        Tank atWall = range.AddTank(Vector3.Zero);
        Tank rammer = range.AddTank(new Vector3(40, 0, 0), yaw: 90);
        Tank rammed = range.AddTank(new Vector3(52, 0, 0));
        range.Step(25);

        // At 30 m/s the tank covers 1.2 m in a step, more than the wall is thick, and the throttle
        // keeps pressing it on.
        atWall.Body.Velocity = new Vector3(0, 0, 30);
        rammer.Body.Velocity = new Vector3(17, 0, 0);
        atWall.Drive.Throttle = 1;
        float steepest = 1, fastest = 0;
        range.Step(75, () =>
        {
            steepest = MathF.Min(steepest, MathF.Min(atWall.UpY, rammed.UpY));
            fastest = MathF.Max(fastest, rammed.Body.AngularVelocity.Length());
        });

        // The hull reaches 3.4 m ahead; the face of the wall is at 11.5 m.
        Assert.InRange(atWall.Position.Z + 3.4f, 10, 11.7f);
        Assert.InRange(rammed.Position.X, 53, 62);
        // The lower bound shows that the hulls have not sunk into each other.
        Assert.InRange(Vector3.Distance(rammed.Position, rammer.Position), 4.8f, 12);
        Assert.InRange(steepest, 0.8f, 1);
        Assert.InRange(fastest, 0, 3);
    }

    [Fact]
    public void Sixty_tanks_on_rough_ground_neither_overturn_nor_sink_nor_spin()
    {
        using var battle = new PhysicsBattle(tanks: 60, buildings: 500, cells: 1024);

        battle.Run(500);

        Assert.Equal(0, battle.Overturned);
        Assert.Equal(0, battle.Sunk);
        // The lower bound proves that the tanks did turn, without which the other checks would
        // mean little.
        Assert.InRange(battle.FastestTurn, 0.3f, 2);
    }

    [Fact]
    public void One_thread_and_many_give_the_same_battle_bit_for_bit()
    {
        // The first battle is disposed before the second is built, so the two do not meet in one
        // scene. The same seed gives both the same layout and orders.
        ulong Fight(bool useThreads)
        {
            using var battle = new PhysicsBattle(tanks: 36, buildings: 40, cells: 400, seed: 5);
            // Set before the first step, since the constructor of the battle does not step the
            // physics.
            battle.Range.World.UseThreads = useThreads;
            battle.Run(200);
            return battle.Hash();
        }

        Assert.Equal(Fight(useThreads: false), Fight(useThreads: true));
    }

    [Fact]
    public void Wheels_sit_still_in_the_drawn_hull()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        Tank tank = range.AddTank(Vector3.Zero);
        tank.Body.Interpolation = Interpolation.Interpolate;
        // A body is interpolated just where a camera would see it jump, so the tank carries one
        // along.
        tank.Body.Object.Add<Camera>();
        WheelCollider wheel = tank.Body.Object.GetBelow<WheelCollider>()!;
        tank.Drive.Throttle = 1;
        range.Step(200);

        float raw = 0, shifted = 0;
        for (int i = 0; i < 100; i++)
        {
            // Use frames that do not match the physics steps.
            range.Host.StepFrame(0.0137f);
            wheel.GetWorldPose(out Vector3 pose, out _);
            Vector3 inHull = tank.Body.Transform.ToLocal(pose);
            // How far the drawn hull lags behind the simulated one. Its lower bound below proves
            // that interpolation is at work.
            raw = MathF.Max(raw, Vector3.Distance(tank.Body.Transform.Position, tank.Position));
            // Height is left out, because the suspension moves the wheel up and down. The fixed
            // numbers are the place of this wheel in the hull.
            shifted = MathF.Max(shifted, Vector2.Distance(new Vector2(inHull.X, inHull.Z), new Vector2(-1.45f, -2.7f)));
        }

        Assert.InRange(raw, 0.2f, 0.6f);
        Assert.InRange(shifted, 0, 0.001f);
    }

    [Fact]
    public void A_tank_that_is_led_keeps_its_way_and_speed_while_its_wheels_feel_the_ground()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        // Its top is at 0.15 m, and it reaches from z = 6 to z = 10.
        range.AddFixed(new Vector3(0, 0, 8), new Vector3(20, 0.3f, 4));
        Tank tank = range.AddTank(Vector3.Zero);
        WheelCollider front = tank.Body.Transform.Children[6].Object.Get<WheelCollider>()!;
        tank.Body.IsKinematic = true;

        Lead(new Vector3(0, 0.9f, 5.5f));
        // The front wheel is over the block while the tank is led, so its suspension has to find
        // the raised ground.
        Assert.Equal(0.15f, Bottom(front), 0.01f);
        // Given a velocity of 10 and two steps, the body must still be exactly where it was put.
        Assert.Equal(new Vector3(0, 0.9f, 5.5f), tank.Position);
        Assert.Equal(10, tank.Body.Velocity.Z);
        // Turns per minute from the speed: 10 m/s times 60, divided by the circumference of the
        // wheel.
        Assert.Equal(10 * 60 / (MathF.Tau * front.Radius), front.Rpm, 0.1f);

        // The viewer of a replay may stop the time and jump.
        range.Host.TimeScale = 0;
        // With the time stopped, the wheel must still find the flat floor at the new place and not
        // keep the height of the block.
        Lead(new Vector3(0, 0.9f, 50));
        Assert.Equal(0, Bottom(front), 0.01f);

        // Released, the tank rolls on by itself.
        range.Host.TimeScale = 1;
        tank.Body.IsKinematic = false;
        tank.Body.Velocity = new Vector3(0, 0, 10);
        range.Step(10);
        // 10 m/s for 0.4 s would bring it to 54 at most. Without throttle the drive brakes it, so
        // it may stop short of that.
        Assert.InRange(tank.Position.Z, 51, 54);

        void Lead(Vector3 place)
        {
            tank.Body.Position = place;
            tank.Body.Velocity = new Vector3(0, 0, 10);
            // At normal speed, each of the two frames is as long as one physics step.
            range.Host.StepFrame(Physics.FixedStep);
            range.Host.StepFrame(Physics.FixedStep);
        }

        // Height of the wheel's lowest point, which equals the height of the ground that it stands
        // on.
        static float Bottom(WheelCollider wheel)
        {
            wheel.GetWorldPose(out Vector3 middle, out _);
            return middle.Y - wheel.Radius;
        }
    }
}

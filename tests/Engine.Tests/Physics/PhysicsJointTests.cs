using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class PhysicsJointTests
{
    [Theory]
    [InlineData(5000)]
    [InlineData(20000)]
    public void A_joint_breaks_at_its_force(float limit)
    {
        using var range = new PhysicsRange();
        RigidBody load = range.AddBox(new Vector3(0, 18, 0), new Vector3(0.5f), 100);
        load.Object.Add<FixedJoint>(j => { j.Anchor = Vector3.UnitY; j.BreakForce = limit; });
        range.Step(25);

        float pull = 0;
        while (load.Object.Get<FixedJoint>() is not null && pull < 2 * limit)
        {
            pull += limit / 1000;
            load.AddForce(new Vector3(0, -pull, 0));
            range.Step();
        }

        // The load's own weight pulls at the joint too.
        Assert.InRange(pull + 981, limit * 0.995f, limit * 1.005f);
        range.Step(25);
        Assert.InRange(load.Position.Y, -100, 15);
    }

    [Fact]
    public void A_hinge_turns_about_its_axis_alone_with_motor_and_limits()
    {
        using var range = new PhysicsRange();
        RigidBody lid = range.AddBox(new Vector3(0, 5, 0), new Vector3(1, 0.1f, 1), 20);
        HingeJoint hinge = lid.Object.Add<HingeJoint>(j =>
        {
            j.Anchor = new Vector3(0, 0, -0.5f);
            j.UseLimits = true;
            j.Limits = new JointLimits(-60, 40);
        });

        range.Step(100);
        Assert.Equal(40, hinge.Angle, 1f);
        Assert.InRange(Vector3.Distance(lid.Position + Vector3.Transform(hinge.Anchor, lid.Rotation), new Vector3(0, 5, -0.5f)), 0, 0.005f);

        hinge.Motor = new JointMotor(-90, 1000);
        hinge.UseMotor = true;
        range.Step(25);
        Assert.Equal(40 - 90, hinge.Angle, 4f);
        range.Step(50);
        Assert.Equal(-60, hinge.Angle, 2f);
        // The lid opens upwards: a negative angle about X lifts the part ahead.
        Assert.InRange(lid.Position.Y, 5.3f, 5.5f);
    }

    [Fact]
    public void Rollers_that_come_and_go_on_a_driving_tank_keep_their_place_and_are_not_felt()
    {
        float calm = Drive(withRollers: false, out _);
        float jolt = Drive(withRollers: true, out float farthest);

        Assert.InRange(farthest, 0, 0.03f);
        Assert.InRange(jolt, 0, calm * 1.3f + 1);
    }

    private static float Drive(bool withRollers, out float farthest)
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        for (int i = 0; i < 12; i++)
            range.AddFixed(new Vector3(i % 2 * 3 - 1.5f, 0, 15 + i * 7), new Vector3(3, 0.3f, 2));
        Tank tank = range.AddTank(Vector3.Zero);
        range.Step(50);

        var rollers = new List<SceneObject>();
        Vector3 speed = Vector3.Zero;
        float hardest = 0, miss = 0;
        tank.Drive.Throttle = 1;
        for (int i = 0; i < 400; i++)
        {
            tank.Drive.Steer = i / 100 % 2 * 0.5f;
            if (withRollers && i % 50 == 0)
            {
                rollers.ForEach(r => r.DestroyNow());
                rollers.Clear();
                for (int k = 0; k < 4; k++)
                    rollers.Add(AddRoller(tank, new Vector3(k < 2 ? -1.45f : 1.45f, 0.25f, k % 2 * 3.6f - 1.8f)));
            }

            range.Step();
            hardest = MathF.Max(hardest, (tank.Body.Velocity - speed).Length() / Physics.FixedStep);
            speed = tank.Body.Velocity;
            for (int k = 0; k < rollers.Count; k++)
            {
                var place = new Vector3(k < 2 ? -1.45f : 1.45f, 0.25f, k % 2 * 3.6f - 1.8f);
                Vector3 anchor = tank.Position + Vector3.Transform(place, tank.Body.Rotation);
                miss = MathF.Max(miss, Vector3.Distance(anchor, rollers[k].Get<RigidBody>()!.Position));
            }
        }

        farthest = miss;
        return hardest;
    }

    private static SceneObject AddRoller(Tank tank, Vector3 place)
    {
        SceneObject roller = Scene.Create("roller", tank.Body.Transform);
        roller.Transform.LocalPosition = place;
        roller.Add<SphereCollider>(s => s.Radius = 0.45f);
        roller.Add<RigidBody>(b => b.Mass = 260);
        roller.Add<HingeJoint>(j => j.ConnectedBody = tank.Body);
        return roller;
    }

    [Fact]
    public void Belt_nodes_on_stiff_springs_stay_calm_without_the_solver()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        Tank tank = range.AddTank(Vector3.Zero);
        SceneObject node = Scene.Create("node", tank.Body.Transform);
        node.Transform.LocalPosition = new Vector3(1.4f, 0.4f, 1);
        RigidBody body = node.Add<RigidBody>(b => { b.Drag = 5; b.FreezeRotation = true; });
        node.Add<SpringJoint>(j => { j.ConnectedBody = tank.Body; j.Spring = 5000; j.MaxDistance = 0.015f; });
        float farthest = 0;

        range.Step(75);
        tank.Drive.Throttle = 1;
        range.Step(200, () => farthest = MathF.Max(farthest, Vector3.Distance(node.Transform.LocalPosition, new Vector3(1.4f, 0.4f, 1))));

        Assert.Null(body.SolverBody);
        Assert.InRange(farthest, 0.015f, 0.1f);
    }

    [Fact]
    public void A_trailer_follows_within_the_limits_of_its_hitch()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        Tank tank = range.AddTank(Vector3.Zero);
        RigidBody trailer = range.AddBox(new Vector3(0, 1, -7.5f), new Vector3(2, 0.8f, 3), 3000);
        trailer.AngularDrag = 0.2f;
        foreach (float x in new[] { -1.2f, 1.2f })
        {
            SceneObject wheel = Scene.Create("wheel", trailer.Transform);
            wheel.Layer = PhysicsRange.Wheel;
            wheel.Transform.LocalPosition = new Vector3(x, -0.2f, -0.3f);
            wheel.Add<WheelCollider>(w => { w.Radius = 0.4f; w.SuspensionSpring = new JointSpring(40000, 3000, 0.5f); w.SidewaysFriction = new FrictionCurve(1, 1, 1, 1, 3); });
        }

        var hitch = new Vector3(0, 0, 3.3f);
        trailer.Object.Add<ConfigurableJoint>(j =>
        {
            j.Anchor = hitch;
            j.Axis = Vector3.UnitY;
            j.SecondaryAxis = Vector3.UnitX;
            j.AngularXMotion = j.AngularYMotion = j.AngularZMotion = JointMotion.Limited;
            j.AngularXLimits = new JointLimits(-50, 50);
            j.AngularYLimit = j.AngularZLimit = 10;
            j.ConnectedBody = tank.Body;
        });
        range.Step(50);
        Vector3 onTank = Vector3.Transform(trailer.Position + Vector3.Transform(hitch, trailer.Rotation) - tank.Position, Quaternion.Conjugate(tank.Body.Rotation));

        float miss = 0, widest = 0, tilt = 0;
        for (int i = 0; i < 500; i++)
        {
            tank.Drive.Throttle = i < 300 ? 1 : -1;
            tank.Drive.Steer = i is > 100 and < 250 ? 1 : i > 350 ? 0.4f : 0;
            range.Step();
            Vector3 a = tank.Position + Vector3.Transform(onTank, tank.Body.Rotation);
            Vector3 b = trailer.Position + Vector3.Transform(hitch, trailer.Rotation);
            miss = MathF.Max(miss, Vector3.Distance(a, b));
            Vector3 ahead = Vector3.Transform(Vector3.Transform(Vector3.UnitZ, trailer.Rotation), Quaternion.Conjugate(tank.Body.Rotation));
            widest = MathF.Max(widest, MathF.Abs(MathF.Atan2(ahead.X, ahead.Z)) * Turn.ToDegrees);
            tilt = MathF.Max(tilt, Turn.Between(Vector3.Transform(Vector3.UnitY, trailer.Rotation), Vector3.Transform(Vector3.UnitY, tank.Body.Rotation)));
        }

        Assert.InRange(miss, 0, 0.04f);
        Assert.InRange(widest, 20, 53);
        Assert.InRange(tilt, 0, 13);
    }
}

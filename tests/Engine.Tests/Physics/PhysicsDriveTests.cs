using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>What a driver notices: a vehicle that stands, drives, turns and stops as it should.</summary>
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
        Assert.InRange(tank.Body.Velocity.Length(), 0, 0.05f);

        tank.Drive.Steer = 1;
        range.Step(75);
        Assert.InRange(tank.Body.AngularVelocity.Y * Turn.ToDegrees, 25, 40);
        Assert.InRange(tank.UpY, 0.99f, 1);
    }
}

/*
 * Drives real vehicles over a test field and measures their speed and turning in the physics. Each
 * test spawns its vehicles side by side and moves them together, so one run covers the whole
 * group. The calls of Drive build on each other: braking starts from the speed reached before, and
 * the tanks turn after they have stopped.
 */
using System.Numerics;
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Data;

/// <summary>Tests drives with vehicles on the ground, since their values alone do not show how a vehicle moves.</summary>
public sealed class VehicleDriveTests
{
    [Fact]
    public void Every_tank_reaches_its_speed_and_stops_and_turns()
    {
        using var field = new TestField();
        List<VehicleInitSystem> tanks = [.. Roster.Tracked
            .Select((info, lane) => field.Spawn(info.GetLoadGUID(), new Vector3(lane * 30 - 100, 0, -900)))];

        Drive(field, tanks, accel: 1, steer: 0, seconds: 30);
        Assert.All(tanks, tank => Assert.InRange(SpeedOf(tank) / tank.CurEngineParam.maxSpeed, 0.95f, 1.05f));
        Drive(field, tanks, accel: 0, steer: 0, seconds: 5);
        Assert.All(tanks, tank => Assert.InRange(SpeedOf(tank), 0, 1));
        Drive(field, tanks, accel: 0, steer: 1, seconds: 3);
        // AngularVelocity is in radians a second, so it is converted to degrees. The tanks must
        // turn on the spot, without throttle.
        Assert.All(tanks, tank => Assert.InRange(tank.GetRigidbody()!.AngularVelocity.Y * 180 / MathF.PI, 20, 60));
    }

    [Fact]
    public void Wheeled_vehicles_reach_their_speed_and_turn_only_while_they_roll()
    {
        using var field = new TestField();
        // Lanes 300 apart leave room for the arcs that the cars drive at speed; the tanks, which
        // turn standing, get by with 30.
        VehicleInitSystem[] cars = [.. Roster.Wheeled.Select((guid, lane) => field.Spawn(guid, new Vector3(lane * 300 - 300, 0, -950)))];

        Drive(field, cars, accel: 0, steer: 1, seconds: 3);
        // The forward axis may leave its first direction by about 8 degrees at most (cosine 0.99),
        // so steering must not turn a standing car.
        Assert.All(cars, car => Assert.InRange(Vector3.Transform(Vector3.UnitZ, car.GetRotation()).Z, 0.99f, 1));
        Drive(field, cars, accel: 1, steer: 0, seconds: 45);
        Assert.All(cars, car => Assert.InRange(SpeedOf(car) / car.CurEngineParam.maxSpeed, 0.95f, 1.05f));
        Drive(field, cars, accel: 1, steer: 1, seconds: 8);
        Assert.All(cars, car => Assert.InRange(car.GetRigidbody()!.AngularVelocity.Y * 180 / MathF.PI, 12, 70));
        // An upward part of 0.95 allows a tilt of about 18 degrees; a car that tips over in the
        // curve fails.
        Assert.All(cars, car => Assert.InRange(Vector3.Transform(Vector3.UnitY, car.GetRotation()).Y, 0.95f, 1));
        Drive(field, cars, accel: 0, steer: 0, seconds: 8);
        Assert.All(cars, car => Assert.InRange(SpeedOf(car), 0, 1));
        Assert.Empty(field.Game.Errors);
    }

    private static void Drive(TestField field, IEnumerable<VehicleInitSystem> vehicles, float accel, float steer, float seconds)
    {
        // The input is set once and holds for the whole run, until the next call replaces it.
        foreach (VehicleInput input in vehicles.Select(static vehicle => vehicle.vehicleComponents.trackController!.vehicleInput!))
            (input.canControl, input.accelG, input.steerG) = (true, accel, steer);
        field.Game.Run(seconds);
    }

    /// <summary>Speed in kilometres an hour.</summary>
    private static float SpeedOf(VehicleInitSystem tank) => tank.GetRigidbody()!.Velocity.Length() * 3.6f;
}

/*
 * Spawns the whole roster except the boats in one field, lets it settle for 3 seconds, and checks
 * that each vehicle is alive, level and at rest on the ground.
 */
using System.Numerics;
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Vehicle;

public sealed class AssemblyTests
{
    [Fact]
    public void Every_vehicle_is_put_together_and_stands()
    {
        using var field = new TestField();
        float x = 0;
        var tanks = new List<VehicleInitSystem>();
        foreach (VehicleInfo info in Roster.All.ExceptBy(Roster.Boats, static info => info.GetLoadGUID()))
            tanks.Add(field.Spawn(info.GetLoadGUID(), new Vector3(x += 10, 0, 0)));

        field.Game.Run(3);
        Assert.Empty(field.Game.Errors);
        foreach (VehicleInitSystem tank in tanks)
        {
            Vector3 place = tank.GetPosition();
            Assert.True(tank.IsAlive, tank.VehicleName);
            Assert.InRange(place.Y, -0.1f, 0.1f);
            // The Y part of the turned up vector is the cosine of the tilt, so 0.999 allows about
            // 2.6 degrees.
            Assert.InRange(Vector3.Transform(Vector3.UnitY, tank.GetRotation()).Y, 0.999f, 1);
            Assert.InRange(tank.GetRigidbody()!.Velocity.Length(), 0, 0.02f);
        }
    }
}

using System.Numerics;
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Data;

/// <summary>The numbers of a drive only mean something on the ground.</summary>
public sealed class VehicleDriveTests
{
    [Fact]
    public void Every_vehicle_reaches_its_speed_and_stops_and_turns()
    {
        using var field = new TestField();
        List<VehicleInitSystem> tanks = [.. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true).ToArray()
            .Select((info, lane) => field.Spawn(info.GetLoadGUID(), new Vector3(lane * 30 - 100, 0, -900)))];

        Drive(accel: 1, steer: 0, seconds: 20);
        Assert.All(tanks, tank => Assert.InRange(SpeedOf(tank) / tank.CurEngineParam.maxSpeed, 0.95f, 1.05f));
        Drive(accel: 0, steer: 0, seconds: 5);
        Assert.All(tanks, tank => Assert.InRange(SpeedOf(tank), 0, 1));
        Drive(accel: 0, steer: 1, seconds: 3);
        Assert.All(tanks, tank => Assert.InRange(tank.GetRigidbody()!.AngularVelocity.Y * 180 / MathF.PI, 20, 60));

        void Drive(float accel, float steer, float seconds)
        {
            foreach (VehicleInitSystem tank in tanks)
            {
                VehicleInput input = tank.vehicleComponents.trackController!.vehicleInput!;
                (input.canControl, input.accelG, input.steerG) = (true, accel, steer);
            }

            field.Game.Run(seconds);
        }
    }

    /// <summary>In kilometres an hour.</summary>
    private static float SpeedOf(VehicleInitSystem tank) => tank.GetRigidbody()!.Velocity.Length() * 3.6f;
}

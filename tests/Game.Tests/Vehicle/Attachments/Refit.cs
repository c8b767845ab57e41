using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Utils;
using Vantrel.Engine;

namespace Vantrel.Tests.Vehicle.Attachments;

/// <summary>Adds modern equipment to tanks, and fires at them.</summary>
internal static class Refit
{
    public static VehicleApsAttachment AddProtection(this VehicleInitSystem tank, APSProfile profile, APSTurretProfile? turret = null)
    {
        var launcher = new VehicleApsAttachment { apsProfile = profile, turretProfile = turret };
        launcher.Initialize(tank);
        tank.vehicleComponents.attachments.Add(launcher);
        return launcher;
    }

    /// <summary>Adds a radar that turns full circle, and sees ground targets.</summary>
    public static GroundAARadarSystem AddRadar(this VehicleInitSystem tank)
    {
        var data = new GroundAARadarData { hasRadar = true, isFullRotation = true, fullRotationRate = 180, detectGroundTargets = true, displayRanges = [400, 800] };
        GroundAARadarSystem radar = tank.vehicleComponents.groundAARadarSystem = new GroundAARadarSystem(tank, data);
        radar.SwitchWorkMode();
        return radar;
    }

    /// <summary>Lets a shaped-charge shell of this gun fly straight at a tank, from a bearing in degrees right of north.</summary>
    public static long LaunchAt(this TankFire gun, VehicleInitSystem target, float bearing, float distance, int number, float speed = 300)
    {
        gun.bulletDataList[0] = new HEATBullet { velocity = speed, caliber = 100 };
        Vector3 way = Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, bearing, 0));
        long id = BulletUIDUtil.EncodeUID(gun.baseInitSystem!.GetIndex(), gun.GetIndex(), number, 0);
        gun.CreateBullet(id, target.GetPosition() + Vector3.UnitY * 1.2f + way * distance, Turn.Look(-way), Vector3.Zero, gravity: false, isFakeBullet: true);
        return id;
    }
}

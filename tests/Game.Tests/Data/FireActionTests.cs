/*
 * Follows two kinds of weapon through firing and reloading in a TestField: a launcher whose
 * missile is visible while loaded, and a machine gun with a drum. Both tests spawn a player
 * vehicle, wait for the first load, fire through FireActionToClient and compare what happens with
 * the weapon's own reload times. The limits are computed from those times, so changed vehicle
 * numbers do not break the tests.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Data;

public sealed class FireActionTests
{
    [Fact]
    public void A_missile_is_gone_until_the_next_one_is_loaded()
    {
        using var field = new TestField();
        VehicleTextData? numbers = null;
        // The numbers arrive through a callback, so the game has to run until they are there.
        VehicleTextDataManager.LoadCommonVehicleTextData(TestField.Info("su100"), loaded => numbers = loaded);
        field.Game.RunUntil(() => numbers is not null, atMostSeconds: 10);
        TankFireParameter launcher = numbers!.GetTankFireParam();
        // The fire action is replaced in the common numbers of the vehicle. This must come before
        // the spawn, since the gun is set up from them.
        launcher.fireActionData = new BMDFireActionData();
        numbers.SetTankFireParam(launcher);

        VehicleInitSystem vehicle = field.Spawn("su100", Vector3.Zero, isPlayer: true);
        TankFire gun = vehicle.vehicleComponents.mainTankFire!;
        SceneObject missile = gun.fireTransforms[0].gunDym!.Object;
        // A new vehicle begins with an unloaded gun, so the missile is hidden until the first
        // reload is over.
        Assert.False(missile.Active);
        field.Game.RunUntil(() => gun.IsReloaded() && missile.Active, atMostSeconds: gun.baseReloadTime + 1);

        gun.FireActionToClient(createBullet: true);
        Assert.False(missile.Active);
        field.Game.Run(gun.baseReloadTime + 0.1f);
        Assert.True(missile.Active);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void A_machine_gun_fires_until_its_drum_is_empty()
    {
        using var field = new TestField();
        VehicleInitSystem vehicle = field.Spawn("t34_85", Vector3.Zero, isPlayer: true);
        // Also asserts that this tank has exactly one gun in an extra turret.
        TankFire machineGun = Assert.Single(vehicle.vehicleComponents.tankfireList, gun => gun.isExtraTurret);
        TankFireParameter.AdvanceFireClass drum = machineGun.tankFireParam!.advanceFireClass;
        // The first drum takes the long reload time, not the short one between two shots.
        field.Game.RunUntil(machineGun.IsReloaded, atMostSeconds: drum.LargeReloadTime + 1);

        int shots = 0;
        machineGun.OnBulletFired.AddListener(_ => shots++);
        // Fire serves as the condition, so the trigger is pulled at each check. Attempts during
        // the short reload bring no shot, and twice the pure firing time leaves room for that.
        field.Game.RunUntil(Fire, atMostSeconds: drum.MaxSmallAmmo * drum.SmallReloadTime * 2);
        // Halfway through the long reload the drum is still empty, so one more pull must not add
        // to the count.
        field.Game.Run(drum.LargeReloadTime / 2);
        Fire();
        Assert.Equal(drum.MaxSmallAmmo, shots);
        Assert.Empty(field.Game.Errors);

        bool Fire()
        {
            machineGun.FireActionToClient(createBullet: true);
            return shots == drum.MaxSmallAmmo;
        }
    }
}

using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class FireActionTests
{
    [Fact]
    public void A_missile_is_gone_until_the_next_one_is_loaded()
    {
        using var field = new TestField();
        VehicleTextData? numbers = null;
        VehicleTextDataManager.LoadCommonVehicleTextData(TestField.Info("su100"), loaded => numbers = loaded);
        field.Game.RunUntil(() => numbers is not null, atMostSeconds: 10);
        TankFireParameter launcher = numbers!.GetTankFireParam();
        launcher.fireActionData = new BMDFireActionData();
        numbers.SetTankFireParam(launcher);

        VehicleInitSystem vehicle = field.Spawn("su100", Vector3.Zero, isPlayer: true);
        TankFire gun = vehicle.vehicleComponents.mainTankFire!;
        SceneObject missile = gun.fireTransforms[0].gunDym!.Object;
        Assert.False(missile.Active);
        field.Game.RunUntil(() => gun.IsReloaded() && missile.Active, atMostSeconds: gun.baseReloadTime + 1);

        gun.FireActionToClient(createBullet: true);
        Assert.False(missile.Active);
        field.Game.Run(gun.baseReloadTime + 0.1f);
        Assert.True(missile.Active);
        Assert.Empty(field.Game.Errors);
    }
}

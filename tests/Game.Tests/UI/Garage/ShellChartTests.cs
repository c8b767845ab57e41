/*
 * Checks the ballistics chart in two ways: the spacing of its axis by plain numbers, and its drop
 * curve against a real shell flown by the game. The second test places the shell in the air itself
 * instead of firing the gun.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Utils;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Garage;

public sealed class ShellChartTests
{
    [Theory]
    [InlineData(2000, 500)]
    [InlineData(1500, 200)]
    [InlineData(7, 1)]
    [InlineData(0.5f, 0.1f)]
    [InlineData(0, 1)]
    public void An_axis_has_about_five_round_steps(float range, float step) => Assert.Equal(step, ChartElement.NiceStep(range), tolerance: 1e-6f);

    [Theory]
    [InlineData("panther_g")]
    [InlineData("is3")]
    public void The_chart_tells_how_far_a_level_shot_has_fallen_after_a_kilometre(string guid)
    {
        using HeadlessGame game = GarageVisit.Begin();
        TankFire gun = ((VehicleInitSystem)game.Show(guid)).vehicleComponents.mainTankFire!;
        game.Click(game.View<GaragePanel_ViewBinding>().AmmunitionButton);
        game.Run(0.1f);
        var view = game.View<AmmunitionPanel_ViewBinding>();
        game.Click(view.BallisticsTab);

        var muzzle = new Vector3(0, 200, 0);
        BulletComponent shell = BulletManager.Instance.GetBullet(gun.bulletDataList[0])!;
        (shell.Position, shell.Rotation) = (muzzle, Quaternion.Identity);
        shell.Initialize(BulletUIDUtil.EncodeUID(GarageWork.Vehicle.GetIndex(), 0, 1, 0), gun, gun.bulletDataList[0], muzzle);
        Vector3 before = muzzle;
        // The limit of 500 steps, 10 s of game time, ends the loop if the shell never gets that
        // far.
        for (int step = 0; step < 500 && shell.Position.Z < 1000; step++)
        {
            before = shell.Position;
            game.Run(0.02f);
        }

        // The shell jumps over 1000 between two steps, so its height there is interpolated. From
        // 990 to 1010 the share would be 0.5.
        float drop = muzzle.Y - float.Lerp(before.Y, shell.Position.Y, (1000 - before.Z) / (shell.Position.Z - before.Z));
        Assert.InRange(view.BallisticDropCanvas.DropAt(1000), drop * 0.98f, drop * 1.02f);
    }
}

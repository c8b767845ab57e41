/*
 * Renders the same tank from the same viewpoint before, during and after x-ray, and judges the
 * layer by the share of picture values that changed. The first picture is the yardstick for the
 * other two, so it must be taken before the layer is switched on.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Cameras;

public sealed class XRayPictureTests
{
    [Fact]
    public void The_modules_show_through_the_armour_while_the_x_ray_is_on()
    {
        using var field = new DrawnField();
        field.Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = EToggleOption.closed;
        VehicleInitSystem tank = field.Field.Spawn("t34_85", isPlayer: true);
        field.Game.Run(1);
        PixelBlock plain = Look("without x-ray");

        XRayLayerVisibility.Set(field.Eye, SceneLayers.XRay, visible: true);
        Assert.InRange(ChangedShare(Look("x-ray")), 0.04f, 0.4f);

        XRayLayerVisibility.Release(field.Eye);
        Assert.False(RpnPipelineUtils.IsRendererFeatureActive<LateLayersFeature>());
        Assert.InRange(ChangedShare(Look("after x-ray")), 0, 0.01f);

        PixelBlock Look(string name) => field.Look(tank.GetPosition() + new Vector3(9, 3, 2), tank.GetPosition() + Vector3.UnitY, name);
        // Counts values that moved by more than 25 and divides by three quarters of the array
        // length: 300 changes among 4000 values give 0.1.
        float ChangedShare(PixelBlock picture) => picture.Pixels.Zip(plain.Pixels).Count(static pair => Math.Abs(pair.First - pair.Second) > 25) / (plain.Pixels.Length * 0.75f);
    }
}

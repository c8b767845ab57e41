using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Cameras;

public sealed class SightViewTests
{
    [Fact]
    public void A_gun_whose_builder_gave_it_no_zoom_at_all_still_has_a_sight()
    {
        using var field = new PlayerField();
        GameDataManager.ZoomRatio = EGameDifficult.Realistic;
        field.Tank.vehicleComponents.mainTankFire!.tankFireParam!.zoomProfileData = new ZoomProfileData { minRatio = 0, maxRatio = 0 };
        field.View.ToggleZoomState();
        field.Game.Run(1);
        Assert.InRange(field.View.mainCamera!.FieldOfView, 50, 150);
        field.View.ToggleZoomState();
        field.Game.Run(1);
        Assert.Equal(field.View.Lens!.commonCameraFov, field.View.mainCamera.FieldOfView, 0.1f);
    }

    [Fact]
    public void The_sight_hides_the_own_hull_and_its_exhaust_and_leaving_it_brings_both_back()
    {
        using var field = new PlayerField();
        field.Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        PoolManager.Initialize();
        field.Game.RunUntil(() => Smokes() && HullIsDrawn(), atMostSeconds: 15);

        while (!field.View.IsInSight)
            field.Scroll(1);
        field.Game.Run(1);
        Assert.False(HullIsDrawn());
        Assert.False(Smokes());

        while (field.View.inZoomState)
            field.Scroll(-1);
        field.Game.RunUntil(() => Smokes() && HullIsDrawn(), atMostSeconds: 5);

        bool HullIsDrawn() => field.Parts.renderers.Any(renderer => renderer.Enabled);

        bool Smokes() => field.Tank.Object.Collect<ParticleSystem>().Exists(system => system.Count > 0);
    }
}

using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Cameras;

public sealed class SightViewTests
{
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

        bool Smokes()
        {
            var systems = new List<ParticleSystem>();
            field.Tank.Object.Collect(systems);
            return systems.Exists(system => system.Count > 0);
        }
    }
}

using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class FarShadowTests
{
    [Fact]
    public void What_is_far_away_throws_a_shadow_too_and_one_that_moves_takes_it_along()
    {
        using var scene = new DrawnScene();
        scene.Pipeline.Quality = new RenderQuality { ShadowDistance = 20, ShadowMapSize = 512 };
        scene.AddGround(new Color(0.6f, 0.6f, 0.6f)).Object.Layer = 10;
        scene.Sun.Transform.LocalRotation = Turn.Euler(45, 90, 0);
        scene.Camera.Transform.Position = new Vector3(0, 60, 0);
        scene.Camera.Transform.Rotation = Turn.Euler(90, 0, 0);
        MeshRenderer house = scene.AddBox(new Vector3(-15, 4, 0), new Vector3(8), Color.White);
        MeshRenderer tank = scene.AddBox(new Vector3(15, 2, 0), new Vector3(4), Color.White);
        tank.Object.Layer = 25;

        float Brightness(Vector3 place)
        {
            Vector3 pixel = scene.Camera.WorldToScreen(place);
            Int2 size = scene.Camera.PixelSize;
            return scene.Draw().Brightness(pixel.X / size.X, pixel.Y / size.Y);
        }

        Vector3 behindHouse = new(-8, 0, 0), behindTank = new(19, 0, 0), free = new(0, 0, 15);
        Assert.InRange(Brightness(behindHouse) / Brightness(free), 0.9f, 1.1f);

        scene.Sun.FarShadows = new FarShadows(Bounds.FromCenter(Vector3.Zero, new Vector3(120, 20, 120)), LayerMask.Of(0), LayerMask.Of(25));
        scene.Host.StepFrame(0.02f);
        float lit = Brightness(free);
        Assert.InRange(Brightness(behindHouse) / lit, 0, 0.75f);
        Assert.InRange(Brightness(behindTank) / lit, 0, 0.75f);

        tank.Transform.Position += new Vector3(0, 0, -15);
        house.Object.Destroy();
        for (int i = 0; i < 4; i++)
            scene.Host.StepFrame(0.02f);
        Assert.InRange(Brightness(behindTank) / lit, 0.9f, 1.1f);
        Assert.InRange(Brightness(behindTank - new Vector3(0, 0, 15)) / lit, 0, 0.75f);
        Assert.InRange(Brightness(behindHouse) / lit, 0.9f, 1.1f);
    }
}

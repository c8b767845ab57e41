using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class RenderingTests
{
    private static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor");

    [Fact]
    public void A_tank_stands_on_a_plane_under_the_sky()
    {
        using var scene = new DrawnScene(1280, 720);
        scene.AddGround(new Color(0.52f, 0.47f, 0.33f));
        TestTank.Create(Paint(new Color(0.33f, 0.38f, 0.24f)), Paint(new Color(0.12f, 0.12f, 0.12f)), Vector3.Zero, 150);
        scene.Camera.Transform.Position = new Vector3(5, 3, -9);
        scene.Camera.Transform.LookAt(new Vector3(0, 1.2f, 0));

        Picture picture = scene.Draw().Save("tank");

        Color sky = picture.At(0.5f, 0.95f);
        Color ground = picture.At(0.1f, 0.1f);
        Color tank = picture.At(0.5f, 0.5f);
        Assert.True(sky.B > sky.R, $"The sky is {sky}.");
        Assert.True(ground.R > ground.B, $"The ground is {ground}.");
        Assert.True(tank.G > tank.B && tank.G < ground.G, $"The tank is {tank}.");
    }

    private static Material Paint(Color color)
    {
        var material = new Material(Shaders.Get("lit"));
        material.Set(BaseColor, color);
        return material;
    }
}

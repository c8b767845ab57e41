using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class EdgeTests
{
    [Theory]
    [InlineData(1, false, false)]
    [InlineData(1, true, true)]
    [InlineData(4, false, true)]
    public void A_slanted_edge_gets_shades_between_its_sides_when_it_is_smoothed(int samples, bool smoothsEdges, bool hasShades)
    {
        using var scene = new DrawnScene();
        scene.Pipeline.Quality = new RenderQuality { MsaaSamples = samples, EnableFxaa = smoothsEdges };
        scene.Camera.Clear = ClearMode.Color;
        AddSlantedSquare(scene);

        Assert.Equal(hasShades, scene.Draw().Share(IsBetween) > 0.0003f);
    }

    /// <summary>With a software renderer, cameras draw without MSAA, so the test asks for it explicitly.</summary>
    [Fact]
    public void Whoever_reads_a_picture_with_samples_gets_their_mean_as_it_is_now()
    {
        using var scene = new DrawnScene();
        using var target = new RenderTexture(new TextureInfo(64, 64, PixelFormat.Rgba8) { Samples = 4 }, PixelFormat.Depth32F);
        using var copy = new RenderTexture(64, 64, depth: null);
        MeshRenderer square = AddSlantedSquare(scene);
        scene.Draw();

        var commands = new CommandList();
        commands.SetTarget(target);
        commands.ClearColor(new Vector4(0, 0, 0, 1));
        commands.ClearDepth();
        commands.SetView(new CameraView(Vector3.Zero, Quaternion.Identity, Projection.Perspective(60, 1, 0.1f), target.Size));
        commands.DrawMesh(square.Mesh!, square.Transform.Matrix, square.Material!);
        commands.Copy(target, copy);
        commands.SetTarget(target);
        commands.ClearColor(Vector4.One);
        scene.Pipeline.Device.Submit(commands);

        Assert.InRange(Read(copy).Share(IsBetween), 0.005f, 0.1f);
        Assert.Equal(1, Read(target).Share(static color => color.G == 1));

        Picture Read(Texture texture)
        {
            PixelBlock? block = null;
            scene.Pipeline.Device.Read(texture, new RectInt(0, 0, 64, 64), read => block = read);
            scene.Host.StepFrame(0.02f);
            return new Picture(block!);
        }
    }

    private static bool IsBetween(Color color) => color.G is > 0.15f and < 0.7f;

    private static MeshRenderer AddSlantedSquare(DrawnScene scene)
    {
        var builder = new MeshBuilder();
        builder.AddQuad(new Vector3(-1, -1.4f, 0), new Vector3(2.4f, 0.5f, 0), new Vector3(-0.5f, 2.4f, 0));
        return scene.Add(builder.Build("square"), DrawnScene.Plain(Color.White), new Vector3(0, 0, 5));
    }
}

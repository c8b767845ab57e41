using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>A scene with a sun, and a camera that renders into a texture.</summary>
public sealed class DrawnScene : IDisposable
{
    private readonly OffscreenGl _gl;

    /// <param name="hasSamples">Allows multisampling, although a software driver renders.</param>
    /// <param name="clock">Replaces the tests' own clock, with which each frame waits for background work.</param>
    public DrawnScene(int width = 320, int height = 180, bool hasSamples = false, IClock? clock = null)
    {
        _gl = OffscreenGl.Take(hasSamples);
        Host = new SceneHost(clock ?? new StepClock());
        Pipeline = Host.AddService(new RenderPipeline(_gl.Device));
        Target = new RenderTexture(width, height, depth: null) { Name = "test picture" };
        Camera = Scene.Create("camera").Add<Camera>(c => c.Target = Target);
        Sun = Scene.Create("sun").Add<Light>(l => (l.Intensity, l.Color) = (2.6f, new Color(1, 0.95f, 0.87f)));
        Sun.Transform.LocalRotation = Turn.Euler(42, 35, 0);
    }

    public SceneHost Host { get; }
    public RenderPipeline Pipeline { get; }
    public RenderTexture Target { get; }
    public Camera Camera { get; }
    public Light Sun { get; }

    public MeshRenderer Add(Mesh mesh, Material material, Vector3 position = default)
    {
        MeshRenderer renderer = Scene.Create(mesh.Name).Add<MeshRenderer>(r => (r.Mesh, r.Material) = (mesh, material));
        renderer.Transform.Position = position;
        return renderer;
    }

    public MeshRenderer AddBox(Vector3 position, Vector3 size, Color color)
    {
        var builder = new MeshBuilder();
        builder.AddBox(Vector3.Zero, size);
        return Add(builder.Build("box"), Paint(color), position);
    }

    /// <summary>A material that shows its colour unchanged in any light.</summary>
    public static Material Plain(Color color) => Make("unlit", color);
    public static Material Paint(Color color) => Make("lit", color);
    public static Material Glass(Color color) => Make("transparent", color);

    private static Material Make(string shader, Color color)
    {
        var material = new Material(Shaders.Get(shader));
        material.Set(ShaderProperty.Id("_BaseColor"), color);
        return material;
    }

    public MeshRenderer AddGround(Color color, float size = 400)
    {
        var builder = new MeshBuilder();
        builder.AddQuad(new Vector3(-size / 2, 0, -size / 2), Vector3.UnitX * size, Vector3.UnitZ * size);
        Material material = Paint(color);
        material.Set(ShaderProperty.Id("_Smoothness"), 0.1f);
        return Add(builder.Build("ground"), material);
    }

    public Picture Draw()
    {
        Host.StepFrame(0.02f);
        PixelBlock? block = null;
        _gl.Device.Read(Target, new RectInt(0, 0, Target.Width, Target.Height), b => block = b);
        for (int frame = 0; frame < 20 && block is null; frame++)
            Host.StepFrame(0.02f);
        return new Picture(block ?? throw new InvalidOperationException("The picture has not come back from the graphics card."));
    }

    public void Dispose()
    {
        Host.Dispose();
        Target.Dispose();
        _gl.Dispose();
    }
}

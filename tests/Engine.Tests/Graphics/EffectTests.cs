using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Particles, ribbons and glass as the camera sees them.</summary>
public sealed class EffectTests
{
    private static readonly Color Red = new(1, 0, 0), Green = new(0, 1, 0);

    [Fact]
    public void Smoke_hides_what_is_behind_it_and_not_what_is_in_front()
    {
        using var scene = new DrawnScene();
        scene.AddBox(new Vector3(0, 0, 12), new Vector3(20, 20, 0.1f), Green);
        scene.AddBox(new Vector3(-2, 0, 4), new Vector3(1, 20, 0.1f), Green);
        AddPuff(new Vector3(0, 0, 8), size: 6, Red);

        Picture picture = scene.Draw();
        Assert.True(IsRed(picture.At(0.5f, 0.5f)), $"The wall shows through: {picture.At(0.5f, 0.5f)}.");
        Assert.False(IsRed(picture.At(0.18f, 0.5f)), "The post is behind the smoke.");
        Assert.False(IsRed(picture.At(0.9f, 0.5f)), "The smoke is everywhere.");
    }

    [Fact]
    public void What_blends_is_no_white_square_while_its_picture_is_on_the_way()
    {
        using var scene = new DrawnScene();
        using var picture = new Texture(new TextureInfo(1, 1, PixelFormat.Rgba8), [new byte[] { 255, 0, 0, 255 }]);
        MeshRenderer box = scene.AddBox(new Vector3(0, 0, 5), Vector3.One, Green);
        scene.Draw();
        scene.Camera.Enabled = false;

        // Upload textures gradually, as with the real clock: with a stepped one, every texture is uploaded at once.
        scene.Pipeline.Device.Uploads.IsImmediate = false;
        Material glass = DrawnScene.Glass(Color.White);
        glass.Set(ShaderProperty.Id("_BaseMap"), picture);
        var commands = new CommandList();
        commands.SetTarget(scene.Target);
        commands.ClearColor(new Vector4(0, 1, 0, 1));
        commands.SetView(new CameraView(Vector3.Zero, Quaternion.Identity, Projection.Perspective(60, 1, 0.1f), scene.Target.Size));
        commands.DrawMesh(box.Mesh!, box.Transform.Matrix, glass);
        scene.Pipeline.Device.Execute(commands);

        Assert.Equal(1, scene.Draw().Share(static color => color.G == 1 && color.R == 0));
    }

    [Fact]
    public void Particles_stay_behind_their_emitter_or_go_with_it()
    {
        using var scene = new DrawnScene();
        ParticleSystem left = AddPuff(Vector3.Zero, size: 1, Red), taken = AddPuff(Vector3.Zero, size: 1, Red);
        taken.Space = ParticleSpace.Emitter;
        scene.Draw();
        left.Transform.Position = taken.Transform.Position = new Vector3(50, 0, 0);
        scene.Draw();
        Assert.InRange(left.Cloud.Bounds.Center.X, -0.1f, 0.1f);
        Assert.InRange(taken.Cloud.Bounds.Center.X, 49.9f, 50.1f);
    }

    [Fact]
    public void Sparks_bounce_off_the_ground_and_light_others_where_they_do()
    {
        using var scene = new DrawnScene();
        Scene.Create("ground").Add<BoxCollider>(box => (box.Center, box.Size) = (new Vector3(0, -1, 0), new Vector3(100, 2, 100)));
        ParticleSystem smoke = Scene.Create("smoke").Add<ParticleSystem>(s => (s.Lifetime, s.Speed) = (100, 0));
        ParticleSystem sparks = AddPuff(new Vector3(0, 2, 0), size: 0.1f, Red, count: 20);
        (sparks.Gravity, sparks.Shape.Kind, sparks.Collision) = (1, ParticleShapeKind.Sphere, new ParticleCollision { Bounce = 0.5f });
        sparks.Children = [new ParticleSubEmitter { System = smoke, When = ParticleMoment.Collision }];
        for (int i = 0; i < 60; i++)
            scene.Host.StepFrame(0.04f);

        Assert.InRange(sparks.Cloud.Bounds.Min.Y, -0.4f, 1);
        Assert.InRange(smoke.Count, 20, 1000);
        Assert.InRange(smoke.Cloud.Bounds.Center.Y, -1.1f, 1.5f);
    }

    [Fact]
    public void Fire_is_bright_in_a_thermal_picture_and_coloured_smoke_is_not()
    {
        using var scene = new DrawnScene();
        scene.Camera.Profile = RenderProfile.Thermal;
        scene.Camera.Clear = ClearMode.Color;
        AddPuff(new Vector3(-2, 0, 8), size: 3, Color.White, heat: 1);
        AddPuff(new Vector3(2, 0, 8), size: 3, Color.White);
        Picture picture = scene.Draw();
        Assert.InRange(picture.Brightness(0.36f, 0.5f), 0.6f, 1);
        Assert.InRange(picture.Brightness(0.64f, 0.5f), 0, 0.3f);
    }

    [Fact]
    public void A_trail_follows_its_node_and_is_forgotten_when_told()
    {
        using var scene = new DrawnScene();
        TrailRenderer trail = Scene.Create("shell").Add<TrailRenderer>(t => (t.Material, t.Width, t.Tint, t.Seconds) = (Smoke("ribbon"), 1, Red, 10));
        for (int i = 0; i <= 20; i++)
        {
            trail.Transform.Position = new Vector3(-4 + i * 0.2f, 0, 8);
            scene.Host.StepFrame(0.02f);
        }

        Picture picture = scene.Draw();
        Assert.True(IsRed(picture.At(0.35f, 0.5f)));
        Assert.False(IsRed(picture.At(0.65f, 0.5f)), "It runs ahead of its node.");

        // After a jump and a clear, the trail leaves no streak across the map.
        trail.Transform.Position = new Vector3(4, 0, 8);
        trail.Clear();
        picture = scene.Draw();
        Assert.Equal(0, picture.Share(IsRed));
    }

    [Fact]
    public void A_flat_line_lies_on_the_ground_and_leads_back_to_its_start()
    {
        using var scene = new DrawnScene();
        scene.Camera.Transform.SetPose(new Vector3(0, 10, 0), Turn.Euler(90, 0, 0));
        Scene.Create("border").Add<LineRenderer>(line =>
        {
            (line.Material, line.Width, line.Tint, line.IsFlat, line.IsClosed) = (Smoke("ribbon"), 1, Red, true, true);
            line.Points = [new(-3, 0, -3), new(3, 0, -3), new(3, 0, 3), new(-3, 0, 3)];
        });
        Picture picture = scene.Draw();
        foreach ((float x, float y) in new[] { (0.5f, 0.24f), (0.5f, 0.76f), (0.354f, 0.5f), (0.646f, 0.5f) })
            Assert.True(IsRed(picture.At(x, y)), $"The border is open at {x}, {y}.");
        Assert.False(IsRed(picture.At(0.5f, 0.5f)));
    }

    private static bool IsRed(Color color) => color.R > color.G * 1.5f && color.R > color.B * 1.5f;

    private static ParticleSystem AddPuff(Vector3 place, float size, Color tint, int count = 1, float heat = 0)
    {
        SceneObject node = Scene.Create("puff");
        node.Transform.Position = place;
        return node.Add<ParticleSystem>(s =>
        {
            (s.Lifetime, s.Speed, s.Size, s.Tint) = (100, count > 1 ? 2 : 0, size, tint);
            s.Emission.Bursts = [new ParticleBurst { Count = count }];
            s.Look.Material = Smoke("particle", heat);
        });
    }

    private static Material Smoke(string shader, float heat = 0)
    {
        var material = new Material(Shaders.Get(shader));
        material.Set(ShaderProperty.Id("_BaseMap"), Plain(new Color(1, heat, 0)));
        return material;
    }

    private static Texture White() => Plain(Color.White);

    private static Texture Plain(Color color) =>
        new(new TextureInfo(1, 1, PixelFormat.Rgba8), [[(byte)(color.R * 255), (byte)(color.G * 255), (byte)(color.B * 255), 255]]);
}

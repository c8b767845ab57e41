using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class DetailTests
{
    private static readonly Color Red = new(0.9f, 0.05f, 0.05f);
    private static readonly Color Blue = new(0.05f, 0.05f, 0.9f);

    [Fact]
    public void A_group_shows_the_form_that_fits_its_size_in_the_picture()
    {
        using var scene = new DrawnScene();
        LodGroup group = MakeGroup(scene);

        // Distance from the camera in metres, the forced level of detail (-1: none), and the colour that must be visible (null: that of the
        // background).
        (float Distance, int Forced, Color? Seen)[] cases = [(5, -1, Red), (40, -1, Blue), (400, -1, null), (40, 0, Red), (5, 1, Blue)];
        foreach ((float distance, int forced, Color? seen) in cases)
        {
            group.Transform.Position = new Vector3(0, 0, distance);
            group.ForcedLevel = forced;
            Color color = scene.Draw().At(0.5f, 0.5f, 0);
            bool isRight = seen is { } expected ? MathF.Abs(color.R - expected.R) + MathF.Abs(color.B - expected.B) < 0.3f : color.G > 0.3f;
            Assert.True(isRight, $"At {distance} m with level {forced} the picture shows {color}.");
        }
    }

    [Fact]
    public void Rules_can_ask_for_the_level_without_a_picture()
    {
        using var host = new SceneHost(new StepClock());
        Camera camera = Scene.Create("camera").Add<Camera>();
        var near = Scene.Create("near").Add<MeshRenderer>(r => r.Mesh = Box());
        LodGroup group = near.Object.Add<LodGroup>(g => g.Levels = [new LodLevel { Height = 0.1f, Renderers = [near] }, new LodLevel { Height = 0.01f }]);

        group.Transform.Position = new Vector3(0, 0, 3);
        Assert.Equal(0, group.LevelFor(camera));
        group.Transform.Position = new Vector3(0, 0, 50);
        Assert.Equal(1, group.LevelFor(camera));
        group.Transform.Position = new Vector3(0, 0, 5000);
        Assert.Equal(-1, group.LevelFor(camera));

        SceneObject copy = Scene.Instantiate(group.Object);
        Assert.Same(copy.Get<MeshRenderer>(), copy.Get<LodGroup>()!.Levels[0].Renderers[0]);
    }

    [Fact]
    public void Links_stand_where_a_job_put_them_and_follow_their_vehicle()
    {
        using var scene = new DrawnScene();
        ChainRenderer chain = Scene.Create("belt").Add<ChainRenderer>(c => (c.Meshes, c.Materials) = ([Box(), Box()], [DrawnScene.Plain(Red), DrawnScene.Plain(Blue)]));
        chain.SetCount(4);
        chain.Transform.Position = new Vector3(0, 1, 10);

        chain.CompleteAfter(Jobs.Schedule(new PlaceInRow(chain.Links), 4, 1));
        Picture picture = scene.Draw();

        for (int i = 0; i < 4; i++)
        {
            Vector3 place = scene.Camera.WorldToScreen(new Vector3(i * 2 - 3, 1, 10));
            Color color = picture.At(place.X / picture.Size.X, place.Y / picture.Size.Y, 0);
            Assert.True(i % 2 == 0 ? color.R > color.B * 2 : color.B > color.R * 2, $"Link {i} is {color}.");
        }
    }

    [Fact]
    public void A_mesh_changes_while_it_is_shown()
    {
        using var scene = new DrawnScene();
        var mesh = new DynamicMesh(8, 12);
        scene.Add(mesh, DrawnScene.Plain(Red), new Vector3(0, 0, 5));
        scene.Draw();

        // A pane on the left, then a second one on the right in its own part of the arrays.
        AddPane(0, -2);
        Picture one = scene.Draw();
        AddPane(1, 2);
        Picture two = scene.Draw();
        mesh.IndexCount = 0;
        Picture none = scene.Draw();

        Assert.Equal([true, false], SeenIn(one));
        Assert.Equal([true, true], SeenIn(two));
        Assert.Equal([false, false], SeenIn(none));

        void AddPane(int number, float x)
        {
            int first = number * 4;
            Vector3[] corners = [new(x - 1, -1, 0), new(x - 1, 1, 0), new(x + 1, 1, 0), new(x + 1, -1, 0)];
            corners.CopyTo(mesh.Positions, first);
            int[] indices = [first, first + 1, first + 2, first, first + 2, first + 3];
            indices.CopyTo(mesh.Indices, number * 6);
            mesh.VerticesChanged(first, 4);
            mesh.IndicesChanged(number * 6, 6);
            mesh.IndexCount = (number + 1) * 6;
            mesh.SetBounds(Bounds.Of(mesh.Positions));
        }

        static bool[] SeenIn(Picture picture) => [IsRed(picture.At(0.3f, 0.5f)), IsRed(picture.At(0.7f, 0.5f))];
    }

    private static bool IsRed(Color color) => color.R > color.G * 2;

    private static Mesh Box()
    {
        var builder = new MeshBuilder();
        builder.AddBox(Vector3.Zero, Vector3.One);
        return builder.Build("box");
    }

    private static LodGroup MakeGroup(DrawnScene scene)
    {
        SceneObject thing = Scene.Create("thing");
        MeshRenderer fine = scene.Add(Box(), DrawnScene.Plain(Red));
        MeshRenderer coarse = scene.Add(Box(), DrawnScene.Plain(Blue));
        fine.Transform.Parent = coarse.Transform.Parent = thing.Transform;
        return thing.Add<LodGroup>(g => g.Levels = [new LodLevel { Height = 0.1f, Renderers = [fine] }, new LodLevel { Height = 0.005f, Renderers = [coarse] }]);
    }

    private readonly struct PlaceInRow(WorldPose[] links) : IRangeJob
    {
        public void Execute(int start, int end)
        {
            for (int i = start; i < end; i++)
                links[i] = new WorldPose(new Vector3(i * 2 - 3, 0, 0), Quaternion.Identity);
        }
    }
}

/*
 * Draws terrain and plants and judges the pictures by colour and brightness. In the terrain tests,
 * Field computes a height grid, AddGround centres it on the world origin, and Floor lays a red
 * sheet beneath, so red in the picture means that the ground is open there. The plant tests use
 * boxes whose brightness tells which level of detail is drawn. Grid indices and world positions
 * differ by Cells / 2, which matters when picking points to look at.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class TerrainTests
{
    private const int Cells = 256;

    private static readonly Color Red = new(0.9f, 0.05f, 0.05f);

    [Fact]
    public void Holes_and_craters_uncover_what_lies_below()
    {
        using var scene = new DrawnScene();
        bool[] holes = new bool[Cells * Cells];
        // Holes belong to cells and are stored 256 to a row, while heights belong to corners and
        // are stored 257 to a row. The two index formulas must not be mixed.
        Each(96, 100, 128, (x, z) => holes[z * Cells + x] = true);
        HeightField field = Field(static (_, _) => 0, holes);
        TerrainRenderer ground = AddGround(field);
        Floor(-4);
        scene.Camera.Transform.SetPose(new Vector3(0, 60, 0), Turn.Euler(90, 0, 0));

        Picture before = scene.Draw();

        // The crater's bottom at -6 lies below the floor at -4, so the floor shows through.
        // Heights are edited in place, and the renderer is then told the changed range.
        Each(150, 160, 128, (x, z) => field.Heights[z * (Cells + 1) + x] = -6);
        // Both ends are included: the loop above changed x from 150 to 159 and z from 118 to 137.
        ground.HeightsChanged(150, 118, 159, 137);
        Picture after = scene.Draw().Save("terrain-crater");

        Vector2 hole = At(98, 128);
        Vector2 crater = At(155, 128);
        Assert.True(IsRed(before.At(hole.X, hole.Y)), $"The hole is {before.At(hole.X, hole.Y)}.");
        Assert.False(IsRed(before.At(crater.X, crater.Y)), "The ground was open before anything hit it.");
        Assert.True(IsRed(after.At(crater.X, crater.Y)), $"The crater is {after.At(crater.X, crater.Y)}.");

        // Turns a grid corner into a fraction of the picture. Corner (98, 128), the middle of the
        // hole, is world (-30, 0, 0).
        Vector2 At(int x, int z)
        {
            Vector3 place = scene.Camera.WorldToScreen(new Vector3(x - Cells / 2, 0, z - Cells / 2));
            return new Vector2(place.X, place.Y) / scene.Target.Size;
        }
    }

    [Fact]
    public void Coarse_pieces_far_off_leave_no_cracks()
    {
        using var scene = new DrawnScene(640, 360);
        // The low bias calls for coarse pieces even nearby, and antialiasing is off because it
        // could blend a thin crack away.
        scene.Pipeline.Quality = new RenderQuality { LodBias = 0.05f, EnableFxaa = false };
        // The second wave repeats about every five cells, so coarse and fine pieces disagree along
        // their borders unless the gaps are closed.
        AddGround(Field(static (x, z) => 6 * MathF.Sin(x * 0.11f) * MathF.Cos(z * 0.07f) + 0.8f * MathF.Sin(x * 1.3f + z)));
        // The terrain never falls below -6.8, so the floor at -9 can show only through a crack.
        Floor(-9);
        scene.Camera.Transform.Position = new Vector3(-100, 25, -100);
        scene.Camera.Transform.LookAt(new Vector3(40, -8, 40));

        Picture picture = scene.Draw().Save("terrain-cracks");

        Assert.Equal(0, picture.Share(IsRed));
        // Guards against an empty picture, which would also contain no red.
        Assert.True(picture.Brightness(0.5f, 0.3f) > 0.05f, "There is no ground.");
    }

    [Fact]
    public void A_plant_passes_from_form_to_form_without_a_jump_or_a_gap()
    {
        using var scene = new DrawnScene();
        scene.Sun.Transform.LocalRotation = Quaternion.Identity;
        scene.Sun.Intensity = 0.5f;
        scene.Pipeline.Quality = new RenderQuality { ShadowCascades = 0, EnableFxaa = false };
        (scene.Camera.Clear, scene.Camera.Background) = (ClearMode.Color, Color.Red);
        // The last two forms look alike, so the passage from the first form is what changes the
        // brightness. The fourth number of a place enlarges the one-unit bush to ten, which puts
        // its middle at the camera's height of 5.
        var kind = new PlantKind { Material = new Material(Shaders.Get("plant")), Levels = [Bush(1), Bush(0.1f), Bush(0.1f)], Places = [0, 0, 0, 10] };
        Scene.Create("plants").Add<PlantRenderer>(r => r.Cover = new PlantCover { Kinds = [kind] });

        Color[] seen = [.. Enumerable.Range(28, 16).Select(distance =>
        {
            scene.Camera.Transform.Position = new Vector3(0, 5, -distance);
            return scene.Draw().At(0.5f, 0.5f, reach: 8);
        })];

        float change = seen[0].G - seen[^1].G;
        Assert.True(change > 0.2f, "the forms look alike");
        // The steps from distance 28 to 43 must share the darkening: with a total of 0.5, no
        // single step may take more than 0.15. The small negative bound allows for noise.
        Assert.All(seen.Zip(seen[1..]), step => Assert.InRange(step.First.G - step.Second.G, -0.02f, change * 0.3f));
        // The plants are grey, so a surplus of red can come only from the background.
        Assert.All(seen, color => Assert.True(color.R < color.G + 0.1f, "the background shows through"));
    }

    [Fact]
    public void Plants_take_simpler_forms_with_distance()
    {
        using var scene = new DrawnScene();
        scene.Sun.Transform.LocalRotation = Quaternion.Identity;
        scene.Sun.Intensity = 0.5f;
        scene.Pipeline.Quality = new RenderQuality { ShadowCascades = 0 };

        // Each coarser LOD is darker, so that the image tells which one is drawn.
        var kind = new PlantKind { Material = new Material(Shaders.Get("plant")), Levels = [Bush(1), Bush(0.4f), Bush(0.1f)] };
        (float X, float Z)[] places = [(-12, 25), (0, 90), (40, 200)];
        kind.Places = [.. places.SelectMany(static at => new[] { at.X, 0, at.Z, 10 })];
        Scene.Create("plants").Add<PlantRenderer>(r => r.Cover = new PlantCover { Kinds = [kind] });
        scene.Camera.Transform.Position = new Vector3(0, 5, 0);

        Picture picture = scene.Draw();

        float[] light = Array.ConvertAll(places, at =>
        {
            Vector3 place = scene.Camera.WorldToScreen(new Vector3(at.X, 5, at.Z));
            return picture.Brightness(place.X / picture.Size.X, place.Y / picture.Size.Y, 1);
        });
        Assert.True(light[0] > light[1] * 1.15f && light[1] > light[2] * 1.15f, $"Near, middle and far: {string.Join(", ", light)}.");
    }

    private static Mesh Bush(float light)
    {
        var builder = new MeshBuilder { Color = new Color(light, light, light) };
        builder.AddBox(new Vector3(0, 0.5f, 0), Vector3.One);
        return builder.Build("bush");
    }

    /// <summary>
    /// The added 0.1 keeps nearly black colours from counting as red.
    /// </summary>
    private static bool IsRed(Color color) => color.R > color.G * 2 + 0.1f;

    /// <summary>
    /// Visits 20 rows around middle and the columns from from up to, but not including, to.
    /// </summary>
    private static void Each(int from, int to, int middle, Action<int, int> change)
    {
        for (int z = middle - 10; z < middle + 10; z++)
        {
            for (int x = from; x < to; x++)
                change(x, z);
        }
    }

    private static HeightField Field(Func<float, float, float> height, bool[]? holes = null)
    {
        // Cells have corners on both sides, hence one more height than cells in each direction.
        // Index 258 is x = 1, z = 1.
        float[] heights = new float[(Cells + 1) * (Cells + 1)];
        for (int i = 0; i < heights.Length; i++)
            heights[i] = height(i % (Cells + 1), i / (Cells + 1));
        return new HeightField(Cells, Cells, 1, heights, holes);
    }

    private static TerrainRenderer AddGround(HeightField field)
    {
        SceneObject ground = Scene.Create("ground");
        ground.Transform.Position = new Vector3(-Cells / 2, 0, -Cells / 2);
        return ground.Add<TerrainRenderer>(r => (r.Field, r.Look) = (field, new TerrainLook()));
    }

    /// <summary>A floor that shows wherever the terrain has a hole.</summary>
    private static void Floor(float height)
    {
        var builder = new MeshBuilder();
        // The sheet ends one unit inside the terrain's edge, so that it does not stick out past
        // the rim and show red there.
        builder.AddQuad(new Vector3(-Cells / 2 + 1, height, -Cells / 2 + 1), Vector3.UnitX * (Cells - 2), Vector3.UnitZ * (Cells - 2));
        Scene.Create("floor").Add<MeshRenderer>(r => (r.Mesh, r.Material) = (builder.Build("floor"), DrawnScene.Plain(Red)));
    }
}

/*
 * Draws small scenes with the whole pipeline and checks colours at relative places of the picture,
 * where x runs from left to right and y from the bottom up. Many tests draw twice and change one
 * thing in between, so the first picture is the yardstick for the second and the order of the
 * steps matters. Most shapes are the two metre quad from Pane, set in front of a camera that
 * stands at the origin and looks along positive Z. The last tests leave the picture aside and
 * check draw commands and memory.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Images are checked for what they must show, never against stored ones: GPUs and drivers differ.</summary>
public sealed class RenderingTests
{
    private static readonly Color Red = new(0.9f, 0.1f, 0.1f);
    private static readonly Color Blue = new(0.1f, 0.1f, 0.9f);
    private static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor");
    private static readonly ShaderProperty BaseMap = ShaderProperty.Id("_BaseMap");

    [Fact]
    public void A_tank_stands_on_a_plane_under_the_sky()
    {
        using var scene = new DrawnScene(1280, 720);
        scene.AddGround(new Color(0.52f, 0.47f, 0.33f));
        TestTank.Create(DrawnScene.Paint(new Color(0.33f, 0.38f, 0.24f)), DrawnScene.Paint(new Color(0.12f, 0.12f, 0.12f)), Vector3.Zero, 150);
        scene.Camera.Transform.Position = new Vector3(5, 3, -9);
        // The camera looks at a point 1.2 m above the tank's origin, so the middle of the picture
        // falls on the tank.
        scene.Camera.Transform.LookAt(new Vector3(0, 1.2f, 0));

        Picture picture = scene.Draw().Save("tank");

        Color sky = picture.At(0.5f, 0.95f);
        Color ground = picture.At(0.1f, 0.1f);
        Color tank = picture.At(0.5f, 0.5f);
        Assert.True(sky.B > sky.R, $"The sky is {sky}.");
        Assert.True(ground.R > ground.B, $"The ground is {ground}.");
        // The paint has more green than blue, 0.38 to 0.24, and less green than the ground's 0.47.
        // Both conditions together tell the tank from the sky and from the plane.
        Assert.True(tank.G > tank.B && tank.G < ground.G, $"The tank is {tank}.");
        Assert.True(picture.Brightness(0.62f, 0.36f) < ground.G * 0.6f, "Nothing lies in the tank's shadow.");
    }

    /// <summary>Some drivers have no working multi-draw. There each shape has a draw call of its own, and the image must be the same.</summary>
    [Fact]
    public void Each_shape_with_a_call_of_its_own_gives_the_same_picture()
    {
        using var scene = new DrawnScene();
        // The device can have switched multi-draw off already. Both pictures would then be made
        // with single calls, and their equality would say nothing.
        Assert.True(scene.Pipeline.Device.UseMultiDraw, "This driver mixes up shapes, or the device has misjudged it.");
        scene.AddGround(new Color(0.52f, 0.47f, 0.33f));
        scene.Camera.Transform.Position = new Vector3(0, 6, -12);
        scene.Camera.Transform.LookAt(Vector3.Zero);
        for (int i = 0; i < 40; i++)
        {
            // A mix of equal meshes, which become instances of one draw command, different meshes, mirrored objects and glass.
            var builder = new MeshBuilder();
            // Four heights take turns, 0.3, 0.6, 0.9 and 1.2: box 7 has the remainder 3 and so a
            // height of 1.2. Every round builds a mesh of its own, and the copies below share it.
            builder.AddBox(Vector3.Zero, new Vector3(0.5f, 0.3f + i % 4 * 0.3f, 0.5f));
            Mesh mesh = builder.Build($"box {i}");
            Material material = i % 5 == 0 ? DrawnScene.Glass(new Color(0.3f, 0.6f, 0.9f, 0.5f)) : DrawnScene.Paint(i % 2 == 0 ? Red : Blue);
            // One to three copies stand above each other, 79 objects in all, in a grid of eight
            // columns and five rows. Box 10 goes to column 2, row 1. Every seventh box is mirrored
            // in X, which leaves its outline alone but turns the winding of its triangles round.
            for (int copy = 0; copy < 1 + i % 3; copy++)
                scene.Add(mesh, material, new Vector3(i % 8 * 1.4f - 5, copy, i / 8 * 1.6f - 3)).Transform.LocalScale = new Vector3(i % 7 == 0 ? -1 : 1, 1, 1);
        }

        Picture joined = scene.Draw().Save("joined draws");
        // Has to be read now, since the next draw replaces the statistics.
        int few = scene.Pipeline.Stats.DrawCalls;
        scene.Pipeline.Device.UseMultiDraw = false;
        Picture single = scene.Draw().Save("single draws");
        Assert.True(scene.Pipeline.Stats.DrawCalls > few + 20, $"{few} calls became {scene.Pipeline.Stats.DrawCalls}.");
        // Both pictures come from the same driver in the same run, so they can be required to
        // match without tolerance.
        Assert.Equal(0, joined.DifferenceTo(single));
    }

    [Fact]
    public void The_nearer_thing_hides_the_further_one_at_any_distance()
    {
        using var scene = new DrawnScene();
        // The furthest pane stands at 20,100 m and has to lie before the far plane.
        scene.Camera.Far = 100_000;
        (float Distance, float X)[] pairs = [(0.5f, -0.5f), (50, 0), (20_000, 0.5f)];
        foreach ((float distance, float x) in pairs)
        {
            // The farther of two objects is drawn last, and is only half a percent farther away.
            float size = distance * 0.2f;
            // Position and size both grow with the distance, so the three pairs look equally large
            // and stay apart at x / z of -0.5, 0 and 0.5.
            var near = new Vector3(x * distance, 0, distance);
            // The queues make the blue pane come second, so nothing but the depth test can keep it
            // behind. The gap is 2.5 mm for the nearest pair and 100 m for the furthest. The blue
            // pane is larger as well and would cover the red one wherever the test failed.
            Place(near, size, DrawnScene.Plain(Red)).Material!.Queue = 2000;
            Place(near * 1.005f, size * 1.5f, DrawnScene.Plain(Blue)).Material!.Queue = 2001;
        }

        Picture picture = scene.Draw();

        foreach ((float _, float x) in pairs)
        {
            // The point (x, 0, 1) lies on the same ray from the camera as (x * distance, 0,
            // distance), so one formula finds the middle of each pair. Dividing by the picture's
            // size turns pixels into the 0 to 1 that At expects.
            Vector3 place = scene.Camera.WorldToScreen(new Vector3(x, 0, 1));
            Color color = picture.At(place.X / picture.Size.X, place.Y / picture.Size.Y);
            Assert.True(color.R > color.B, $"At {x} the further thing shows through: {color}.");
        }

        MeshRenderer Place(Vector3 at, float size, Material material)
        {
            MeshRenderer pane = scene.Add(Pane(), material, at);
            // The pane is two metres wide, so half the wanted size is the right scale.
            pane.Transform.LocalScale = new Vector3(size / 2);
            return pane;
        }
    }

    [Fact]
    public void A_far_corner_of_the_map_looks_like_its_middle()
    {
        using var scene = new DrawnScene();
        Picture At(Vector3 corner)
        {
            MeshRenderer box = scene.AddBox(corner + new Vector3(0, 0, 1), new Vector3(0.5f), Red);
            scene.Camera.Transform.Position = corner;
            Picture picture = scene.Draw();
            // Removed at once, so the next picture holds its own box and no other.
            box.Object.DestroyNow();
            return picture;
        }

        Picture middle = At(Vector3.Zero);
        // At 16384 neighbouring float values are about 2 mm apart. Arithmetic on absolute
        // positions would move edges and shading here, while near the origin it would not.
        Picture far = At(new Vector3(16384, 0, -16384));
        for (float x = 0.05f; x < 1; x += 0.05f)
            Assert.Equal(middle.Brightness(x, 0.5f, 0), far.Brightness(x, 0.5f, 0), 0.03f);
    }

    [Fact]
    public void Glass_shows_what_is_behind_it_however_it_was_added()
    {
        using var scene = new DrawnScene();
        scene.Sun.Enabled = false;
        // The nearest pane is added first, which is the wrong order for blending. Mixed half and
        // half without light, far to near gives about (0.53, 0.33, 0.73), with blue ahead. In the
        // order of adding the result would be (0.73, 0.33, 0.53), with red ahead.
        scene.Add(Pane(), DrawnScene.Glass(Blue with { A = 0.5f }), new Vector3(0, 0, 4));
        scene.Add(Pane(), DrawnScene.Glass(Red with { A = 0.5f }), new Vector3(0, 0, 6));
        scene.Add(Pane(), DrawnScene.Plain(Color.White), new Vector3(0, 0, 8));

        Color color = scene.Draw().At(0.5f, 0.5f);

        Assert.True(color.B > color.R && color.R > color.G, $"The blue pane should be in front: {color}.");
    }

    [Fact]
    public void Overrides_change_one_renderer_alone()
    {
        using var scene = new DrawnScene();
        Material material = DrawnScene.Plain(Red);
        var pane = Pane();
        scene.Add(pane, material, new Vector3(-1, 0, 3));
        MeshRenderer special = scene.Add(pane, material, new Vector3(1, 0, 3));
        // Both renderers share the mesh and the material. A colour that leaked into the material
        // would turn the left pane blue too.
        special.Overrides.Set(BaseColor, Blue);

        Picture picture = scene.Draw();
        Assert.True(picture.At(0.3f, 0.5f).R > 0.5f);
        Assert.True(picture.At(0.7f, 0.5f).B > 0.5f);

        special.Overrides.Clear();
        Assert.True(scene.Draw().At(0.7f, 0.5f).R > 0.5f, "The override stayed after it was taken back.");
    }

    [Fact]
    public void Camouflage_replaces_the_paint_and_nothing_else()
    {
        using var scene = new DrawnScene();
        var material = new Material(Shaders.Get("vehiclelit"));
        material.Set(ShaderProperty.Id("_BaseMap"), new Texture(new TextureInfo(1, 1, PixelFormat.Rgba8), [[255, 0, 0, 255]]));
        // Paint on the left half, none on the right; rough and no metal on both.
        material.Set(ShaderProperty.Id("_MaskMap"), new Texture(new TextureInfo(2, 1, PixelFormat.Rgba8) { Filter = TextureFilter.Nearest }, [[255, 255, 0, 255, 255, 255, 0, 0]]));
        material.Set(ShaderProperty.Id("_CamoBlackTint"), Blue);
        scene.Add(Pane(), material, new Vector3(0, 0, 3));
        // The pattern's tint is set already, but the keyword is still off, so the paint must be
        // red. The blue in the next picture is then due to the keyword.
        Assert.True(scene.Draw().At(0.4f, 0.5f).R > 0.3f);

        material.SetKeyword("_KEYWORD_ENABLE_CAMO", true);
        Picture picture = scene.Draw();

        // The two samples lie on either side of the middle, where the mask changes from painted to
        // bare. Nearest filtering keeps that edge hard.
        Color paint = picture.At(0.4f, 0.5f);
        Color bare = picture.At(0.6f, 0.5f);
        Assert.True(paint.B > paint.R * 2, $"The paint should be blue: {paint}.");
        Assert.True(bare.R > bare.B * 2, $"What is not painted should stay red: {bare}.");

        // Darkens the base colour to a tenth. The pattern must be dimmed with it, and less than
        // half of the former blue is taken as proof.
        material.Set(BaseColor, new Color(0.1f, 0.1f, 0.1f, 1));
        Assert.True(scene.Draw().At(0.4f, 0.5f).B < paint.B / 2, "A burnt-out vehicle should be black under its pattern, too.");
    }

    [Fact]
    public void A_thermal_picture_shows_warmth_and_no_colours()
    {
        using var scene = new DrawnScene();
        scene.Camera.Profile = RenderProfile.Thermal;
        var vehicle = new Material(Shaders.Get("vehiclelit"));
        vehicle.Set(BaseColor, Blue);
        scene.Add(Pane(), vehicle, new Vector3(-1, 0, 3)).Overrides.Set(ShaderProperty.Id("_Heat"), 0.9f);
        scene.Add(Pane(), DrawnScene.Paint(Red), new Vector3(1, 0, 3));
        // This pane is nearer than the other two and wide enough for both: the rays to their
        // centres cross it at x = -0.67 and 0.67, inside its -1 to 1. If the glass kept its
        // colour, neither sample would be grey.
        scene.Add(Pane(), DrawnScene.Glass(Red), new Vector3(0, 0, 2));

        Picture picture = scene.Draw();

        Color warm = picture.At(0.3f, 0.5f);
        Color cold = picture.At(0.7f, 0.5f);
        // Equal red and blue stand for grey. The vehicle is blue and the other pane red, so a
        // remnant of either colour would show up as a difference.
        Assert.Equal(warm.R, warm.B, 0.02f);
        Assert.Equal(cold.R, cold.B, 0.02f);
        Assert.True(warm.R > cold.R * 1.5f && cold.R > 0.02f, $"{warm} should be warmer than {cold}.");
    }

    [Fact]
    public void A_camera_can_draw_into_a_texture_that_another_one_sees()
    {
        using var scene = new DrawnScene();
        using var screen = new RenderTexture(64, 64, PixelFormat.Rgba8Srgb);
        Camera spy = Scene.Create("spy").Add<Camera>(c => (c.Target, c.Clear, c.Background) = (screen, ClearMode.Color, Blue));
        spy.Transform.Position = new Vector3(100, 0, 0);
        // The pane's centre is 1.2 m to the right of the spy, so it spans 0.2 to 2.2 m on that
        // side. The left half of the spy's picture keeps the blue background.
        scene.Add(Pane(), DrawnScene.Plain(Red), new Vector3(101.2f, 0, 3));

        Material material = DrawnScene.Plain(Color.White);
        material.Set(BaseMap, screen);
        scene.Add(Pane(), material, new Vector3(0, 0, 2.5f));

        // The spy keeps the default order and is drawn first. Its texture is therefore filled
        // before this camera samples it.
        scene.Camera.Order = 1;
        Picture picture = scene.Draw();

        Assert.True(picture.At(0.42f, 0.5f).B > 0.5f, "The left half should show the spy's background.");
        Assert.True(picture.At(0.62f, 0.5f).R > 0.5f, "The right half should show the pane that the spy sees.");
    }

    [Fact]
    public void A_thumbnail_is_translucent_where_nothing_stands()
    {
        using var scene = new DrawnScene();
        (scene.Camera.Clear, scene.Camera.Background) = (ClearMode.Color, Color.Clear);
        scene.Add(Pane(), DrawnScene.Paint(Red), new Vector3(0, 0, 4));

        Picture picture = scene.Draw();

        // Opaque things must write an alpha of 1 and the empty background must keep its 0 through
        // to the finished picture, both exactly.
        Assert.Equal((1, 0), (picture.At(0.5f, 0.5f).A, picture.At(0.05f, 0.5f).A));
    }

    [Fact]
    public void An_overlay_camera_draws_over_what_is_nearer()
    {
        const int weapon = 30;
        using var scene = new DrawnScene();
        scene.Add(Pane(), DrawnScene.Plain(Red), new Vector3(0, 0, 2));
        scene.Add(Pane(), DrawnScene.Plain(Blue), new Vector3(0, 0, 5)).Object.Layer = weapon;
        // Takes the weapon layer away from the main camera, so the blue pane can reach the picture
        // through the overlay alone.
        scene.Camera.CullingMask = LayerMask.All.Without(LayerMask.Of(weapon));
        Assert.True(scene.Draw().At(0.5f, 0.5f).R > 0.5f);

        // Disabled, so it is not drawn as a camera of its own, but only through the Overlays list.
        // Clearing depth alone keeps the picture so far and lets the pane at 5 m cover the one at
        // 2 m.
        Camera overlay = Scene.Create("overlay").Add<Camera>(c => (c.Enabled, c.CullingMask, c.Clear) = (false, LayerMask.Of(weapon), ClearMode.Depth));
        scene.Camera.Overlays.Add(overlay);

        Assert.True(scene.Draw().At(0.5f, 0.5f).B > 0.5f);
    }

    [Fact]
    public void Volumes_grade_the_picture_where_they_hold()
    {
        using var scene = new DrawnScene();
        scene.Add(Pane(), DrawnScene.Plain(Red), new Vector3(0, 0, 2));
        PostVolume volume = Scene.Create("cellar").Add<PostVolume>(v => (v.IsGlobal, v.Profile) = (false, new PostProfile { Saturation = -100 }));
        // The volume is moved and the camera stays, so the two pictures differ in grading and in
        // nothing else.
        volume.Transform.Position = new Vector3(10, 0, 0);
        Color outside = scene.Draw().At(0.5f, 0.5f);
        Assert.True(outside.R > outside.G * 2, $"Outside it must stay red: {outside}.");

        volume.Transform.Position = Vector3.Zero;
        Color inside = scene.Draw().At(0.5f, 0.5f);
        Assert.Equal(inside.R, inside.G, 0.02f);

        // Of two volumes with the same priority, the one created later applies, even if the other was switched on after it. The query must
        // return the profile that is shown.
        Scene.Create("lamp").Add<PostVolume>(v => v.Profile = new PostProfile { Saturation = 0 });
        volume.Enabled = false;
        volume.Enabled = true;
        // A saturation of 0 leaves colours as they are, so the pixel must equal the one taken
        // outside the volume, without tolerance.
        Assert.Equal((outside, 0f), (scene.Draw().At(0.5f, 0.5f), scene.Pipeline.GetPostProfileAt(Vector3.Zero).Saturation));
    }

    [Fact]
    public void Bright_things_glow_into_the_dark_around_them()
    {
        using var scene = new DrawnScene();
        scene.Camera.Clear = ClearMode.Color;
        // Three times white is brighter than the picture can show, which gives bloom something to
        // spread. The sample lies just beside the box, on the background.
        scene.AddBox(new Vector3(0, 0, 4), new Vector3(0.5f), Color.White).Material = DrawnScene.Plain(Color.White * 3);
        float dark = scene.Draw().Brightness(0.58f, 0.5f);

        Scene.Create("look").Add<PostVolume>(v => v.Profile = new PostProfile { BloomIntensity = 0.5f });
        Assert.True(scene.Draw().Brightness(0.58f, 0.5f) > dark + 0.03f);
    }

    [Fact]
    public void A_thousand_equal_things_are_one_command_and_different_colours_one_call()
    {
        using var scene = new DrawnScene();
        var pane = Pane();
        Material red = DrawnScene.Plain(Red);
        Material blue = DrawnScene.Plain(Blue);
        // Both materials alternate along the depth, so the items have to be grouped by material to
        // end up in two commands. All of them use one mesh object, without which they could not be
        // instances of each other.
        for (int i = 0; i < 1000; i++)
            scene.Add(pane, i % 2 == 0 ? red : blue, new Vector3(0, 0, 3 + i * 0.01f));
        scene.Draw();

        var list = new DrawList();
        scene.Pipeline.World.Cull(CameraContext.QueryFor(scene.Camera.ViewFor(new Int2(320, 180)), scene.Camera, LayerMask.All, PassTag.Forward, new RenderQuality()), list);

        // A thousand instances make one command for each of the two colours, and both commands fit
        // into one run.
        Assert.Equal((1000, 2, 1), (list.InstanceCount, list.CommandCount, list.Runs.Count));
    }

    [Fact]
    public void A_steady_picture_needs_no_memory()
    {
        using var scene = new DrawnScene();
        scene.AddGround(Red);
        scene.Add(Pane(), DrawnScene.Glass(Blue), new Vector3(0, 0, 3)).Overrides.Set(BaseColor, Red);
        Scene.Create("look").Add<PostVolume>(v => v.Profile = new PostProfile { BloomIntensity = 0.5f });
        // The first frames may create buffers, programs and lists that later ones use again, so
        // they are left out of the count. OnRender is called directly because Draw would allocate
        // the picture it returns.
        for (int i = 0; i < 5; i++)
            scene.Pipeline.OnRender();

        // Counts for the current thread alone, so tests on other threads do not disturb the
        // number. Ten frames are measured so that memory taken just now and then shows as well.
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 10; i++)
            scene.Pipeline.OnRender();
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    /// <summary>
    /// Makes a quad of two by two metres around its own origin, in the plane z = 0. Each call
    /// builds a new mesh, so a test that wants instances has to keep one and pass it on.
    /// </summary>
    private static Mesh Pane()
    {
        var builder = new MeshBuilder();
        builder.AddQuad(new Vector3(-1, -1, 0), Vector3.UnitX * 2, Vector3.UnitY * 2);
        return builder.Build("pane");
    }
}

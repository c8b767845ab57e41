/*
 * Compares the brightness of pictures to show that negative, tiny and zero scales keep surfaces
 * visible and correctly lit. The wheel test draws hand-built and scaled twins one after the other
 * and passes both pictures to AssertSame. The bump and ball tests change the scale of one object
 * between draws and compare points or whole pictures.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Mirrored and stretched objects look as if they had been built that way.</summary>
public sealed class StretchTests
{
    private static readonly Color Steel = new(0.5f, 0.5f, 0.5f);

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_left_wheel_is_the_right_one_mirrored(bool isThermal)
    {
        using var scene = new DrawnScene();
        scene.Camera.Profile = isThermal ? RenderProfile.Thermal : RenderProfile.Forward;
        scene.AddGround(new Color(0.6f, 0.6f, 0.5f));
        scene.Camera.Transform.Position = new Vector3(0.6f, 1.5f, -2.5f);
        scene.Camera.Transform.LookAt(new Vector3(0, 0.6f, 0));

        Picture Show(Mesh mesh, Vector3 scale)
        {
            MeshRenderer wheel = scene.Add(mesh, DrawnScene.Paint(Steel), new Vector3(0, 0.7f, 0));
            wheel.Transform.LocalScale = scale;
            Picture picture = scene.Draw().Save($"wheel {isThermal} {scale.X}");
            // The wheel has to be gone before the next call, or the second picture would show two
            // wheels.
            wheel.Object.DestroyNow();
            return picture;
        }

        Mesh right = Wheel(1), left = Wheel(-1);
        // A negative scale reverses the winding of triangles. If culling did not follow, the
        // one-sided flag would vanish from one picture of the pair.
        AssertSame(Show(left, Vector3.One), Show(right, new Vector3(-1, 1, 1)));

        AssertSame(Show(right, Vector3.One), Show(left, new Vector3(-1, 1, 1)));
    }

    [Fact]
    public void A_bump_that_leans_upwards_still_does_in_the_mirror()
    {
        using var scene = new DrawnScene();
        var material = new Material(Shaders.Get("lit"));
        // Read as a normal, this texel has x near 0 and y near 0.8 (230 / 255 * 2 - 1), so it
        // leans along the texture's up direction. Mirroring x must leave that lean, and with it
        // the brightness, unchanged.
        var leaning = new Texture(new TextureInfo(1, 1, PixelFormat.Rgba8), [[128, 230, 255, 255]]);
        material.Set(ShaderProperty.Id("_BumpMap"), leaning);
        material.SetKeyword("_ENABLE_NORMAL", true);
        var builder = new MeshBuilder();
        builder.AddQuad(new Vector3(-1, -1, 0), Vector3.UnitX * 2, Vector3.UnitY * 2);
        MeshRenderer pane = scene.Add(builder.Build("pane"), material, new Vector3(0, 0, 3));

        float plain = scene.Draw().Brightness(0.5f, 0.5f);
        pane.Transform.LocalScale = new Vector3(-1, 1, 1);
        Assert.Equal(plain, scene.Draw().Brightness(0.5f, 0.5f), 0.01f);
    }

    [Fact]
    public void A_ball_pressed_flat_is_lit_like_a_plate()
    {
        using var scene = new DrawnScene();
        MeshRenderer ball = scene.Add(Ball(), DrawnScene.Paint(Steel), new Vector3(0, 0, 3));
        // Normals must be divided by the scale, not multiplied: (0, 0.6, -0.8) becomes (0, 0.6,
        // -80), which faces the viewer almost squarely. Points away from the middle are then as
        // bright as the middle.
        ball.Transform.LocalScale = new Vector3(1, 1, 0.01f);
        Picture flat = scene.Draw();
        Assert.Equal(flat.Brightness(0.5f, 0.5f), flat.Brightness(0.5f, 0.7f), 0.03f);
        Assert.Equal(flat.Brightness(0.5f, 0.5f), flat.Brightness(0.6f, 0.4f), 0.03f);

        // An object that is scaled to nothing along one axis is neither black nor blinding.
        ball.Transform.LocalScale = new Vector3(1, 1, 0);
        AssertSame(flat, scene.Draw(), 0.1f);
    }

    private static void AssertSame(Picture expected, Picture actual, float tolerance = 0.04f)
    {
        // Samples the centres of a 20 by 20 grid, from 0.025 to 0.975 in both directions.
        for (int i = 0; i < 400; i++)
        {
            float x = (i % 20 + 0.5f) / 20, y = (i / 20 + 0.5f) / 20;
            Assert.Equal(expected.Brightness(x, y), actual.Brightness(x, y), tolerance);
        }
    }

    /// <summary>A disc with a long hub on one side, and a flag that is only visible from the front.</summary>
    private static Mesh Wheel(float side)
    {
        var builder = new MeshBuilder();
        builder.AddLathe(new Vector3(-0.1f * side, 0, 0), Vector3.UnitX * side, 24, (0, 0), (0.6f, 0), (0.6f, 0.2f), (0.2f, 0.2f), (0.15f, 0.7f), (0, 0.7f));
        builder.AddQuad(new Vector3(side > 0 ? -0.9f : 0.5f, 0.2f, 0), Vector3.UnitX * 0.4f, Vector3.UnitY * 0.5f);
        return builder.Build("wheel");
    }

    private static Mesh Ball()
    {
        // 17 rings run from pole to pole with 33 corners each; the last corner of a ring repeats
        // the place of its first. The radius is 1, so the corners also serve as normals.
        Vector3[] corners = [.. Enumerable.Range(0, 17 * 33).Select(static i =>
        {
            (float sin, float cos) = MathF.SinCos(i / 33 * MathF.PI / 16);
            (float aside, float ahead) = MathF.SinCos(i % 33 * MathF.Tau / 32);
            return new Vector3(sin * aside, cos, sin * ahead);
        })];
        // Two triangles per cell. The row step is 33 but a ring has 32 cells, so cell 32 starts at
        // corner 33 and skips the repeated one.
        int[] indices = [.. Enumerable.Range(0, 16 * 32).Select(static i => i / 32 * 33 + i % 32).SelectMany(static a => (int[])[a, a + 33, a + 1, a + 1, a + 33, a + 34])];
        return new Mesh(corners, indices) { Name = "ball", Normals = corners };
    }
}

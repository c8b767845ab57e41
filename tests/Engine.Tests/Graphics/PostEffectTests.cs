/*
 * Draws plain shapes before a dark background, switches one effect on and measures the change in
 * the image. Dark builds the scene and hands it the profile that the tests then fill in, so an
 * effect can be set after the scene exists. AddCard, Softness and Difference supply the usual
 * subject and measures: hard edges of black and white have almost no pixels in between, so blur
 * shows up as a growing share of them.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Most effects are tested with one sample a pixel, and with four, the most that players have.</summary>
public sealed class PostEffectTests
{
    /// <summary>
    /// Tone mapping is off so that white stays near 1 and black near 0, as the limits in the tests
    /// expect. xUnit creates a new instance for each case, so settings do not carry over.
    /// </summary>
    private readonly PostProfile _profile = new() { ToneMapping = ToneMapping.None };

    [Theory, InlineData(1, DepthOfFieldMode.Bokeh), InlineData(4, DepthOfFieldMode.Bokeh), InlineData(4, DepthOfFieldMode.Gaussian)]
    public void Depth_of_field_softens_what_is_far_and_leaves_what_is_in_focus(int samples, DepthOfFieldMode mode)
    {
        using DrawnScene scene = Dark(samples);
        MeshRenderer card = AddCard(scene, distance: 2);
        // The near card is at the focus distance and short of Start, the far one well beyond End,
        // so the same numbers suit both modes.
        _profile.DepthOfField = new DepthOfField { Mode = mode, FocusDistance = 2, FocalLength = 150, Aperture = 1.4f, Start = 3, End = 10, MaxRadius = 3 };
        float inFocus = Softness(scene.Draw().Save($"in focus {mode}"));

        // Removed immediately, since no frame is stepped before the next drawing and the near card
        // would hide the far one.
        card.Object.DestroyNow();
        AddCard(scene, distance: 60);
        // The upper limit makes sure that the edges are softened and not the whole image.
        Assert.InRange(Softness(scene.Draw().Save($"out of focus {mode}")), inFocus + 0.005f, 0.05f);
    }

    [Theory, InlineData(1), InlineData(4)]
    public void Motion_blur_smears_what_moves_through_the_picture_and_not_what_travels_with_the_camera(int samples)
    {
        using DrawnScene scene = Dark(samples);
        Transform card = AddCard(scene, distance: 5).Transform;
        // A black stripe just in front of the card adds two upright edges, which a sideways
        // movement smears. As a child it moves with the card.
        scene.Add(Stripe(), DrawnScene.Plain(Color.Black), new Vector3(0, 0, -0.01f)).Transform.SetParent(card);
        _profile.MotionBlur = new MotionBlur { Intensity = 1 };
        float still = Softness(Move(0, 0));

        Assert.True(Softness(Move(card: 0.1f, camera: 0)) > still + 0.004f, "the card moves");
        Assert.True(Softness(Move(card: 0, camera: 0.1f)) > still + 0.004f, "the camera moves");
        Assert.True(Softness(Move(card: 0.1f, camera: 0.1f)) < still + 0.003f, "both move together");

        // Draws once before the movement, so that the effect has an earlier position to compare
        // with. The parameter hides the outer card, so the object is looked up by name.
        Picture Move(float card, float camera)
        {
            scene.Draw();
            Scene.Find("card")!.Transform.Position += Vector3.UnitX * card;
            scene.Camera.Transform.Position += Vector3.UnitX * camera;
            return scene.Draw();
        }

        static Mesh Stripe()
        {
            var builder = new MeshBuilder();
            builder.AddQuad(new Vector3(-0.3f, -1, 4.99f), Vector3.UnitX * 0.6f, Vector3.UnitY * 2);
            return builder.Build("stripe");
        }
    }

    [Theory, InlineData(1), InlineData(4)]
    public void The_upscaler_gathers_a_sharp_picture_and_leaves_no_ghost_behind_what_moves(int samples)
    {
        using DrawnScene scene = Dark(samples);
        Transform card = AddCard(scene, distance: 5).Transform;
        // Tilted edges cross the pixel grid at changing places, so a low resolution shows as steps
        // that can be measured against the true image.
        card.Rotation = Turn.Euler(0, 0, 10);
        scene.Pipeline.Quality = scene.Pipeline.Quality with { MsaaSamples = 4 };
        Picture truth = scene.Draw();
        scene.Pipeline.Add(new TemporalUpscalingFeature());
        scene.Camera.Object.Add<TemporalUpscaler>(static upscaler => upscaler.Quality = UpscalerQuality.Performance);
        // The error of the first upscaled image is the yardstick: after 24 more frames it must
        // have dropped by at least a fifth.
        float first = Difference(scene.Draw(), truth);
        for (int i = 0; i < 24; i++)
            scene.Host.StepFrame(0.02f);
        Assert.InRange(Difference(scene.Draw(), truth), 0, first * 0.8f);

        // Moves the card 2.4 to the right in all, uncovering background where a ghost could
        // remain.
        for (int i = 0; i < 12; i++)
        {
            scene.Host.StepFrame(0.02f);
            card.Position += Vector3.UnitX * 0.2f;
        }

        Picture picture = scene.Draw().Save($"upscaled {samples}");
        // The card reaches 1 to each side, and tilted by 10 degrees its left edge crosses the
        // middle at 1 / cos 10°, about 1.02. Divided by the width, this becomes a fraction as
        // Picture expects.
        float edge = scene.Camera.WorldToScreen(card.Position + new Vector3(-1.02f, 0, 5)).X / picture.Size.X;
        Assert.True(picture.Brightness(edge + 0.02f, 0.5f) > 0.9f);
        // Walks over the uncovered strip in small steps, reading single pixels, because an average
        // could hide a faint trail.
        for (float x = 0.3f; x < edge - 0.015f; x += 0.003f)
            Assert.InRange(picture.Brightness(x, 0.5f, reach: 0), 0, 0.03f);
    }

    [Theory, InlineData(1), InlineData(4)]
    public void Indirect_light_carries_the_colour_of_a_wall_onto_the_floor_and_leaves_open_ground_alone(int samples)
    {
        using DrawnScene scene = Dark(samples);
        scene.AddGround(new Color(0.5f, 0.5f, 0.5f));
        scene.AddBox(new Vector3(-2, 2, 6), new Vector3(1, 4, 8), Color.Red).Material = DrawnScene.Plain(Color.Red);
        scene.Camera.Transform.Position = new Vector3(0, 1.5f, 0);
        Picture plain = scene.Draw();
        scene.Pipeline.Add(new IndirectLightFeature());
        _profile.IndirectLight = new IndirectLight { Intensity = 1 };
        Picture lit = scene.Draw().Save($"indirect {samples}");

        // The wall's face is at x = -1.5, so this spot on the floor is 0.4 away from it.
        Vector2 beside = scene.Camera.WorldToScreen(new Vector3(-1.1f, 0, 5)).AsVector2() / plain.Size;
        Assert.True(Redness(lit) > Redness(plain) + 0.03f, $"{lit.At(beside.X, beside.Y)} against {plain.At(beside.X, beside.Y)}");
        Assert.InRange(lit.Brightness(0.95f, 0.35f) - plain.Brightness(0.95f, 0.35f), -0.01f, 0.01f);

        // Red minus green ignores light that is merely brighter, since grey adds the same to both.
        float Redness(Picture picture) => picture.At(beside.X, beside.Y).R - picture.At(beside.X, beside.Y).G;
    }

    [Theory, InlineData(1), InlineData(4)]
    public void Late_layers_show_through_walls_in_their_own_colours(int samples)
    {
        const int Layer = 9;
        using DrawnScene scene = Dark(samples);
        AddCard(scene, distance: 2);
        // Stands behind the card, which covers the centre of the image, so red can appear there if
        // the layer is drawn late.
        MeshRenderer hidden = scene.AddBox(new Vector3(0, 0, 9), Vector3.One, Color.Red);
        (hidden.Material, hidden.Object.Layer, _profile.Saturation) = (DrawnScene.Plain(Color.Red), Layer, -100);
        var late = new LateLayersFeature("late", LayerMask.Of(Layer));
        scene.Pipeline.Add(late);
        Assert.True(scene.Draw().At(0.5f, 0.5f) is { R: > 0.95f, G: < 0.05f });

        late.Active = false;
        Assert.True(scene.Draw().At(0.5f, 0.5f).G > 0.9f);
    }

    [Fact]
    public void A_sun_that_has_set_lights_nothing_and_a_weak_shadow_is_lighter()
    {
        using DrawnScene scene = Dark(1);
        scene.AddBox(new Vector3(0, 0, 4), Vector3.One, new Color(0.4f, 0.4f, 0.4f));
        scene.Sun.Sets = true;
        // A height of -3 puts the sun below the horizon. The line after next checks that this
        // equals a sun without any intensity.
        float day = Seen(height: 10), night = Seen(height: -3);
        scene.Sun.Intensity = 0;
        Assert.Equal(Seen(height: 10), night, 0.01f);

        scene.Sun.Intensity = 2.6f;
        // The wall stands behind the camera, between the sun and the box. At 10 degrees light
        // falls about 1 over the 6 between them, so the wall covers the whole visible face.
        scene.AddBox(new Vector3(0, 1, -3), new Vector3(6, 6, 1), Color.White);
        Assert.Equal(night, Seen(height: 10), 0.01f);
        scene.Sun.ShadowStrength = 0.5f;
        // At half strength the shadow must be clearly apart from both full shade and full light.
        Assert.InRange(Seen(height: 10), night + 0.05f, day - 0.05f);

        float Seen(float height)
        {
            scene.Sun.Transform.Rotation = Turn.Euler(height, 0, 0);
            return scene.Draw().Brightness(0.5f, 0.5f);
        }
    }

    /// <summary>A white square that fills the same part of the image at any distance.</summary>
    private static MeshRenderer AddCard(DrawnScene scene, float distance)
    {
        // Position and size both grow with the distance: at 5 the card spans -1 to 1 at z = 5. The
        // distance is in the mesh, so the object itself stays at the origin.
        var builder = new MeshBuilder();
        builder.AddQuad(new Vector3(-0.2f, -0.2f, 1) * distance, Vector3.UnitX * 0.4f * distance, Vector3.UnitY * 0.4f * distance);
        return scene.Add(builder.Build("card"), DrawnScene.Plain(Color.White));
    }

    /// <summary>The fraction of the image that is neither black nor white.</summary>
    private static float Softness(Picture picture) => picture.Share(static color => color.G is > 0.15f and < 0.9f);

    /// <summary>
    /// Mean difference in brightness over all pixels. Adding 0.5 aims at pixel centres: without it,
    /// rounding in the division could make Picture truncate to the neighbouring pixel.
    /// </summary>
    private static float Difference(Picture a, Picture b) => Enumerable.Range(0, a.Size.X * a.Size.Y)
        .Select(i => new Vector2(i % a.Size.X + 0.5f, i / a.Size.X + 0.5f) / a.Size)
        .Average(at => MathF.Abs(a.Brightness(at.X, at.Y, reach: 0) - b.Brightness(at.X, at.Y, reach: 0)));

    private DrawnScene Dark(int samples)
    {
        var scene = new DrawnScene(hasSamples: true);
        // FXAA is off because it would soften edges by itself and disturb the measurements.
        scene.Pipeline.Quality = new RenderQuality { MsaaSamples = samples, EnableFxaa = false };
        scene.Camera.Clear = ClearMode.Color;
        Scene.Create("volume").Add<PostVolume>(volume => volume.Profile = _profile);
        return scene;
    }
}

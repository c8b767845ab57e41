/*
 * Draws small scenes and judges shadows by the ratio of brightness between two spots, so the tests
 * depend little on absolute light levels. A ratio near 1 means no shadow, and one clearly below 1
 * means shade. The last test looks at no image: it adds up the views the pipeline reports, to
 * learn whether the distant shadows were drawn again.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class FarShadowTests
{
    [Fact]
    public void What_stands_on_the_edge_of_the_shaded_land_draws_no_stripe_beyond_it()
    {
        using var scene = new DrawnScene();
        scene.Pipeline.Quality = new RenderQuality { ShadowDistance = 20, ShadowMapSize = 256 };
        // Layer 10 is in neither mask given to FarShadows below, so the ground is not among the
        // things that throw distant shadows.
        scene.AddGround(new Color(0.6f, 0.6f, 0.6f)).Object.Layer = 10;
        // The box is 8 wide and centred on z = 20, where the shaded area ends, so it straddles the
        // border.
        scene.AddBox(new Vector3(0, 4, 20), new Vector3(8), Color.White);
        scene.Sun.Transform.LocalRotation = Turn.Euler(60, 90, 0);
        scene.Sun.FarShadows = new FarShadows(Bounds.FromCenter(Vector3.Zero, new Vector3(40, 20, 40)), LayerMask.Of(0), LayerMask.None);
        // Looks straight down at x = 3, z = 80, far outside the area but in line with the box's
        // shadow. A shadow smeared outwards from the border would darken the centre of the image
        // and not the spot to its side.
        scene.Camera.Transform.SetPose(new Vector3(3, 60, 80), Turn.Euler(90, 0, 0));

        Picture picture = scene.Draw();

        Assert.InRange(picture.Brightness(0.5f, 0.5f) / picture.Brightness(0.7f, 0.5f), 0.9f, 1.1f);
    }

    [Fact]
    public void Where_no_sun_shines_the_ground_is_darker_below_what_stands_on_it()
    {
        using var scene = new DrawnScene();
        scene.Sun.Intensity = 0;
        scene.AddGround(new Color(0.6f, 0.6f, 0.6f));
        scene.Camera.Transform.SetPose(new Vector3(0, 12, 0), Turn.Euler(90, 0, 0));
        GroundContact tank = Scene.Create("tank").Add<GroundContact>(contact => contact.Size = new Vector2(2, 10));
        // The quarter turn lays the side of 10 across the image, so the spot at 0.65 is covered
        // while the one at 0.8 of the height lies beyond the narrow side.
        tank.Transform.Rotation = Turn.Euler(0, 90, 0);

        Picture picture = scene.Draw();
        float below = picture.Brightness(0.65f, 0.5f), beside = picture.Brightness(0.5f, 0.8f);
        Assert.InRange(below / beside, 0, 0.6f);

        // Lifted 4 above the ground, it must no longer darken it.
        tank.Transform.Position = new Vector3(0, 4, 0);
        Assert.InRange(scene.Draw().Brightness(0.65f, 0.5f) / beside, 0.9f, 1.1f);
    }

    /// <summary>
    /// Layer 25 is in the second mask of FarShadows and layer 0 in the first; the moved shadow must
    /// follow in both cases.
    /// </summary>
    [Theory]
    [InlineData(25)]
    [InlineData(0)]
    public void What_is_far_away_throws_a_shadow_too_and_one_that_moves_takes_it_along(int layer)
    {
        using var scene = new DrawnScene();
        scene.Pipeline.Quality = new RenderQuality { ShadowDistance = 20, ShadowMapSize = 512 };
        scene.AddGround(new Color(0.6f, 0.6f, 0.6f)).Object.Layer = 10;
        scene.Sun.Transform.LocalRotation = Turn.Euler(45, 90, 0);
        scene.Camera.Transform.Position = new Vector3(0, 60, 0);
        scene.Camera.Transform.Rotation = Turn.Euler(90, 0, 0);
        MeshRenderer house = scene.AddBox(new Vector3(-15, 4, 0), new Vector3(8), Color.White);
        MeshRenderer tank = scene.AddBox(new Vector3(15, 2, 0), new Vector3(4), Color.White);
        tank.Object.Layer = layer;

        // Draws a new image on every call, so changes to the scene since the last call count.
        float Brightness(Vector3 place)
        {
            Vector3 pixel = scene.Camera.WorldToScreen(place);
            Int2 size = scene.Camera.PixelSize;
            return scene.Draw().Brightness(pixel.X / size.X, pixel.Y / size.Y);
        }

        // The sun shines along +X at 45 degrees, so a shadow is as long as its box is high. The
        // house ends at x = -11 and shades up to -3, the tank ends at 17 and shades up to 21. The
        // free spot is to the side of both.
        Vector3 behindHouse = new(-8, 0, 0), behindTank = new(19, 0, 0), free = new(0, 0, 15);
        // The camera is 60 above the ground and ordinary shadows end at 20, so none is seen yet.
        Assert.InRange(Brightness(behindHouse) / Brightness(free), 0.9f, 1.1f);

        scene.Sun.FarShadows = new FarShadows(Bounds.FromCenter(Vector3.Zero, new Vector3(120, 20, 120)), LayerMask.Of(0), LayerMask.Of(25));
        scene.Host.StepFrame(0.02f);
        float lit = Brightness(free);
        Assert.InRange(Brightness(behindHouse) / lit, 0, 0.75f);
        Assert.InRange(Brightness(behindTank) / lit, 0, 0.75f);

        tank.Transform.Position += new Vector3(0, 0, -15);
        house.Object.Destroy();
        // Gives the distant shadows 25 frames, half a second, to catch up with the move and the
        // removal.
        for (int i = 0; i < 25; i++)
            scene.Host.StepFrame(0.02f);
        Assert.InRange(Brightness(behindTank) / lit, 0.9f, 1.1f);
        Assert.InRange(Brightness(behindTank - new Vector3(0, 0, 15)) / lit, 0, 0.75f);
        Assert.InRange(Brightness(behindHouse) / lit, 0.9f, 1.1f);
    }

    [Fact]
    public void Smoke_comes_and_goes_without_having_the_distant_shadows_drawn_anew()
    {
        using var scene = new DrawnScene();
        scene.Sun.FarShadows = new FarShadows(Bounds.FromCenter(Vector3.Zero, new Vector3(120, 20, 120)), LayerMask.Of(0), LayerMask.Of(25));
        scene.AddGround(Color.White);
        // The result is dropped: this run lets the first drawing of the distant shadows pass
        // before the usual number is taken.
        LooksWhile(static () => { });

        int usual = LooksWhile(static () => { });
        Assert.Equal(usual, LooksWhile(() => AddBox().Shadows = ShadowMode.Off));
        Assert.True(LooksWhile(() => AddBox()) > usual);

        MeshRenderer AddBox() => scene.AddBox(Vector3.Zero, Vector3.One, Color.White);

        // Sums over 24 frames, so redrawing that is spread over several frames is noticed too.
        int LooksWhile(Action something)
        {
            int looks = 0;
            for (int frame = 0; frame < 24; frame++)
            {
                something();
                scene.Host.StepFrame(0.02f);
                looks += scene.Pipeline.Stats.Views;
            }

            return looks;
        }
    }
}

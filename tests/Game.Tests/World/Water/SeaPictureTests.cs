using System.Numerics;
using System.Runtime.InteropServices;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World.Water;

public sealed class SeaPictureTests : DrawnSea
{
    [Theory, InlineData(0), InlineData(2)]
    public void Heights_in_the_picture_are_those_that_the_game_is_told_and_no_ring_leaves_a_crack(int tier) => AssertTrueHeightsAndNoCracks(tier, isTessellated: false);

    [Fact]
    public void A_hull_makes_waves_and_foam_that_stay_behind_it_when_the_camera_moves()
    {
        Water.OverrideTier(WaterQualityTable.Get(2, mobile: false) with { tessellation = false, interactionResolution = 128, interactionSize = 64 });
        Vector3 eye = new(0, 30, -0.1f);
        float calm = Brightness(Field.Look(eye, default, "sea-calm"));
        SteadyHull.Launch(new Vector3(0, 0, -4), length: 20, beam: 5);
        Field.Eye.Enabled = true;
        Field.Game.Run(1.2f);

        float[] heights = [.. MemoryMarshal.Cast<byte, Half>(Field.Read(ShaderGlobals.FindTexture(WaterShaderIds.DynTex)!).Pixels).ToArray().Where((_, i) => i % 2 == 0).Select(height => (float)height)];
        Assert.All(heights, height => Assert.True(float.IsFinite(height)));
        Assert.InRange(heights.Max(), 0.15f, 1.5f);
        Assert.InRange(heights.Min(), -2, -0.15f);
        Assert.True(Brightness(Field.Look(eye, default, "sea-wake")) > calm + 40);
        Assert.True(Brightness(Field.Look(eye + new Vector3(17, 0, 5), default, "sea-wake-aside")) > calm + 40);
        Assert.Empty(Field.Game.Errors);
    }

    [Fact]
    public void A_shell_leaves_a_ring_whose_textures_are_freed_when_the_sea_has_been_still_for_a_while()
    {
        Vector3 eye = new(0, 40, -0.1f);
        float calm = Brightness(Field.Look(eye, default, "sea-calm"));
        OceanManager.Instance.CreateInteractWave(default, WaveInteractParameter.Large);
        Assert.True(Brightness(Field.Look(eye, default, "sea-ring")) > calm + 40);

        OrvelWaterRenderFeature feature = Pipeline.Find<OrvelWaterRenderFeature>()!;
        Field.Eye.Enabled = true;
        Wait(9);
        Assert.True(feature.HasTargets);
        Wait(4);
        Assert.False(feature.HasTargets);
        Assert.Empty(Field.Game.Errors);

        void Wait(int seconds)
        {
            for (int frame = 0; frame < 4 * seconds; frame++)
                Field.Game.Host.StepFrame(0.25f);
        }
    }

    [Theory, InlineData(0), InlineData(2)]
    public void Below_the_surface_the_water_swallows_the_red_of_what_is_far_away(int tier)
    {
        Water.OverrideTier(WaterQualityTable.Get(tier, mobile: false) with { tessellation = false });
        var wall = new MeshBuilder { Color = Color.Red };
        wall.AddBox(new Vector3(0, 0, 30), new Vector3(200, 200, 1));
        Scene.Create("wall").Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.Material) = (wall.Build(), new Material(Shaders.Get("unlit"))));
        byte[] above = Middle(Field.Look(new Vector3(0, 4, 0), new Vector3(0, 5, 30), "sea-above")), below = Middle(Field.Look(new Vector3(0, -4, 0), new Vector3(0, -5, 30), "sea-below"));
        Assert.True(above[0] > 2 * above[2], string.Join(' ', above));
        Assert.True(below[2] > 2 * below[0], string.Join(' ', below));
        Assert.Empty(Field.Game.Errors);

        static byte[] Middle(PixelBlock picture) => picture.Pixels.Chunk(4).ElementAt(Height / 2 * Width + Width / 2);
    }

    /// <summary>Mean of the red channel in the middle of the picture. It is high for foam and low for water.</summary>
    private static float Brightness(PixelBlock picture) =>
        (float)Enumerable.Range(0, 100).Average(i => picture.Pixels[((Height / 2 - 5 + i / 10) * Width + Width / 2 - 5 + i % 10) * 4]);
}

using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World.Water;

/// <summary>Renders the open sea: with four samples a pixel on a graphics card, and with one in software.</summary>
public abstract class DrawnSea : IDisposable
{
    protected const int Width = 160, Height = 90;

    protected DrawnField Field { get; } = new(Width, Height);

    protected DrawnSea()
    {
        Field.Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        Field.Eye.CullingMask |= LayerMask.Of(SceneLayers.WaterLayer);
        CamManager.AuthorityCameraResolver = () => Field.Eye;
        Scene.Create("sea").Add<DefaultOceanComponent>();
        Field.Game.RunUntil(() => WaterSystem.IsReady, atMostSeconds: 10);
        Pipeline.Quality = Pipeline.Quality with { MsaaSamples = 4, RenderScale = 1 };
    }

    protected static WaterSystem Water => WaterSystem.Instance;
    protected RenderPipeline Pipeline => Field.Game.Host.Service<RenderPipeline>();

    public void Dispose()
    {
        CamManager.AuthorityCameraResolver = null;
        Field.Dispose();
        GC.SuppressFinalize(this);
    }

    protected void AssertTrueHeightsAndNoCracks(int tier, bool isTessellated)
    {
        Water.OverrideTier(WaterQualityTable.Get(tier, mobile: false) with { tessellation = isTessellated });
        Water.OverrideWind(new Vector2(0.8f, 0.6f), 14);
        Water.SetDebugView(1);
        Camera eye = Field.Eye;
        (eye.PostProcess, eye.Clear, eye.Background, eye.FieldOfView) = (false, ClearMode.Color, Color.Red, 1);
        foreach (Vector3 place in (Vector3[])[new(3, 0, 1), new(-7, 0, 12), new(20.5f, 0, -9.3f)])
        {
            Field.Game.Run(0.7f);
            PixelBlock picture = Frozen(place + new Vector3(0, 6, -0.01f), place, "sea-height");
            float grey = new Color(picture.Pixels[(Height / 2 * Width + Width / 2) * 4] / 255f, 0, 0).Linear.R;
            Assert.Equal(Water.SampleWaterHeight(place), (grey - 0.5f) * 4, 0.05f);
        }

        // Red behind the sea would show through any gap.
        eye.FieldOfView = 40;
        foreach (float height in (float[])[15, 50])
            Assert.DoesNotContain(Frozen(new Vector3(0, height, 0), new Vector3(1.7f, 0, 1.9f) * height, "sea-cracks").Pixels.Chunk(4), pixel => pixel[0] > pixel[1] + 6);
        Assert.Empty(Field.Game.Errors);
    }

    /// <summary>Renders with the game paused: reading a picture back takes frames, in which the waves would move on.</summary>
    private PixelBlock Frozen(Vector3 from, Vector3 at, string name)
    {
        GameTime.Scale = 0;
        PixelBlock picture = Field.Look(from, at, name);
        GameTime.Scale = 1;
        return picture;
    }
}

using System.Numerics;
using System.Runtime.InteropServices;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World.Weather;

public sealed class CloudPictureTests : DrawnWeather
{
    [Fact]
    public void No_tier_keeps_what_is_no_number_below_inside_or_above_a_storm()
    {
        ShaderProperty[] kept =
        [
            WeatherShaderIds.TransmittanceLut, WeatherShaderIds.MultiScatLut, WeatherShaderIds.SkyViewLut, WeatherShaderIds.CloudPanoramaA, WeatherShaderIds.CloudPanoramaB,
            WeatherShaderIds.CloudPanoramaPatchA, WeatherShaderIds.CloudNear, WeatherShaderIds.CloudNearAux, WeatherShaderIds.CloudsDirect, WeatherShaderIds.CloudsDepth,
            WeatherShaderIds.CloudLightCache, WeatherShaderIds.Volumetrics, WeatherShaderIds.LensDrops
        ];
        var looked = new HashSet<ShaderProperty>();
        foreach ((int level, float height) in ((int, float)[])[(0, 3), (0, 2400), (0, 6000), (2, 3), (4, 2400), (4, 6000)])
        {
            UseSmallClouds(level);
            Battle.Look(Eye with { Y = Eye.Y + height }, Eye + new Vector3(0, height * 0.6f, 3000));
            Battle.Show(WeatherAPI.Storm, hour: 18);
            Battle.Draw(frames: 2);
            Assert.InRange(Brightness(Battle.Capture(), RectF.Unit), 0.08f, 0.95f);
            foreach (ShaderProperty name in kept)
            {
                if (ShaderGlobals.FindTexture(name) is not { IsGone: false } texture)
                    continue;

                looked.Add(name);
                Assert.True(MemoryMarshal.Cast<byte, Half>(Battle.Read(texture).Pixels.AsSpan()).ToArray().All(Half.IsFinite), $"{name} at tier {level}, {height} m");
            }
        }

        Assert.Equal(kept.Length, looked.Count);
        Assert.Empty(Battle.Game.Errors);
    }

    [Fact]
    public void The_shadows_of_clouds_lie_where_clouds_hide_the_sun()
    {
        UseSmallClouds(level: 1);
        Battle.Show(WeatherAPI.Cloudy2);
        WeatherSystem.Instance.SetPaused(true);
        WeatherState state = WeatherSystem.Instance.StateSource!.State;
        var seen = new List<(float Light, float Through)>();
        for (int place = 1; place <= 24; place++)
        {
            // Each step is longer than PanoramaTeleportDistance, so the panorama is drawn anew. Setting the time, even to the same value, does
            // the same for the shadows.
            Battle.Look(new Vector3(place * 2600, 300, 0), new Vector3(place * 2600, 300, 0) + state.sunDirection);
            WeatherSystem.Instance.SetTimeOfDay(12, 0);
            Battle.Draw(frames: 1);
            Texture map = ShaderGlobals.FindTexture(WeatherShaderIds.CloudShadow)!, panorama = ShaderGlobals.FindTexture(WeatherShaderIds.CloudPanoramaA)!;
            float light = Battle.Read(map).Pixels[(map.Height + 1) * map.Width / 2] / 255f;
            float row = float.Lerp(CloudRenderSettings.PanoramaSplitBelow, 1, MathF.Pow(state.solarElevation / 90, 0.7f));
            float column = MathF.Atan2(state.sunDirection.X, state.sunDirection.Z) / MathF.Tau + 0.5f;
            int pixel = (int)(row * panorama.Height) * panorama.Width + Math.Min((int)(column * panorama.Width), panorama.Width - 1);
            float through = (float)MemoryMarshal.Cast<byte, Half>(Battle.Read(panorama).Pixels.AsSpan())[pixel * 4 + 3];
            seen.Add((light, through));
        }

        // At the frayed edge of a cloud, its picture and its shadow may differ: shadows only contain its large shapes.
        Assert.InRange(seen.Count(static place => place.Light < 0.5f), 5, 19);
        Assert.True(seen.Count(static place => place.Light < 0.5f == place.Through < 0.5f) >= 20, string.Join(' ', seen));
    }
}

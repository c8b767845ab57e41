using System.Numerics;
using System.Runtime.InteropServices;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World.Weather;

/// <summary>The weather as it is drawn, with four samples a pixel.</summary>
public sealed class WeatherPictureTests : IDisposable
{
    private static readonly RectF Land = new(0, 0, 1, 0.4f), Sky = new(0, 0.7f, 1, 0.3f);

    private readonly DrawnBattle _battle = new(new Int2(160, 90), "proving-ground", hasSamples: true);
    private readonly Vector3 _eye = DrawnBattle.OnGround(0, 0) + Vector3.UnitY * 3;

    public WeatherPictureTests()
    {
        DrawnBattle.Choose(static settings => settings.renderScale_v1 = ELevelMoreMoreOption.high);
        _battle.Look(_eye, _eye + Vector3.UnitZ);
    }

    public void Dispose() => _battle.Dispose();

    [Fact]
    public void A_clear_noon_is_as_bright_as_the_map_without_weather_and_a_moonless_night_shows_a_tank()
    {
        SceneSky own = Scene.Find("Sky")!.Get<SceneSky>()!;
        (own.hour, own.latitude, own.dayOfYear) = (12, 45, DrawnBattle.June);
        own.Apply();
        float without = Brightness(_battle.Capture(), Land);
        UseSmallClouds(level: 1);
        _battle.Show(WeatherAPI.ClearSky);
        Assert.InRange(Brightness(_battle.Capture(), Land) / without, 0.85f, 1.15f);

        // A day after the new moon, through the gun's sight.
        Vector3 tank = DrawnBattle.OnGround(0, 100);
        _battle.Camera.FieldOfView = 5;
        _battle.Look(_eye, tank + Vector3.UnitY * 1.3f);
        _battle.Show(WeatherAPI.ClearSky, hour: 0, dayOfYear: 159);
        Assert.True(WeatherSystem.Instance.StateSource!.State.lunarElevation < 0);
        PixelBlock empty = _battle.Capture();
        _battle.Park(tank, heading: 90);
        _battle.Draw(frames: 1);
        PixelBlock seen = _battle.Capture();
        Assert.InRange(empty.Pixels.Zip(seen.Pixels, static (a, b) => Math.Abs(a - b)).Count(static difference => difference > 10), 600, 9000);
        Assert.Empty(_battle.Game.Errors);
    }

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
            _battle.Look(_eye with { Y = _eye.Y + height }, _eye + new Vector3(0, height * 0.6f, 3000));
            _battle.Show(WeatherAPI.Storm, hour: 18);
            _battle.Draw(frames: 2);
            Assert.InRange(Brightness(_battle.Capture(), RectF.Unit), 0.08f, 0.95f);
            foreach (ShaderProperty name in kept)
            {
                if (ShaderGlobals.FindTexture(name) is not { IsGone: false } texture)
                    continue;

                looked.Add(name);
                Assert.True(MemoryMarshal.Cast<byte, Half>(_battle.Read(texture).Pixels.AsSpan()).ToArray().All(Half.IsFinite), $"{name} at tier {level}, {height} m");
            }
        }

        Assert.Equal(kept.Length, looked.Count);
        Assert.Empty(_battle.Game.Errors);
    }

    [Fact]
    public void The_shadows_of_clouds_lie_where_clouds_hide_the_sun()
    {
        UseSmallClouds(level: 1);
        _battle.Show(WeatherAPI.Cloudy2);
        WeatherSystem.Instance.SetPaused(true);
        WeatherState state = WeatherSystem.Instance.StateSource!.State;
        var seen = new List<(float Light, float Through)>();
        for (int place = 1; place <= 24; place++)
        {
            // Further apart than a panorama is trusted, and each with new shadows.
            _battle.Look(new Vector3(place * 2600, 300, 0), new Vector3(place * 2600, 300, 0) + state.sunDirection);
            WeatherSystem.Instance.SetTimeOfDay(12, 0);
            _battle.Draw(frames: 1);
            Texture map = ShaderGlobals.FindTexture(WeatherShaderIds.CloudShadow)!, panorama = ShaderGlobals.FindTexture(WeatherShaderIds.CloudPanoramaA)!;
            float light = _battle.Read(map).Pixels[(map.Height + 1) * map.Width / 2] / 255f;
            float row = float.Lerp(CloudRenderSettings.PanoramaSplitBelow, 1, MathF.Pow(state.solarElevation / 90, 0.7f));
            float column = MathF.Atan2(state.sunDirection.X, state.sunDirection.Z) / MathF.Tau + 0.5f;
            int pixel = (int)(row * panorama.Height) * panorama.Width + Math.Min((int)(column * panorama.Width), panorama.Width - 1);
            float through = (float)MemoryMarshal.Cast<byte, Half>(_battle.Read(panorama).Pixels.AsSpan())[pixel * 4 + 3];
            seen.Add((light, through));
        }

        // At the frayed edge of a cloud the two may differ: shadows know only its large forms.
        Assert.InRange(seen.Count(static place => place.Light < 0.5f), 5, 19);
        Assert.True(seen.Count(static place => place.Light < 0.5f == place.Through < 0.5f) >= 20, string.Join(' ', seen));
    }

    [Fact]
    public void A_thermal_sight_shows_its_colour_and_grain_and_no_sky()
    {
        UseSmallClouds(level: 1);
        _battle.Show(WeatherAPI.Cloudy1);
        ThermalVisionUtil.ToggleThermal(_battle.Camera, true, new ThermalVisionProfile { isCustomize = true, color = new Color(1, 0.4f, 0.1f), noiseIntensity = 1 });
        PixelBlock first = _battle.Capture();
        _battle.Draw(frames: 3);
        PixelBlock second = _battle.Capture();
        ThermalVisionUtil.ToggleThermal(_battle.Camera, false, null);

        Assert.True(Mean(first, Land) is var land && land.X > 0.2f && land.X > 2 * land.Z, $"{Mean(first, Land)}");
        Assert.InRange(Brightness(first, Sky), 0, 0.06f);
        Assert.True(first.Pixels.Zip(second.Pixels, static (a, b) => Math.Abs(a - b)).Count(static difference => difference > 6) > 1000, "the grain moves");
    }

    [Fact]
    public void A_pass_that_throws_and_a_sky_that_does_not_compile_cost_a_line_each_and_leave_a_lit_scene()
    {
        UseSmallClouds(level: 1);
        _battle.Show(WeatherAPI.ClearSky);
        float land = Brightness(_battle.Capture(), Land);
        WeatherCatalog catalog = WeatherSystem.Instance.Catalog!;
        SkyLightingProfile lighting = catalog.lighting;

        catalog.lighting = null!;
        _battle.Draw(frames: 2);
        catalog.lighting = lighting;
        Assert.Contains("[OrvelSkyRenderFeature] render pass threw", Assert.Single(_battle.Game.Errors));
        Assert.InRange(Brightness(_battle.Capture(), Land) / land, 0.85f, 1.15f);

        var texts = new ShaderTexts("Odd mod", new Dictionary<string, string> { ["odd.frag"] = "nonsense" });
        Shader odd = Shaders.Add("odd.json", """{ "name": "odd sky", "passes": [ { "tag": "Forward", "vertex": "screen.vert", "fragment": "odd.frag" } ] }""", texts);
        Shaders.Remove(odd);
        Scene.Find("CelestialLight")!.GetAbove<Atmosphere>()!.Sky = new Material(odd);
        _battle.Draw(frames: 1);
        Assert.True(Mean(_battle.Capture(), Sky) is var sky && sky.Z > 0.5f && sky.Z > sky.X, "the plain sky stands in");
        Assert.Equal(2, _battle.Game.Errors.Count);
    }

    /// <summary>A tier of the desktop, with a panorama that software draws quickly.</summary>
    private static void UseSmallClouds(int level) => WeatherSystem.Instance.OverrideTier(WeatherQualityTable.Pc[level] with { panoramaWidth = 256, panoramaCycleFrames = 1 });

    private static float Brightness(PixelBlock picture, RectF part) => Vector3.Dot(Mean(picture, part), new Vector3(0.3f, 0.59f, 0.11f));

    private static Vector3 Mean(PixelBlock picture, RectF part)
    {
        Vector3[] colors =
        [
            .. from y in Enumerable.Range((int)(part.Y * picture.Size.Y), (int)(part.Height * picture.Size.Y))
               from x in Enumerable.Range((int)(part.X * picture.Size.X), (int)(part.Width * picture.Size.X))
               let at = (y * picture.Size.X + x) * 4
               select new Vector3(picture.Pixels[at], picture.Pixels[at + 1], picture.Pixels[at + 2]) / 255
        ];
        return colors.Aggregate(Vector3.Add) / colors.Length;
    }
}

/*
 * Judges whole pictures of a battle by their brightness, their colour and the bytes that change
 * between two captures. Each test first takes a picture as its measure, then changes the weather,
 * camera or sky and captures again. Wide bounds allow for small differences in rendering while a
 * black, blank or unlit picture still fails. Logged errors are counted as well, since a failing
 * pass must report itself once and leave the rest of the frame intact.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World.Weather;

public sealed class WeatherPictureTests : DrawnWeather
{
    [Fact]
    public void A_clear_noon_is_as_bright_as_the_map_without_weather_and_a_moonless_night_shows_a_tank()
    {
        // The map's own sky is set to noon in June too, so that both pictures have a comparable
        // sun.
        SceneSky own = Scene.Find("Sky")!.Get<SceneSky>()!;
        (own.hour, own.latitude, own.dayOfYear) = (12, 45, DrawnBattle.June);
        own.Apply();
        float without = Brightness(Battle.Capture(), Land);
        UseSmallClouds(level: 1);
        Battle.Show(WeatherAPI.ClearSky);
        Assert.InRange(Brightness(Battle.Capture(), Land) / without, 0.85f, 1.15f);

        // Look at a tank through the gun's sight, on a night after the new moon.
        Vector3 tank = DrawnBattle.OnGround(0, 100);
        // A narrow view enlarges the tank, 100 away, to enough pixels to be counted.
        Battle.Camera.FieldOfView = 5;
        Battle.Look(Eye, tank + Vector3.UnitY * 1.3f);
        Battle.Show(WeatherAPI.ClearSky, hour: 0, dayOfYear: 159);
        Assert.True(WeatherSystem.Instance.StateSource!.State.lunarElevation < 0);
        PixelBlock empty = Battle.Capture();
        Battle.Park(tank, heading: 90);
        Battle.Draw(frames: 1);
        PixelBlock seen = Battle.Capture();
        // Counts colour bytes, not pixels, out of 160 * 90 * 4 = 57600. At least 600 must change
        // for the tank to be seen, and at most 9000, or the whole picture has changed and not just
        // the tank's part.
        Assert.InRange(empty.Pixels.Zip(seen.Pixels, static (a, b) => Math.Abs(a - b)).Count(static difference => difference > 10), 600, 9000);
        Assert.Empty(Battle.Game.Errors);
    }

    [Fact]
    public void A_thermal_sight_shows_its_colour_and_grain_and_no_sky()
    {
        UseSmallClouds(level: 1);
        Battle.Show(WeatherAPI.Cloudy1);
        ThermalVisionUtil.ToggleThermal(Battle.Camera, true, new ThermalVisionProfile { isCustomize = true, color = new Color(1, 0.4f, 0.1f), noiseIntensity = 1 });
        PixelBlock first = Battle.Capture();
        Battle.Draw(frames: 3);
        PixelBlock second = Battle.Capture();
        // Switched off before the checks, so that a failing one does not leave the thermal view
        // on.
        ThermalVisionUtil.ToggleThermal(Battle.Camera, false, null);

        // The tint has far more red than blue, and the land must show the same: red over 0.2 and
        // more than twice the blue.
        Assert.True(Mean(first, Land) is var land && land.X > 0.2f && land.X > 2 * land.Z, $"{Mean(first, Land)}");
        Assert.InRange(Brightness(first, Sky), 0, 0.06f);
        Assert.True(first.Pixels.Zip(second.Pixels, static (a, b) => Math.Abs(a - b)).Count(static difference => difference > 6) > 1000, "the grain moves");
    }

    [Fact]
    public void A_pass_that_throws_and_a_sky_that_does_not_compile_cost_a_line_each_and_leave_a_lit_scene()
    {
        UseSmallClouds(level: 1);
        Battle.Show(WeatherAPI.ClearSky);
        float land = Brightness(Battle.Capture(), Land);
        WeatherCatalog catalog = WeatherSystem.Instance.Catalog!;
        SkyLightingProfile lighting = catalog.lighting;

        // Without its lighting the render pass throws in each of the two frames, but only one line
        // may be logged.
        catalog.lighting = null!;
        Battle.Draw(frames: 2);
        catalog.lighting = lighting;
        Assert.Contains("[OrvelSkyRenderFeature] render pass threw", Assert.Single(Battle.Game.Errors));
        Assert.InRange(Brightness(Battle.Capture(), Land) / land, 0.85f, 1.15f);

        var texts = new PackageShaderFiles("Odd mod", new Dictionary<string, string> { ["odd.frag"] = "nonsense" });
        Shader odd = Shaders.Add("odd.json", """{ "name": "odd sky", "passes": [ { "tag": "Forward", "vertex": "screen.vert", "fragment": "odd.frag" } ] }""", texts);
        // Removed from the shared list at once; the material below works with the object itself.
        Shaders.Remove(odd);
        Scene.Find("CelestialLight")!.GetAbove<Atmosphere>()!.Sky = new Material(odd);
        Battle.Draw(frames: 1);
        Vector3 sky = Mean(Battle.Capture(), Sky);
        Assert.True(sky.Z > 0.5f && sky.Z > sky.X, $"The plain sky should stand in, but the sky is {sky}.");
        // The pass that threw gave the first line and the sky that does not compile adds the
        // second.
        Assert.Equal(2, Battle.Game.Errors.Count);
    }
}

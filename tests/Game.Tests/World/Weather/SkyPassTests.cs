/*
 * Checks how the sky passes start, what they draw and what they release, by reading pixels, shader
 * globals and textures. Each test picks a tier before it shows a weather, so that the costly
 * panorama stays small. Catalogue entries and static overrides outlive a single Show, so tests
 * that change them and go on drawing put them back.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World.Weather;

public sealed class SkyPassTests : DrawnWeather
{
    [Fact]
    public void Without_the_shader_of_its_tables_the_sky_says_so_once_keeps_its_fog_and_begins_when_there_is_one()
    {
        UseSmallClouds(level: 1);
        Battle.Show(WeatherAPI.Foggy);
        // The camera looks level, so this strip of seven rows just under the middle holds the
        // farthest land, where fog shows most.
        var distance = new RectF(0, 0.44f, 1, 0.08f);
        float foggy = Brightness(Battle.Capture(), distance);

        WeatherCatalog catalog = WeatherSystem.Instance.Catalog!;
        (string tables, catalog.skyLutShader) = (catalog.skyLutShader, "lost");
        Battle.Show(WeatherAPI.Foggy);
        // The picture without the sky may differ by 7 percent at most, which it could not if the
        // fog were lost too.
        Assert.InRange(Brightness(Battle.Capture(), distance) / foggy, 0.93f, 1.07f);
        Assert.Equal(0, ShaderGlobals.Get(WeatherShaderIds.CloudMode).X);

        catalog.skyLutShader = tables;
        // One frame is enough for the sky to begin, with no new call of Show.
        Battle.Draw(frames: 1);
        Assert.Equal(1, ShaderGlobals.Get(WeatherShaderIds.CloudMode).X);
        // Several frames may have failed, but Single demands one line for them together.
        Assert.Contains("skyLutShader is not assigned; sky disabled", Assert.Single(Battle.Game.Errors));
    }

    [Fact]
    public void From_above_the_built_in_clouds_hide_the_land_with_the_atmosphere_and_without_it()
    {
        Battle.Look(Eye + Vector3.UnitY * 2000, Eye + Vector3.UnitZ * 100);
        var middle = new RectF(0.45f, 0.45f, 0.1f, 0.1f);
        UseSmallClouds(level: 1);
        Battle.Show(WeatherAPI.ClearSky);
        WeatherProfile overcast = WeatherSystem.Instance.Catalog!.Get(WeatherAPI.Cloudy4)!;
        (overcast.cloudVariant, overcast.fogDensity, overcast.cloudThickness, overcast.cloudBaseHeight) = ("", 0, 600, 600);
        try
        {
            // Each round first measures the bare land with the renderer None, then lets the tier
            // choose again with -1, so that both pictures share the same light and view.
            foreach (bool composites in (bool[])[true, false])
            {
                (OrvelSkyRenderFeature.CompositeEnabled, OrvelSkyRenderFeature.CloudRendererOverride) = (composites, (int)EWeatherCloudRenderer.None);
                Battle.Show(WeatherAPI.Cloudy4);
                float land = Brightness(Battle.Capture(), middle);
                OrvelSkyRenderFeature.CloudRendererOverride = -1;
                Battle.Draw(frames: 1);
                float deck = Brightness(Battle.Capture(), middle);
                Assert.True(deck > land + 0.15f, $"{deck} over {land}, composites: {composites}");
            }
        }
        finally
        {
            (OrvelSkyRenderFeature.CompositeEnabled, OrvelSkyRenderFeature.CloudRendererOverride) = (true, -1);
        }

        Assert.Empty(Battle.Game.Errors);
    }

    [Fact]
    public void The_passes_give_their_textures_back_when_the_weather_ends()
    {
        UseSmallClouds(level: 4);
        Battle.Show(WeatherAPI.Storm);
        ShaderProperty[] kept =
        [
            WeatherShaderIds.SkyViewLut, WeatherShaderIds.CloudField, WeatherShaderIds.CloudShadow, WeatherShaderIds.CloudPanoramaA, WeatherShaderIds.CloudPanoramaPatchB,
            WeatherShaderIds.CloudsDirect, WeatherShaderIds.CloudLightCache, WeatherShaderIds.Volumetrics, WeatherShaderIds.LensDrops, WeatherShaderIds.LensSource
        ];
        // The textures are gathered while the weather still runs, as the test must hold the
        // objects themselves to ask later whether they are gone.
        Texture[] textures = [.. kept.Select(static name => ShaderGlobals.FindTexture(name)!), Scene.Find("OrvelSkyReflection")!.Get<ReflectionProbe>()!.Texture!];
        Assert.All(textures, static texture => Assert.False(texture.IsGone));

        Scene.Find("Weather")!.Destroy();
        Battle.Draw(frames: 2);
        Assert.All(textures, static texture => Assert.True(texture.IsGone, texture.Name));
        Assert.Empty(Battle.Game.Errors);
    }
}

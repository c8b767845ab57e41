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
        var distance = new RectF(0, 0.44f, 1, 0.08f);
        float foggy = Brightness(Battle.Capture(), distance);

        WeatherCatalog catalog = WeatherSystem.Instance.Catalog!;
        (string tables, catalog.skyLutShader) = (catalog.skyLutShader, "lost");
        Battle.Show(WeatherAPI.Foggy);
        Assert.InRange(Brightness(Battle.Capture(), distance) / foggy, 0.93f, 1.07f);
        Assert.Equal(0, ShaderGlobals.Get(WeatherShaderIds.CloudMode).X);

        catalog.skyLutShader = tables;
        Battle.Draw(frames: 1);
        Assert.Equal(1, ShaderGlobals.Get(WeatherShaderIds.CloudMode).X);
        Assert.Contains("skyLutShader is not assigned; sky disabled", Assert.Single(Battle.Game.Errors));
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
        Texture[] textures = [.. kept.Select(static name => ShaderGlobals.FindTexture(name)!), Scene.Find("OrvelSkyReflection")!.Get<ReflectionProbe>()!.Texture!];
        Assert.All(textures, static texture => Assert.False(texture.IsGone));

        Scene.Find("Weather")!.Destroy();
        Battle.Draw(frames: 2);
        Assert.All(textures, static texture => Assert.True(texture.IsGone, texture.Name));
        Assert.Empty(Battle.Game.Errors);
    }
}

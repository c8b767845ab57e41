namespace Vantrel.Core;

/// <summary>Sun, sky and fog of the scene, for the map items that change them.</summary>
internal static class SceneAtmosphere
{
    public static Atmosphere? Find() => First<Atmosphere>(static _ => true);

    /// <summary>Resets the light to that of the sky, then applies the map's light and fog items.</summary>
    public static void Relight()
    {
        if (First<SceneSky>(static _ => true) is not { } sky || Find() is not { } air)
            return;

        Material? shown = air.Sky;
        sky.Apply();
        if (First<DIYMapSkyBoxReference>(box => box.skybox == shown) is { } other)
        {
            air.Sky = shown;
            if (other.HasLight)
                sky.Apply(other.light, other.towardsSun, other.towardsSun, night: 0);
        }

        First<DIYMapLightItemComponent>(static _ => true)?.ApplyLight();
        First<DIYMapFogItemComponent>(static _ => true)?.ApplyFog();
    }

    public static Light? FindSun() => First<Light>(static light => light.Kind == LightKind.Directional && light != FindWeatherSun());

    /// <summary>The weather's sun or moon. Active only during weather.</summary>
    public static Light? FindWeatherSun() => First<WeatherRigBootstrap>(static _ => true)?.celestialLight;

    /// <summary>Combines ambient light from above, from the horizon and from below with light from all directions.</summary>
    public static LightProbe Blend(Color everywhere, Color sky, Color equator, Color ground)
    {
        Vector3 all = everywhere.Linear.Rgb;
        return LightProbe.Between(all + ground.Linear.Rgb, all + equator.Linear.Rgb, all + sky.Linear.Rgb);
    }

    /// <summary>Inverse of <see cref="Blend"/>: colours that give about the same light.</summary>
    public static (Color Sky, Color Equator, Color Ground) ColorsOf(Atmosphere air)
    {
        LightProbe light = air.Ambient ?? LightProbe.Between(air.Ground.Linear.Rgb * air.Brightness, ((air.SkyTop.Linear.Rgb + air.SkyHorizon.Linear.Rgb) / 2) * air.Brightness);
        Vector3 aside = (light.At(Vector3.UnitX) + light.At(-Vector3.UnitX) + light.At(Vector3.UnitZ) + light.At(-Vector3.UnitZ)) / 4;
        return (Color.FromLinear(light.At(Vector3.UnitY)), Color.FromLinear(aside), Color.FromLinear(light.At(-Vector3.UnitY)));
    }

    private static T? First<T>(Predicate<T> isWanted) where T : SceneComponent => Scene.Collect<T>().Find(isWanted);
}

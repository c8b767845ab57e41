using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Packs the catalogue of the weather with its pictures, and the noise of the clouds that have no look of their own.</summary>
public sealed class WeatherJob(string file, IReadOnlyList<CloudVariantJob> looks) : ContentJob
{
    public override string Name => "weather/catalog";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs => [file, .. looks.SelectMany(static look => look.Inputs)];

    public static T Read<T>(string path) where T : RecordAsset
    {
        try
        {
            return RecordJson.Read<T>(File.ReadAllBytes(path));
        }
        catch (BadDataException e)
        {
            throw new ContentException($"{Path.GetFileName(path)}: {e.Message}");
        }
    }

    public override void Build(JobOutput output)
    {
        WeatherCatalog catalog = Read<WeatherCatalog>(file);
        catalog.Name = "weather";
        catalog.cloudVariants = [.. looks.Select(static look => look.Describe())];
        Check(catalog);
        (catalog.blueNoise, catalog.surfaceWeatherTexture) = (WeatherPictures.BlueNoise(), WeatherPictures.Surface());
        (catalog.rainTexture, catalog.snowTexture) = (WeatherPictures.Rain(), WeatherPictures.Snow());
        (catalog.rainLoopEvent, catalog.windLoopEvent) = (SoundEventRef.Named("weather/rain"), SoundEventRef.Named("weather/wind"));
        (catalog.ambienceLoopEvent, catalog.thunderEvent) = (SoundEventRef.Named("weather/ambience"), SoundEventRef.Named("weather/thunder"));
        output.Write($"BuiltInRes/core/{WeatherCatalog.BundleName}", RecordBundle.Pack(catalog, static (json, bundle) =>
            json[nameof(WeatherCatalog.skyMaterial)] = bundle.Add("sky.mat.json", new JsonObject
            {
                ["shader"] = "weathersky",
                ["values"] = new JsonObject
                {
                    ["_CirrusTex"] = bundle.Add("cirrus.dds", WeatherPictures.Cirrus()),
                    ["_CloudDetail2DTex"] = bundle.Add("detail.dds", CloudNoise.Shape("detail", WeatherPictures.Layer(ECloudNoiseType.Perlin, 4, octaves: 4), 128, depth: 1))
                }
            })));

        output.Write($"BuiltInRes/core/{CloudBuiltinNoise.BundleName}", RecordBundle.Pack(new CloudBuiltinNoise
        {
            Name = "clouds",
            baseNoise = CloudNoise.Shape("base", WeatherPictures.Layer(ECloudNoiseType.PerlinWorley, 4, octaves: 3), 64, 64),
            detailNoise = CloudNoise.Shape("detail", WeatherPictures.Layer(ECloudNoiseType.InverseWorley, 4, octaves: 2), 32, 32),
            curl = CloudNoise.Shape("curl", WeatherPictures.Layer(ECloudNoiseType.Curl, 4, octaves: 2), 64, depth: 1)
        }));
    }

    private static void Check(WeatherCatalog catalog)
    {
        if (catalog.profiles.Count != WeatherApiText.Count)
            throw new ContentException($"There are {catalog.profiles.Count} profiles. One is needed for each of {string.Join(", ", Enum.GetNames<WeatherAPI>())}.");

        IEnumerable<string> named = catalog.profiles.SelectMany(static profile =>
            (string[])[profile!.cloudVariant, profile.upperVariant, .. profile.cloudVariantPool, .. profile.upperVariantPool]);
        if (named.FirstOrDefault(name => name.Length > 0 && !catalog.TryGetVariant(name, out _)) is { } unknown)
            throw new ContentException($"There is no look '{unknown}' in the folder 'clouds'.");

        string[] shaders =
        [
            catalog.skyLutShader, catalog.cloudFieldShader, catalog.cloudPanoramaShader, catalog.cloudsDirectShader, catalog.cloudShadowApplyShader,
            catalog.cloudApplyShader, catalog.atmosphereShader, catalog.volumetricsShader, catalog.lensEffectsShader, catalog.precipitationShader
        ];
        if (shaders.FirstOrDefault(static name => Shaders.Find(name) is null) is { } missing)
            throw new ContentException($"There is no shader '{missing}'.");
    }
}

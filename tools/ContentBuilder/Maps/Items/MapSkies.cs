using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Skies that players put over their maps. Each brings its light and its haze along.</summary>
public static class MapSkies
{
    private const int Pixels = 192;

    /// <summary>Light of an overcast sky: the sun is not visible, and there are hardly any shadows.</summary>
    private static readonly SkyGradientKeyframe Overcast = new()
    {
        zenith = new(0.3f, 0.33f, 0.37f),
        zenithTransition = new(0.38f, 0.41f, 0.44f),
        horizon = new(0.48f, 0.51f, 0.54f),
        horizonSun = new(0.5f, 0.52f, 0.54f),
        zenithTransitionPos = 0.28f,
        skyHdr = 1,
        sunHalo = new(0.4f),
        sunHaloIntensity = 0.2f,
        sunHaloPower = 3,
        lightColor = new(0.95f, 1, 1.04f),
        lightIntensity = 0.3f,
        fogColor = new(0.46f, 0.49f, 0.52f),
        fogDensity = 0.018f,
        cloudBase = new(0.56f, 0.58f, 0.61f),
        cloudMid = new(0.44f, 0.46f, 0.49f),
        cloudShadow = new(0.29f, 0.31f, 0.34f)
    };

    /// <summary>All skies, with the sun's height and direction in degrees, and the fraction of the sky that is clouded.</summary>
    private static readonly (string Name, SkyGradientKeyframe Light, float Height, float Heading, float Clouds)[] Kinds =
    [
        ("SunnySky", SkyDayCycleDefault.Sample(SkyDayCycleDefault.Clear, 11), 54, 165, 0.55f),
        ("EveningSky", SkyDayCycleDefault.Sample(SkyDayCycleDefault.Clear, 18.4f), 9, 250, 0.5f),
        ("OvercastSky", Overcast, 50, 190, 0.95f)
    ];

    public static IEnumerable<DIYMapBaseData> Write(JobOutput output)
    {
        foreach ((string name, SkyGradientKeyframe light, float height, float heading, float clouds) in Kinds)
        {
            BundleBuilder bundle = MapItemsJob.NewBundle();
            JsonObject sky = bundle.Add("sky.mat.json", new JsonObject
            {
                ["shader"] = "sky",
                ["values"] = new JsonObject
                {
                    ["_SunDisc"] = SceneNode.Vector(light.sunDisc),
                    ["_Stars"] = light.starIntensity,
                    ["_CloudMap"] = CountrysideJob.Use(CountrysideJob.Clouds),
                    ["_CloudCover"] = clouds,
                    ["_CloudLight"] = SceneNode.Vector(light.cloudBase),
                    ["_CloudMiddle"] = SceneNode.Vector(light.cloudMid),
                    ["_CloudShade"] = SceneNode.Vector(light.cloudShadow)
                }
            });
            Vector3 towardsSun = Vector3.Transform(Vector3.UnitZ, Turn.Euler(-height, heading, 0));
            var fields = new JsonObject
            {
                ["skybox"] = sky,
                ["light"] = JsonNode.Parse(RecordJson.WriteBytes(light)),
                ["towardsSun"] = SceneNode.Vector(towardsSun)
            };
            DIYMapSkyBoxData item = MapItemsJob.Described(new DIYMapSkyBoxData(), name, "skies", new Bounds(-Vector3.One, Vector3.One), Icon(name, light, height, clouds));
            MapItemsJob.WriteModel(output, item, new SceneNode(name), bundle, nameof(DIYMapSkyBoxReference), fields);
            yield return item;
        }
    }

    /// <summary>A round piece of the sky, from the horizon up.</summary>
    private static PngTexture Icon(string name, SkyGradientKeyframe light, float sunHeight, float clouds) => PngTexture.Of(name, Picture.Of(Pixels, Pixels, (x, y) =>
    {
        Vector2 at = (new Vector2(x, y) + new Vector2(0.5f)) / Pixels * 2 - Vector2.One, sun = new(0.3f, sunHeight / 60 * 1.5f - 0.85f);
        float up = (at.Y + 1) / 2, edge = Noise.SmoothStep(0.97f, 0.95f, at.Length());
        if (edge <= 0)
            return Vector4.Zero;

        Vector3 colour = up < 0.35f ? Vector3.Lerp(Vector3.Lerp(light.horizon, light.horizonSun, sunHeight < 20 ? 0.7f : 0), light.zenithTransition, up / 0.35f)
            : Vector3.Lerp(light.zenithTransition, light.zenith, (up - 0.35f) / 0.65f);
        float toSun = Vector2.Distance(at, sun), heap = Noise.Flat(new Vector2(at.X * 1.6f, at.Y * 3.2f) + new Vector2(7, 3), 1, 5);
        colour += light.sunHalo * (light.sunHaloIntensity * Exp(-toSun * 5)) + Vector3.Min(light.sunDisc, new Vector3(3)) * Noise.SmoothStep(0.13f, 0.11f, toSun);
        colour = Vector3.Lerp(colour, Vector3.Lerp(light.cloudMid, light.cloudBase, Noise.SmoothStep(0.4f, 0.8f, heap)),
            0.9f * Noise.SmoothStep(0.02f, 0.12f, heap - 0.92f + 0.65f * clouds));
        Color shown = Color.FromLinear(Vector3.Min(colour * 1.15f, Vector3.One));
        return new Vector4(shown.R, shown.G, shown.B, edge);
    }));
}

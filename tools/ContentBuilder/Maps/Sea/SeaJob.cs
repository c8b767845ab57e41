using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the <see cref="WaterCatalog"/>, with the tuning from its file.</summary>
public sealed class SeaJob(string tuningFile) : ContentJob
{
    private const string Main = "watercatalog.json";

    public override string Name => $"core/{WaterCatalog.BundleName}";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs => [tuningFile];
    public override float TypicalSeconds => 1;

    public override void Build(JobOutput output)
    {
        var bundle = new BundleBuilder(Main);
        JsonObject line = Add("wakeline", SeaPictures.Streak());
        bundle.Add(Main, new JsonObject
        {
            ["$type"] = nameof(WaterCatalog),
            ["tuning"] = JsonNode.Parse(RecordJson.WriteBytes(RecordJson.Read<WaterTuning>(File.ReadAllBytes(tuningFile)))),
            ["surfaceMaterial"] = bundle.Add("sea.mat.json", new JsonObject { ["shader"] = "sea" }),
            ["chopFlipbook"] = bundle.Add("chop.dds", SeaPictures.Chop()),
            ["foamTexture"] = Add("foam", SeaPictures.Foam(), TextureWrap.Repeat),
            ["normalTexture"] = bundle.Add("ripples.dds", TextureCompressor.Normals("ripples", SeaPictures.Ripples(), TextureWrap.Repeat)),
            ["fxTrailMaterial"] = Material("trail", "seafoam", Add("trail", SeaPictures.Puffs(tiles: 1, ragged: 0.35f))),
            ["sprayMaterial"] = Material("spray", "particle", Add("spray", SeaPictures.Puffs(tiles: 4, ragged: 0.3f, dense: 3))),
            ["mistMaterial"] = Material("mist", "particle", Add("mist", SeaPictures.Puffs(tiles: 2, ragged: 0.9f, dense: 0.55f))),
            ["fxWakeLineAddMaterial"] = Material("crest", "ribbon", line, ("_DstBlend", (int)BlendFactor.One)),
            ["fxWakeLineSubMaterial"] = Material("trough", "ribbon", line, ("_SrcBlend", (int)BlendFactor.Zero)),
            ["fxFoamTexture"] = Add("churn", SeaPictures.Churn(), TextureWrap.Repeat),
            ["fxFoamRamp"] = Add("ramp", SeaPictures.ChurnRamp()),
            ["dynamicShader"] = "seasim",
            ["stampShader"] = "seastamp",
            ["underwaterShader"] = "underwater",
            ["causticsTexture"] = Add("caustics", SeaPictures.Caustics(), TextureWrap.Repeat),
            ["bubbleMaterial"] = Material("bubble", "seadrift", Add("bubble", SeaPictures.Bubble())),
            ["lightShaftMaterial"] = Material("shaft", "seadrift", Add("shaft", SeaPictures.Puffs(tiles: 1, ragged: 0, dense: 0.7f))),
            ["trailStampTexture"] = Add("stamp", SeaPictures.Wake(), TextureWrap.Repeat)
        });
        output.Write($"BuiltInRes/core/{WaterCatalog.BundleName}", bundle.ToBytes());

        JsonObject Add(string name, Picture picture, TextureWrap wrap = TextureWrap.Clamp) =>
            bundle.Add($"{name}.dds", TextureCompressor.Plain(name, picture, PixelFormat.Rgba8, wrap));

        JsonObject Material(string name, string shader, JsonObject picture, params (string Name, int Value)[] states)
        {
            var values = new JsonObject { ["_BaseMap"] = picture.DeepClone() };
            foreach ((string state, int value) in states)
                values[state] = value;
            return bundle.Add($"{name}.mat.json", new JsonObject { ["shader"] = shader, ["values"] = values });
        }
    }
}

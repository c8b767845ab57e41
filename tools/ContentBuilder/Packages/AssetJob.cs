using System.Text.Json;
using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Makes a bundle of one asset that is written by hand: a material, a shader, a template of scene objects, or a record that names its class. The game
/// asks for it by the name of the source file without ".json".
/// </summary>
public sealed class AssetJob(string file) : ContentJob
{
    private readonly string _bundle = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"core/{_bundle}";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs => [file, .. Programs];
    public override float TypicalSeconds => 0.1f;

    private bool IsShader => _bundle.EndsWith(".shader");

    /// <summary>The programs of a shader lie beside it and share its name: glow.shader.json, glow.frag.</summary>
    private IEnumerable<string> Programs =>
        IsShader
            ? Directory.EnumerateFiles(Path.GetDirectoryName(file)!, Path.ChangeExtension(_bundle, "*")).Where(PackageShaderFiles.IsProgram)
                .Order(StringComparer.Ordinal)
            : [];

    public override void Build(JobOutput output)
    {
        var json = (JsonObject)JsonNode.Parse(File.ReadAllBytes(file), documentOptions: SourceFile.Reading)!;
        bool isMaterial = json.ContainsKey("shader"), isTemplate = _bundle.EndsWith(".prefab");
        string main = $"{_bundle.Split('.')[0]}{(isMaterial ? ".mat" : isTemplate ? ".node" : IsShader ? ".shader" : "")}.json";
        if (isMaterial)
            CheckMaterial(json);
        else if (isTemplate)
            CheckTemplate();
        else if (!IsShader)
            CheckRecord();

        var bundle = new BundleBuilder(main);
        bundle.Add(main, json);
        foreach (string program in Programs)
            bundle.Add(Path.GetFileName(program), File.ReadAllBytes(program));
        output.Write($"BuiltInRes/core/{_bundle}", bundle.ToBytes());
    }

    /// <summary>Checks that a material's shader exists and has all values that the material sets.</summary>
    public static void CheckMaterial(JsonObject json)
    {
        string name = json["shader"]!.GetValue<string>();
        Shader shader = Shaders.Find(name) ?? throw new ContentException($"There is no shader '{name}'.");
        foreach ((string value, _) in json["values"]?.AsObject() ?? [])
        {
            if (shader.Find(ShaderProperty.Id(value)) is null)
                throw new ContentException($"The shader '{name}' has no '{value}'.");
        }
    }

    private void CheckTemplate()
    {
        var problems = new List<string>();
        using (new SceneHost(new StepClock()))
            SceneFile.Parse(File.ReadAllBytes(file), _bundle).Build(report: problems.Add);
        if (problems.Count > 0)
            throw new ContentException(string.Join('\n', problems));
    }

    private void CheckRecord()
    {
        try
        {
            RecordJson.Read<RecordAsset>(File.ReadAllBytes(file));
        }
        catch (BadDataException e)
        {
            throw new ContentException($"This is neither a material nor a record: {e.Message}");
        }
    }
}

using System.Text;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Writes an example map twice: as a map that is in the list from the start, and as a file that players open in the workshop.</summary>
public sealed class ExampleMapJob(string file) : ContentJob
{
    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"maps/items/{_id}";
    public override int Version => 12;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 5;

    /// <summary>Designs the map, which is named after its file.</summary>
    public static DIYMapUserDefined Design(string file)
    {
        string name = string.Join(' ', Path.GetFileNameWithoutExtension(file).Split('-').Select(static word => char.ToUpperInvariant(word[0]) + word[1..]));
        return new ExampleMap(name, SourceFile.Read<MapFile>(file)).Design;
    }

    public override void Build(JobOutput output)
    {
        DIYMapUserDefined design = Design(file);
        output.Write($"BuiltInRes/maps/{_id}.usermap", RecordJson.WriteBytes(new UserMapPackage { userDefine = design }));

        // The file has no GUID, so that each player gets one: with a shared one, only one of them could publish his map.
        design.guid = "";
        output.Write($"examples/maps/{design.definedName}.yaml", Encoding.UTF8.GetBytes(Yaml.Write(design)));
    }
}

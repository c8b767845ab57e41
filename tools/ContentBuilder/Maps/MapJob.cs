namespace Vantrel.ContentBuilder;

/// <summary>Makes the scene and the records of a map from its parameter file.</summary>
public sealed class MapJob(string file) : ContentJob
{
    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"maps/{_id}";
    public override int Version => 27;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 20;
    public override int Megabytes => 600;

    public override void Build(JobOutput output)
    {
        MapFile map = SourceFile.Read<MapFile>(file);
        if (map.Id != _id)
            throw new ContentException($"The map's id is '{map.Id}', but its file is called '{_id}'. Give both the same name.");

        var model = new MapModel(map);
        output.Write($"BuiltInRes/maps/{_id}.client", model.Pack());
        model.Records.Write(output);
    }
}

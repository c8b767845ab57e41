namespace Vantrel.ContentBuilder;

/// <summary>Makes nothing, and looks whether the sentences are there with which vehicles say that they are described.</summary>
/// <param name="texts">The folder with the English ones.</param>
/// <param name="vehicles">The parameter files of all vehicles.</param>
/// <param name="aircraft">Those of all aircraft.</param>
public sealed class DescriptionJob(string texts, IReadOnlyList<string> vehicles, IReadOnlyList<string> aircraft) : ContentJob
{
    public override string Name => "descriptions";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [.. vehicles, .. aircraft, .. TextFiles];
    public override float UsualSeconds => 0.1f;

    private IEnumerable<string> TextFiles => Directory.EnumerateFiles(texts, "*.txt").Order(StringComparer.Ordinal);

    public override void Build(JobOutput output)
    {
        HashSet<string> known = [.. TextFiles.SelectMany(static file => LanguageFile.Read(file).Texts).Select(static text => text.Key)];
        foreach ((string file, ICatalogued vehicle) in vehicles.Select(static file => (file, (ICatalogued)SourceFile.Read<VehicleFile>(file))).Concat(aircraft.Select(static file => (file, (ICatalogued)SourceFile.Read<AircraftFile>(file)))))
        {
            if (vehicle.Description.Length > 0 && !known.Contains(vehicle.Description))
                throw new ContentProblem($"$.description: No file in {texts} has a text with the key '{vehicle.Description}'. Add the sentence there, or leave the description out.", file);
        }
    }
}

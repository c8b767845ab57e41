using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Writes the tables that the game reads before it knows any package, and the icons of shells.</summary>
/// <param name="tables">The folder with their sources.</param>
/// <param name="vehicles">The parameter files of all vehicles.</param>
/// <param name="aircraft">The parameter files of all aircraft.</param>
public sealed class CoreTableJob(string tables, IReadOnlyList<string> vehicles, IReadOnlyList<string> aircraft) : ContentJob
{
    public override string Name => "data/tables";
    public override int Version => 19;
    public override IReadOnlyList<string> Inputs => [.. Directory.EnumerateFiles(tables, "*.json").Order(StringComparer.Ordinal), .. vehicles, .. aircraft];

    public override void Build(JobOutput output)
    {
        GameCoreConfig core = CoreTables.Make(tables, [.. vehicles.Select(SourceFile.Read<VehicleFile>), .. aircraft.Select(SourceFile.Read<AircraftFile>)]);
        output.Write("data/GameCoreConfig", RecordBundle.Pack(core));
        output.Write("data/GameVariantConfig", RecordBundle.Pack(new GameVariantConfig { Name = "GameVariantConfig" }));
        output.Write("BuiltInRes/core/standard.bulleticon", RecordBundle.Pack(Icons.Draw(Path.Combine(tables, "shells.json"), new BulletIconData
        {
            Name = "standard",
            isDefault = true,
            guid = "standard",
            displayName = new LocalizedName("Tarnhold")
        })));
    }
}

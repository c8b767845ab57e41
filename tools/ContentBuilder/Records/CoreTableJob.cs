using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Writes the tables that the game reads before it knows any package.</summary>
public sealed class CoreTableJob : ContentJob
{
    public override string Name => "data/tables";
    public override int Version => 1;

    public override void Build(JobOutput output)
    {
        output.Write("data/GameCoreConfig", RecordBundle.Pack(CoreTables.Make()));
        output.Write("data/GameVariantConfig", RecordBundle.Pack(new GameVariantConfig { Name = "GameVariantConfig" }));
    }
}

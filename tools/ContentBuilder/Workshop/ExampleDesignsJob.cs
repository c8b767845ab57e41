using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Writes the examples as files that players open in the workshop. Those whose parts hold no binary data also stand in the garage.
/// </summary>
/// <param name="pictures">The folder with their pictures, which the bench "example-pictures" makes.</param>
public sealed class ExampleDesignsJob(string pictures) : ContentJob
{
    public override string Name => "vehicles/examples";
    public override int Version => 6;
    public override IReadOnlyList<string> Inputs => Directory.Exists(pictures) ? [.. Directory.EnumerateFiles(pictures, "*.jpg").Order(StringComparer.Ordinal)] : [];
    public override float TypicalSeconds => 2;

    public override void Build(JobOutput output)
    {
        foreach (DIYUserDefined design in ExampleDesigns.All())
        {
            // The file has no GUID, so that each player gets one: with a shared one, only one of them could publish his vehicle.
            DIYUserDefined example = design.GetDeepCopied();
            example.guid = "";
            output.Write($"examples/{design.definedName}.yaml", DesignFile.Write(example));
            if (design.rules.Exists(static rule => rule.TryGetCustomBuffer(out _)))
                continue;

            string picture = Path.Combine(pictures, design.definedName + ".jpg");
            output.Write($"BuiltInRes/vehicles/{design.definedName.ToLowerInvariant()}.uservehicle", RecordJson.WriteBytes(new UserVehiclePackage
            {
                thumbnailBase64 = File.Exists(picture) ? Convert.ToBase64String(File.ReadAllBytes(picture)) : "",
                userDefine = design
            }));
        }
    }
}

/*
 * Packs a vehicle's file, its guns and its scripts into two outputs: the numbers and the catalogue
 * entry. Build draws both from one VehicleRecords, so they rest on the same reading of the file.
 */
using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Writes the catalogue entry of a vehicle and its numbers.</summary>
public sealed class VehicleRecordJob(string file, string guns) : ContentJob
{
    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"records/{_id}";
    public override int Version => 33;
    /// <summary>
    /// Every gun file counts as an input, even one that this vehicle does not carry. Sorting makes
    /// the list independent of the directory's order.
    /// </summary>
    public override IReadOnlyList<string> Inputs => [file, .. new ModScripts(file).Files, .. Directory.EnumerateFiles(guns, "*.json").Order(StringComparer.Ordinal)];
    public override float TypicalSeconds => 0.2f;

    public override void Build(JobOutput output)
    {
        VehicleFile vehicle = SourceFile.Read<VehicleFile>(file);
        var arms = new GunFolder(guns);
        var records = new VehicleRecords(vehicle, arms.Read, new ModScripts(file));
        output.Write($"BuiltInRes/vehicles/{_id}.data", RecordBundle.Pack(records.Numbers(), AddTrees));
        VehicleInfo entry = records.Entry();
        entry.version = arms.VersionOf(file, Version);
        output.Write($"BuiltInRes/vehicles/{_id}.vehicleinfo", RecordBundle.Pack(entry));

        void AddTrees(JsonObject numbers, BundleBuilder bundle)
        {
            // PTCParameter must already be in the JSON here. Without a wheel template the numbers
            // stay untouched.
            if (WheelTemplate.For(vehicle) is { } wheel)
                numbers["PTCParameter"]!["TankWheelCollider"] = bundle.Add("wheel.node.json", wheel.ToJson());
        }
    }
}

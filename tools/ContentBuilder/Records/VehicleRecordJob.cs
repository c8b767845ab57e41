using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Writes the catalogue entry of a vehicle and its numbers.</summary>
public sealed class VehicleRecordJob(string file, string guns) : ContentJob
{
    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"records/{_id}";
    public override int Version => 31;
    public override IReadOnlyList<string> Inputs => [file, .. new ModScripts(file).Files, .. Directory.EnumerateFiles(guns, "*.json").Order(StringComparer.Ordinal)];
    public override float UsualSeconds => 0.2f;

    public override void Build(JobOutput output)
    {
        VehicleFile vehicle = SourceFile.Read<VehicleFile>(file);
        var records = new VehicleRecords(vehicle, gun => ReadGun(guns, gun), new ModScripts(file));
        output.Write($"BuiltInRes/vehicles/{_id}.vehicleinfo", RecordBundle.Pack(records.Entry()));
        output.Write($"BuiltInRes/vehicles/{_id}.data", RecordBundle.Pack(records.Numbers(), AddTrees));

        void AddTrees(JsonObject numbers, BundleContent bundle)
        {
            if (WheelTemplate.For(vehicle) is { } wheel)
                numbers["PTCParameter"]!["TankWheelCollider"] = bundle.Add("wheel.node.json", wheel.ToJson());
        }
    }

    /// <param name="reference">As vehicles write it: "guns/75mm-l70".</param>
    public static GunTypeFile ReadGun(string guns, string reference)
    {
        string gun = Path.Combine(guns, $"{Path.GetFileName(reference)}.json");
        return File.Exists(gun)
            ? SourceFile.Read<GunTypeFile>(gun)
            : throw new ContentProblem($"The vehicle has the gun '{reference}', but there is no file {gun}.");
    }
}

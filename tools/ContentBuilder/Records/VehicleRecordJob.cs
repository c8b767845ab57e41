using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Writes the catalogue entry of a vehicle and its numbers.</summary>
public sealed class VehicleRecordJob(string file, string guns) : ContentJob
{
    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"records/{_id}";
    public override int Version => 5;
    public override IReadOnlyList<string> Inputs => [file, .. Directory.EnumerateFiles(guns, "*.json").Order(StringComparer.Ordinal)];
    public override float UsualSeconds => 0.2f;

    public override void Build(JobOutput output)
    {
        VehicleFile vehicle = SourceFile.Read<VehicleFile>(file);
        string gun = Path.Combine(guns, $"{Path.GetFileName(vehicle.Gun.Ref)}.json");
        if (!File.Exists(gun))
            throw new ContentProblem($"The vehicle's gun is '{vehicle.Gun.Ref}', but there is no file {gun}.");

        var records = new VehicleRecords(vehicle, SourceFile.Read<GunTypeFile>(gun));
        output.Write($"BuiltInRes/vehicles/{_id}.vehicleinfo", RecordBundle.Pack(records.Entry()));
        output.Write($"BuiltInRes/vehicles/{_id}.data", RecordBundle.Pack(records.Numbers(), AddWheel));

        void AddWheel(JsonObject numbers, BundleContent bundle) =>
            numbers["PTCParameter"]!["TankWheelCollider"] = bundle.Add("wheel.node.json", WheelTemplate.For(vehicle).ToJson());
    }
}

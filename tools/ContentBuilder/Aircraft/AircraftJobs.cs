/*
 * Turns one aircraft parameter file into game content through two separate build jobs. One builds
 * the airframe, checks it, bakes its paint and writes the model and pictures. The other combines
 * the same airframe with the gun files and writes the flight numbers and the catalogue entry. They
 * share no state: each reads the file anew and names its outputs after it.
 */
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes an aircraft's model and its picture from its parameter file, and refuses a faulty design.</summary>
public sealed class AircraftJob(string file) : ContentJob
{
    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"aircraft/{_id}";
    public override int Version => 15;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 6;

    public override void Build(JobOutput output)
    {
        AircraftFile aircraft = SourceFile.Read<AircraftFile>(file);
        // Output paths come from the file name, so 'abc.json' must contain the id 'abc', compared
        // case-sensitively.
        if (aircraft.Id != _id)
            throw new ContentException($"The aircraft's id is '{aircraft.Id}', but its file is called '{_id}'. Give both the same name.");

        var frame = new Airframe(aircraft);
        // The faults are produced lazily, so only the first is found and reported, before any
        // paint is baked.
        if (AircraftCheck.FindFaults(frame).FirstOrDefault() is { } fault)
            throw new ContentException(fault);

        TextureAtlas atlas = Livery.Bake(frame, output.Quality);
        output.Write($"BuiltInRes/vehicles/{_id}_pre.clientextramesh", AircraftModel.Pack(frame, atlas));
        var pictures = new AircraftPictures(frame, atlas);
        VehicleThumbnailJob.Write(output, _id, pictures.Preview, pictures.Front);
    }
}

/// <summary>Writes the catalogue entry of an aircraft and its numbers.</summary>
public sealed class AircraftRecordJob(string file, string guns) : ContentJob
{
    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"records/{_id}";
    public override int Version => 14;
    /// <summary>
    /// Every gun file counts as an input, whether or not this aircraft carries it. Sorting is
    /// needed because directory enumeration guarantees no order.
    /// </summary>
    public override IReadOnlyList<string> Inputs => [file, .. new ModScripts(file).Files, .. Directory.EnumerateFiles(guns, "*.json").Order(StringComparer.Ordinal)];
    public override float TypicalSeconds => 0.3f;

    public override void Build(JobOutput output)
    {
        AircraftFile aircraft = SourceFile.Read<AircraftFile>(file);
        var arms = new GunFolder(guns);
        var records = new AircraftRecords(new Airframe(aircraft), arms.Read);
        output.Write($"BuiltInRes/vehicles/{_id}.data", RecordBundle.Pack(WithScripts(records.Numbers())));
        VehicleInfo entry = records.Entry();
        entry.version = arms.VersionOf(file, Version);
        output.Write($"BuiltInRes/vehicles/{_id}.vehicleinfo", RecordBundle.Pack(entry));

        FlightTextData WithScripts(FlightTextData numbers)
        {
            // Scripts come from the aircraft file, not from the solved numbers, so they are added
            // just before packing.
            numbers.vehicleLuaBehaviors = new ModScripts(file).On("hull", aircraft.Scripts);
            return numbers;
        }
    }
}

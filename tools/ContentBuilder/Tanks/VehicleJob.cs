namespace Vantrel.ContentBuilder;

/// <summary>Makes a vehicle's model from its parameter file, and refuses one whose armour has gaps.</summary>
public sealed class VehicleJob(string file) : ContentJob
{
    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"vehicles/{_id}";
    public override int Version => 25;
    public override IReadOnlyList<string> Inputs => [file, .. new ModScripts(file).Files];
    public override float TypicalSeconds => 10;

    public override void Build(JobOutput output)
    {
        VehicleFile vehicle = SourceFile.Read<VehicleFile>(file);
        if (vehicle.Id != _id)
            throw new ContentException($"The vehicle's id is '{vehicle.Id}', but its file is called '{_id}'. Give both the same name.");

        Tank tank = TankBuilder.Build(vehicle);
        IReadOnlyList<string> faults = ArmourCheck.FindFaults(tank);
        if (faults.Count > 0)
        {
            throw new ContentException(
                $"The armour has gaps: {faults.Count} test shots got through. The first: {faults[0]}. Let the blocks there overlap or touch; 'draw' shows them.");
        }

        output.Write($"BuiltInRes/vehicles/{_id}_pre.clientextramesh", TankModel.Pack(tank, output.Quality, new ModScripts(file)));
    }
}

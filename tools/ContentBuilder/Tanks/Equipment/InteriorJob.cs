using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>A file of <c>content/interiors</c>, named after its vehicle, which needs a fitting "interior" on its turret.</summary>
/// <param name="Eye">Viewpoint of the player, from the middle of the ring.</param>
/// <param name="Walls">Colour of the walls. Floor and gear have colours, too.</param>
/// <param name="Gear">Colour of the gun's cradle, the seats and the racks.</param>
public sealed record InteriorFile(Vector3 Eye, string Walls, string Floor, string Gear);

/// <summary>Makes the model of a turret's inside, and its record.</summary>
public sealed class InteriorJob(string file, string vehicles) : ContentJob
{
    private const string Tree = "interior.node.json";

    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"interiors/{_id}";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [file, Path.Combine(vehicles, $"{_id}.json")];
    public override float TypicalSeconds => 3;

    public override void Build(JobOutput output)
    {
        Tank tank = TankBuilder.Build(SourceFile.Read<VehicleFile>(Inputs[1]));
        if (tank.File.Turret is null)
            throw new ContentException("Only a vehicle with a turret can have an interior.");

        var room = new TurretInterior(tank, SourceFile.Read<InteriorFile>(file));
        var bundle = new BundleBuilder(Tree);
        var root = new SceneNode($"{_id}-interior");
        SceneNode walls = root.Add("Room", layer: SceneLayers.VehicleRig).With(nameof(MeshRenderer), new JsonObject
        {
            ["mesh"] = bundle.Add("room.glb", room.ToMesh("room")),
            ["materials"] = new JsonArray(bundle.Add("room.mat.json", new JsonObject { ["shader"] = "interior" }))
        });

        var lamp = (JsonObject)JsonNode.Parse(RecordJson.Write(new VehicleInteriorLight
        {
            localPosition = room.Lamp,
            lightColor = new Color(1, 0.86f, 0.66f),
            lightRadius = 2.9f,
            lightIntensity = 1.5f
        }))!;
        lamp["affectedRenderers"] = new JsonArray(walls.Reference);
        root.With(nameof(VehicleInteriorMonoComponent), new JsonObject
        {
            ["renderers"] = new JsonArray(walls.Reference),
            ["cameraSlots"] = new JsonArray(new JsonObject { ["transform"] = root.Add("Eye", room.Eye).Reference }),
            ["interiorLights"] = new JsonArray(lamp)
        });
        bundle.Add(Tree, root.ToJson());
        output.Write($"BuiltInRes/vehicles/{_id}-interior.model", bundle.ToBytes());
        output.Write($"BuiltInRes/vehicles/{_id}.interiordata", RecordBundle.Pack(new VehicleInteriorData { Name = _id, guid = _id, interiorName = _id }));
    }
}

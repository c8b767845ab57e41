using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

// Nodes that a vehicle needs to swim, and to sink.
public sealed partial class TankModel
{
    /// <summary>
    /// Depth below the hull at which visible propellers push. A boat with a flooded bow lifts its stern, and must still be driven.
    /// </summary>
    private const float ScrewDepth = 1;

    private void AddBuoyancy(SwimFile swim)
    {
        Bounds hull = Tank.Around(_tank.Hull.Bodies);
        var room = new Bounds(new Vector3(-swim.Hold.X, swim.Hold.Y, swim.Length.X), new Vector3(swim.Hold.X, swim.Hold.Z, swim.Length.Y));
        var hold = new ShipBuoyancyCompartment
        {
            center = room.Center,
            size = room.Size,
            BulkheadHorizontalCount = (int)swim.Cells.X,
            BulkheadVerticalCount = (int)swim.Cells.Y
        };
        Vector3 bow = OnWaterline(1), stern = OnWaterline(-1);
        ShipInteractPoint[] points =
        [
            new() { position = bow, radius = hull.Extents.X * 0.5f, positionType = EShipInteractionPositionType.Head },
            .. new[] { -1, 1 }.Select(side => new ShipInteractPoint
            {
                position = Vector3.Lerp(bow, stern, 0.25f) with { X = side * swim.Hold.X }, radius = hull.Extents.X * 0.4f, positionType = EShipInteractionPositionType.Head
            }),
            new() { position = stern, radius = hull.Extents.X, positionType = EShipInteractionPositionType.Tail }
        ];
        SceneNode node = _root.Add("Buoyancy").With(nameof(ShipBuoyancyComponent), new JsonObject
        {
            ["compartments"] = new JsonArray(JsonNode.Parse(RecordJson.Write(hold))),
            ["interactionPoints"] = new JsonArray([.. points.Select(point => JsonNode.Parse(RecordJson.Write(point)))])
        });
        Refer("buoyancyComponentList", node.Reference);

        // Without visible propellers, the thrust acts under water at the stern.
        IEnumerable<Vector3> propellers = _tank.Hull.Footprints.Where(mark => mark.Kind == "propeller").Select(mark => mark.At - Vector3.UnitY * ScrewDepth);
        foreach (Vector3 propeller in propellers.DefaultIfEmpty(stern with { Y = swim.Draught / 2 }))
            Refer("propellerPoints", node.Add("Propeller", propeller).Reference);

        // The vehicle is lost when the water has closed over its deck at both ends, and over the top of its hull.
        SceneNode sink = _root.Add("Sink");
        float deck = swim.Hold.Z;
        Vector3[] last = [bow with { Y = deck }, stern with { Y = deck }, hull.Center with { Y = hull.Max.Y }];
        Attach(sink, nameof(VehicleSinkAttachmentMonoComponent), "sinkAttachmentSlot",
            new JsonObject { ["sinkCheckPoints"] = ModelReferences.List([.. last.Select(place => sink.Add("SinkPoint", place))]) });

        Vector3 OnWaterline(int end)
        {
            var from = new Vector3(0, swim.Draught, end * hull.Size.Z);
            return from - Vector3.UnitZ * (end * _tank.Hull.Bodies.Min(body => body.Enter(from, -Vector3.UnitZ * end)?.Distance ?? hull.Size.Z));
        }
    }
}

using static Vantrel.ContentBuilder.Blueprint;

namespace Vantrel.ContentBuilder;

// Paved road in pieces that join end to end. Vehicles drive over them.
public static partial class Blueprints
{
    private const float RoadHalf = 3, RoadTop = 0.08f, RoadFloor = -1.52f, KerbTop = 0.15f;

    private static Finish Paving => new(BuildingMaterial.Stone, new(0.55f, 0.52f, 0.47f));
    private static Finish Kerb => new(BuildingMaterial.Concrete, new(0.5f));

    /// <summary>A straight road, twelve metres along Z.</summary>
    private static Blueprint MakeRoad()
    {
        var body = ConvexBody.Box(new(0, (RoadTop + RoadFloor) / 2, 0), new(2 * RoadHalf, RoadTop - RoadFloor, 12.4f));
        return new Blueprint("Road", new(6, 0, 12), new StructureMeshBuilder().Solid(Paving, body)
            .Block(Kerb, -3.05f, -0.6f, 0, new(0.22f, 0.75f, 12.4f)).Block(Kerb, 3.05f, -0.6f, 0, new(0.22f, 0.75f, 12.4f)), body);
    }

    /// <summary>A bend of 45 degrees to the right, with a radius of 12 metres. The middle of its arc is the origin.</summary>
    private static Blueprint MakeRoadBend()
    {
        const int parts = 5;
        const float radius = 12, turn = 46f / parts;
        var bend = new StructureMeshBuilder();
        var bodies = new List<ConvexBody>();
        for (int i = 0; i < parts; i++)
        {
            Matrix4x4 pose = bend.Pose = Matrices.At(-radius, 0, 0) * Matrices.TurnY(turn * (i - (parts - 1) / 2f)) * Matrices.At(radius, 0, 0);
            bodies.Add(Wedge(-RoadHalf, RoadHalf, RoadTop).Moved(pose));
            bend.Solid(Paving, Wedge(-RoadHalf, RoadHalf, RoadTop)).Solid(Kerb, Wedge(-3.16f, -2.94f, KerbTop)).Solid(Kerb, Wedge(2.94f, 3.16f, KerbTop));
        }

        return new Blueprint("RoadBend", new(7, 0, 12), bend, [.. bodies]);

        static ConvexBody Wedge(float left, float right, float top)
        {
            (float sin, float cos) = SinCos(turn / 2 * Matrices.Degree);
            var pivot = new Vector3(radius, 0, 0);
            return Bounded((Vector3.UnitY, new(0, top, 0)), (-Vector3.UnitY, new(0, RoadFloor, 0)), (-Vector3.UnitX, new(left, 0, 0)), (Vector3.UnitX, new(right, 0, 0)),
                (new(sin, 0, cos), pivot), (new(sin, 0, -cos), pivot));
        }
    }

    /// <summary>A crossing of two roads, each twelve metres long.</summary>
    private static Blueprint MakeCrossroads()
    {
        const float middle = (RoadTop + RoadFloor) / 2, depth = RoadTop - RoadFloor, arm = 3.2f;
        var crossing = new StructureMeshBuilder();
        ConvexBody[] bodies =
        [
            ConvexBody.Box(new(0, middle, 0), new(2 * RoadHalf, depth, 12.4f)), ConvexBody.Box(new(-RoadHalf - arm / 2, middle, 0), new(arm, depth, 2 * RoadHalf)),
            ConvexBody.Box(new(RoadHalf + arm / 2, middle, 0), new(arm, depth, 2 * RoadHalf))
        ];
        foreach (ConvexBody body in bodies)
            crossing.Solid(Paving, body);
        foreach (int turn in new[] { 0, 90, 180, 270 })
        {
            crossing.Pose = Matrices.TurnY(turn);
            crossing.Block(Kerb, RoadHalf + 0.05f, -0.6f, RoadHalf + arm / 2, new(0.22f, 0.75f, arm))
                .Block(Kerb, -RoadHalf - 0.05f, -0.6f, RoadHalf + arm / 2, new(0.22f, 0.75f, arm));
        }

        return new Blueprint("Crossroads", new(12, 0, 12), crossing, bodies);
    }
}

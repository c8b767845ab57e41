using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Loose objects that vehicles push about.</summary>
public static class DynamicProps
{
    public static IReadOnlyList<(string Name, float Mass, StructureMeshBuilder Model, ConvexBody Body)> All { get; } = [MakeBarrel(), MakeCrate()];

    private static (string, float, StructureMeshBuilder, ConvexBody) MakeBarrel()
    {
        const float radius = 0.29f, height = 0.88f;
        var paint = new Finish(BuildingMaterial.Sheet, new(0.22f, 0.27f, 0.2f));
        StructureMeshBuilder barrel = new StructureMeshBuilder().Round(paint, Vector3.Zero, 14, (0, 0.02f), (radius, 0.02f), (radius, 0),
            (radius + 0.01f, 0.28f), (radius + 0.025f, 0.3f), (radius + 0.01f, 0.32f),
            (radius + 0.01f, 0.57f), (radius + 0.025f, 0.59f), (radius + 0.01f, 0.61f), (radius, height), (radius - 0.02f, height),
            (radius - 0.02f, height - 0.03f), (0, height - 0.03f));
        ConvexBody body = Blueprint.Bounded([(Vector3.UnitY, new(0, height, 0)), (-Vector3.UnitY, Vector3.Zero),
            .. Enumerable.Range(0, 10).Select(static i => new Vector3(Cos(i * Tau / 10), 0, Sin(i * Tau / 10))).Select(static way => (way, way * radius))]);
        return ("Barrel", 90, barrel, body);
    }

    private static (string, float, StructureMeshBuilder, ConvexBody) MakeCrate()
    {
        const float side = 0.9f;
        var boards = new Finish(BuildingMaterial.Boards, new(0.9f, 0.85f, 0.7f));
        StructureMeshBuilder crate = new StructureMeshBuilder().Block(boards * 0.75f, 0, 0.02f, 0, new(side - 0.06f));
        foreach (int turn in new[] { 0, 90, 180, 270 })
        {
            crate.Pose = Matrices.TurnY(turn);
            foreach (float height in new[] { 0, side - 0.11f })
                crate.Block(boards, 0, height, side / 2 - 0.03f, new(side, 0.11f, 0.06f));
            crate.Block(boards, side / 2 - 0.055f, 0, side / 2 - 0.03f, new(0.11f, side, 0.06f))
                .Beam(boards, new(-0.36f, 0.12f, side / 2 - 0.02f), new(0.36f, side - 0.12f, side / 2 - 0.02f), 0.07f);
        }

        return ("Crate", 140, crate, ConvexBody.Box(new(0, side / 2, 0), new(side)));
    }
}

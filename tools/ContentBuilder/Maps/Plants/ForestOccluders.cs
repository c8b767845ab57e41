using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Coarse boxes within woods and hedges. They block only lines of sight, such as those of bots.</summary>
public static class ForestOccluders
{
    private const float WoodCell = 18, WoodHeight = 9, HedgeCell = 12, HedgeHeight = 2;
    private const int TreesInACell = 3, BushesInAHedge = 3;

    public static void AddTo(SceneNode parent, MapFile file, LandUse use, IReadOnlyList<Tree> trees)
    {
        Tree[] plants = [.. trees.Where(tree => file.Outside(tree.Place) < 0)];

        // A cell counts if it is wood all through, so that units at the edge of the wood see out, and are seen.
        HashSet<Int2> cells = [.. plants.Where(tree => tree.HasTrunk).CountBy(tree => CellOf(tree.Place, WoodCell))
            .Where(cell => cell.Value >= TreesInACell).Select(cell => cell.Key)
            .Where(cell => Corners(cell).All(corner => use.Wood(corner) > 0.5f && use.RoadDistance(corner) > 13))];
        SceneNode woods = parent.Add("Woods", layer: SceneLayers.ViewObstacleLayer);
        foreach (Int2 first in cells.Where(cell => !cells.Contains(new Int2(cell.X - 1, cell.Y))).OrderBy(cell => (cell.Y, cell.X)))
        {
            foreach (Int2[] row in Enumerable.Range(first.X, cells.Count).Select(x => new Int2(x, first.Y)).TakeWhile(cells.Contains).Chunk(3))
            {
                Bounds floor = Bounds.Of([.. row.SelectMany(Corners).Select(corner => new Vector3(corner.X, use.Height(corner), corner.Y))]);
                woods.With("BoxCollider", Box(floor.Center + new Vector3(0, WoodHeight / 2, 0), floor.Size + new Vector3(0, WoodHeight, 0)));
            }
        }

        foreach (Tree[] hedge in plants.Where(tree => tree.IsHedge).GroupBy(bush => CellOf(bush.Place, HedgeCell)).Select(cell => cell.OrderBy(bush => bush.Place.X).ToArray()))
        {
            Vector2 along = hedge[^1].Place - hedge[0].Place, middle = hedge[0].Place + along / 2;
            if (hedge.Length >= BushesInAHedge)
            {
                parent.Add(new SceneNode("Hedge")
                {
                    Position = new(middle.X, use.Height(middle), middle.Y),
                    Turn = new(0, Compass.Facing(along), 0),
                    Layer = SceneLayers.ViewObstacleLayer
                }).With("BoxCollider", Box(new Vector3(0, HedgeHeight / 2, 0), new Vector3(1.5f, HedgeHeight, along.Length() + 2)));
            }
        }
    }

    private static Int2 CellOf(Vector2 position, float size) => new((int)Floor(position.X / size), (int)Floor(position.Y / size));

    private static IEnumerable<Vector2> Corners(Int2 cell) => Enumerable.Range(0, 4).Select(i => new Vector2(cell.X + i % 2, cell.Y + i / 2) * WoodCell);

    private static JsonObject Box(Vector3 centre, Vector3 size) => new() { ["center"] = SceneNode.Vector(centre), ["size"] = SceneNode.Vector(size) };
}

using SkiaSharp;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>"map": draws where tanks can drive on a map, where they start and what they fight for.</summary>
public static class MapCommand
{
    private const string Folder = "out/pictures";
    private const int Pixels = 1400;

    private static readonly SKColor Way = new(0x60, 0xD0, 0x60, 0x50), Water = new(0x30, 0x60, 0xFF, 0x60), Edge = new(0, 0, 0, 0x30);

    public static int Run(CommandLine line)
    {
        Directory.CreateDirectory(Folder);
        foreach (string path in line.Words)
            Draw(SourceFile.Read<MapFile>(path));
        return line.Words.Count > 0 ? 0 : 1;
    }

    private static void Draw(MapFile file)
    {
        var land = new Land(file);
        var plan = new MapPlan(file, land);
        var use = new LandUse(file, land);
        var ground = new GroundMaps(file, use);
        using var ways = new MapNavigation(file, land, plan, ground);
        plan.AddPoints(ways.IsReachable);
        List<Tree> trees = new Planting(file, plan, use).Trees;

        using SKImage fromAbove = SKImage.FromEncodedData(MapPicture.FromAbove(file, ground, plan, trees).Png);
        PngTexture sketch = PngTexture.Make(file.Id, new Vector2(file.Size), Pixels, canvas =>
        {
            canvas.DrawImage(fromAbove, new SKRect(0, 0, file.Size, file.Size));

            // From here on, positions are those of the map: metres from its middle, north up.
            canvas.Translate(file.Size / 2, file.Size / 2);
            canvas.Scale(1, -1);
            DrawWays(canvas, ways.Mesh);
            foreach (ZoneFile zone in file.Zones)
                Ring(canvas, zone.At, zone.Radius, SKColors.White);
            for (int i = 1; i <= file.Zones.Length / 2; i++)
            {
                Line(canvas, ways.FindWay(file.Zones[0].At, file.Zones[i]));
                Line(canvas, ways.FindWay(file.Zones[^1].At, file.Zones[^(i + 1)]));
            }

            foreach (MapPoint point in plan.Points)
                Ring(canvas, point.Place, 4, point.Tag switch { SceneTags.TeamAStartPoint => SKColors.Red, SceneTags.TeamBStartPoint => SKColors.Cyan, _ => SKColors.Yellow });
        });

        string path = Path.Combine(Folder, $"{file.Id}.png");
        File.WriteAllBytes(path, sketch.Png);
        Console.WriteLine($"{file.Id}: {plan.Structures.Count} structures, {trees.Count} plants, {ways.Mesh.TriangleCount} triangles to drive on\n  {path}");
    }

    private static void DrawWays(SKCanvas canvas, NavMeshData ways)
    {
        using var fill = new SKPaint { IsAntialias = true };
        using var edge = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, Color = Edge, StrokeWidth = 0.5f };
        for (int triangle = 0; triangle < ways.TriangleCount; triangle++)
        {
            fill.Color = ways.Areas[triangle] switch { NavArea.Water => Water, NavArea.Shallows => Edge, _ => Way };
            using var path = new SKPath();
            path.AddPoly([.. Enumerable.Range(triangle * 3, 3).Select(i => ways.Vertices[ways.Indices[i]]).Select(corner => new SKPoint(corner.X, corner.Z))]);
            canvas.DrawPath(path, fill);
            canvas.DrawPath(path, edge);
        }
    }

    private static void Line(SKCanvas canvas, List<Vector3> corners)
    {
        using var paint = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, Color = SKColors.White, StrokeWidth = 1.5f };
        using var path = new SKPath();
        path.AddPoly([.. corners.Select(corner => new SKPoint(corner.X, corner.Z))], close: false);
        canvas.DrawPath(path, paint);
    }

    private static void Ring(SKCanvas canvas, Vector2 position, float radius, SKColor color)
    {
        using var paint = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, Color = color, StrokeWidth = 2 };
        canvas.DrawCircle(position.X, position.Y, radius, paint);
    }
}

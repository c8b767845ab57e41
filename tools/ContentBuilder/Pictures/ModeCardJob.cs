using System.Text.Json;
using System.Text.Json.Serialization;
using SkiaSharp;
using Vantrel.Core;
using Vantrel.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the card of a game mode: its record, with marks on the picture of a map.</summary>
/// <param name="file">Names the map and holds the record.</param>
/// <param name="maps">The jobs of all maps.</param>
public sealed class ModeCardJob(string file, IReadOnlyList<MapJob> maps) : ContentJob
{
    private const string Picture = "card.png";
    private const int Width = 800, Height = 450;
    private const float FighterSize = 26;

    internal static readonly SKColor Friend = new(0x33, 0x99, 0xFF), Enemy = new(0xFF, 0x4D, 0x33);

    private readonly CardFile _card = SourceFile.Read<CardFile>(file);

    public override string Name => $"modes/{Path.GetFileNameWithoutExtension(file)}";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs => [file];
    public override IReadOnlyList<ContentJob> Needs => [Map];
    public override float TypicalSeconds => 0.5f;

    private MapJob Map => maps.FirstOrDefault(map => map.Name == $"maps/{_card.Map}") ??
        throw new ContentException($"There is no map '{_card.Map}' to show on the card.", file);

    public override void Build(JobOutput output)
    {
        BuiltFile? entry = output.FilesOf(Map).FirstOrDefault(built => built.Path.EndsWith(".mapdata"));
        if (entry is null)
            return;

        using BundleFile bundle = BundleFile.Open(output.PathOf(entry));
        using SKImage map = SKImage.FromEncodedData(bundle.Read("pictures/minimap.png"));
        var pictures = new BundleBuilder(Picture);
        pictures.Add(Picture, Draw(SourceFile.Read<MapFile>(Map.Inputs[0]), map, _card.Shows).Png);

        var record = (ModeMiscConfig)ConfigBinaryFormatter.Deserialize(JsonSerializer.SerializeToUtf8Bytes(_card.Record));
        record.modeHorizonSprite.fileName = record.modeVerticalSprite.fileName = Picture;
        output.Write($"BuiltInRes/core/mode-{Path.GetFileNameWithoutExtension(file)}.bytes", ConfigBinaryFormatter.Write(record, pictures.ToBytes()));
    }

    /// <summary>The map lies on its side, so that one team comes from the left and the other from the right.</summary>
    private static PngTexture Draw(MapFile map, SKImage fromAbove, Marks shows) => PngTexture.Make("card", new Vector2(map.Size, map.Size * Height / Width), Width, canvas =>
    {
        canvas.Translate(map.Size / 2, map.Size * Height / Width / 2);
        canvas.RotateDegrees(90);
        using var smooth = new SKPaint();
        canvas.DrawImage(fromAbove, SKRect.Create(-map.Size / 2, -map.Size / 2, map.Size, map.Size), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), smooth);

        Action<SKCanvas, MapFile> draw = shows switch
        {
            Marks.Zones => DrawZones,
            Marks.Sides => DrawSides,
            Marks.Fighters => DrawFighters,
            _ => (_, _) => ModeCardScenes.Draw(shows, canvas, map)
        };
        draw(canvas, map);
    });

    private static void DrawZones(SKCanvas canvas, MapFile map)
    {
        ZoneFile[] bases = [.. map.Zones.Where(zone => zone.Base)];
        using var line = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = 3, Color = SKColors.White.WithAlpha(0x60) };
        foreach (ZoneFile zone in map.Zones.Where(zone => !zone.Base))
        {
            foreach (ZoneFile home in bases)
                canvas.DrawLine(home.At.X, -home.At.Y, zone.At.X, -zone.At.Y, line);
        }

        foreach (ZoneFile zone in map.Zones)
        {
            using SKPath disc = new();
            disc.AddCircle(zone.At.X, -zone.At.Y, zone.Radius);
            Mark(canvas, disc, zone == bases[0] ? Friend : zone == bases[^1] ? Enemy : SKColors.White);
        }
    }

    /// <summary>The player's own disc in the middle, and enemies all around.</summary>
    private static void DrawFighters(SKCanvas canvas, MapFile map)
    {
        const int enemies = 8;
        DrawFriend(canvas, Vector2.Zero);
        for (int i = 0; i < enemies; i++)
        {
            // Real fighters do not stand in a circle, so angles are uneven, and every second enemy is farther off.
            float angle = (i + 0.3f * (i % 3)) * 2 * PI / enemies, reach = map.Size * (i % 2 == 0 ? 0.2f : 0.33f);
            DrawEnemy(canvas, new Vector2(Cos(angle) * reach * Height / Width, Sin(angle) * reach));
        }
    }

    /// <summary>Two wedges of vehicles that drive at each other.</summary>
    private static void DrawSides(SKCanvas canvas, MapFile map)
    {
        for (int file = -2; file <= 2; file++)
        {
            Vector2 at = new Vector2(0.07f * file - 0.03f, 0.1f + 0.1f * Math.Abs(file)) * map.Size;
            DrawFriend(canvas, at);
            DrawEnemy(canvas, at with { Y = -at.Y });
        }
    }

    internal static void DrawFriend(SKCanvas canvas, Vector2 at)
    {
        using SKPath disc = new();
        disc.AddCircle(at.X, at.Y, FighterSize);
        Mark(canvas, disc, Friend);
    }

    internal static void DrawEnemy(SKCanvas canvas, Vector2 at)
    {
        using SKPath diamond = new();
        diamond.AddPoly([new(at.X, at.Y - FighterSize), new(at.X + FighterSize, at.Y), new(at.X, at.Y + FighterSize), new(at.X - FighterSize, at.Y)]);
        Mark(canvas, diamond, Enemy);
    }

    internal static void Mark(SKCanvas canvas, SKPath shape, SKColor colour)
    {
        using var fill = new SKPaint { IsAntialias = true, Color = colour.WithAlpha(0x50) };
        using var edge = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = 6, Color = colour };
        canvas.DrawPath(shape, fill);
        canvas.DrawPath(shape, edge);
    }

    [JsonConverter(typeof(JsonStringEnumConverter<Marks>))]
    internal enum Marks { Zones, Fighters, Sides, Front, Contest, Waves, Orders, Targets, Parts, Items, Lines }

    /// <param name="Map">Map whose picture the card shows.</param>
    /// <param name="Shows">Marks that are drawn on the map.</param>
    /// <param name="Record">The mode's record. The job adds the picture to it.</param>
    private sealed record CardFile(string Map, Marks Shows, JsonElement Record);
}

using SkiaSharp;

namespace Vantrel.ContentBuilder;

/// <summary>The map from above, north up: for the minimap and for lists.</summary>
public static class MapPicture
{
    private const int Pixels = 1024;
    private const int CardWidth = 512, CardHeight = 288;

    private static readonly SKColor Roof = new(0x8A, 0x5A, 0x44), Wood = new(0x2E, 0x42, 0x25), AutumnWood = new(0x74, 0x50, 0x22), Stone = new(0x58, 0x56, 0x52);

    /// <summary>The whole map, a square.</summary>
    public static PngTexture FromAbove(MapFile file, GroundMaps ground, MapPlan plan, IEnumerable<Tree> trees)
    {
        PngTexture land = PngTexture.Of("land", Picture.Of(Pixels, Pixels, (x, z) => ColourAt(ground, x, z)));
        using SKImage image = SKImage.FromEncodedData(land.Png);
        return PngTexture.Make("minimap", new Vector2(file.Size), Pixels, canvas =>
        {
            canvas.DrawImage(image, new SKRect(0, 0, file.Size, file.Size));
            foreach (Tree tree in trees.Where(tree => tree.IsTall))
                Draw(canvas, file, tree.Place, (_, paint) => canvas.DrawCircle(0, 0, tree.Height * 0.25f, paint), file.Season == Core.MapData.Season.Autumn ? AutumnWood : Wood);
            foreach (Structure structure in plan.Structures.Where(structure => structure.Kind.Size.Z > 2))
            {
                Vector3 size = structure.Kind.Size;
                Draw(canvas, file, structure.Place, (_, paint) =>
                {
                    canvas.RotateDegrees(structure.Facing);
                    canvas.DrawRect(-size.X / 2, -size.Z / 2, size.X, size.Z, paint);
                }, structure.Kind.Fall == Core.BuildingDestroyType.Static ? Stone : Roof);
            }
        });
    }

    /// <summary>The middle of the map's picture, in the format of cards in lists.</summary>
    public static PngTexture ForCards(PngTexture fromAbove)
    {
        using SKImage image = SKImage.FromEncodedData(fromAbove.Png);
        float height = (float)Pixels * CardHeight / CardWidth;
        return PngTexture.Make("thumbnail", new Vector2(CardWidth, CardHeight), CardWidth, canvas =>
        {
            using var paint = new SKPaint();
            canvas.DrawImage(image, new SKRect(0, (Pixels - height) / 2, Pixels, (Pixels + height) / 2), new SKRect(0, 0, CardWidth, CardHeight),
                new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), paint);
        });
    }

    private static Vector4 ColourAt(GroundMaps ground, int x, int z)
    {
        const float lightest = 1.25f, darkest = 0.55f;
        var water = new Vector3(0.22f, 0.33f, 0.38f);

        HeightField heights = ground.Heights;
        float meters = heights.CellsX * heights.CellSize / Pixels;
        float height = heights.HeightAt(x * meters, z * meters);
        if (height < Land.WaterLevel)
            return new Vector4(Vector3.Lerp(water, new Vector3(0.13f, 0.25f, 0.36f), Noise.SmoothStep(3, 14, Land.WaterLevel - height)), 1);

        // The sun stands in the north-west, as people are used to from maps.
        float slope = height - heights.HeightAt((x + 1) * meters, (z - 1) * meters);
        Vector3 colour = ground.ColourAt(new Vector2(x, z) * meters - new Vector2(ground.Size / 2));
        float light = Math.Clamp(1 - slope / meters, darkest, lightest);

        // The colours are in linear light, and their square root is close enough to what screens show.
        return new Vector4(Vector3.SquareRoot(Vector3.Clamp(colour * light, Vector3.Zero, Vector3.One)), 1);
    }

    private static void Draw(SKCanvas canvas, MapFile file, Vector2 position, Action<SKCanvas, SKPaint> draw, SKColor color)
    {
        if (Max(Abs(position.X), Abs(position.Y)) > file.Size / 2)
            return;

        using var paint = new SKPaint { Color = color, IsAntialias = true };
        canvas.Save();
        canvas.Translate(position.X + file.Size / 2, file.Size / 2 - position.Y);
        draw(canvas, paint);
        canvas.Restore();
    }
}

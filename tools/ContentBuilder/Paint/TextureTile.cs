namespace Vantrel.ContentBuilder;

/// <summary>A small texture that one chart fills from edge to edge, to be repeated along V.</summary>
public static class TextureTile
{
    private const int Width = 256, Height = 256;

    /// <summary>Constant ambient occlusion, since the tile's surroundings are unknown. The shade in its own corners is part of its colour.</summary>
    private const float Occlusion = 0.9f;

    /// <summary>The tile has no normal map, so relief changes its brightness instead: this height in metres doubles the brightness.</summary>
    private const float BrightRelief = 0.006f;

    public static Picture Bake(Chart chart, PaintShop paint) => Picture.Of(Width, Height, (x, y) =>
    {
        SurfaceSample spot = chart.At((x + 0.5f) / Width * chart.Width, (y + 0.5f) / Height * chart.Height);
        return new Vector4(paint.At(chart, spot, Occlusion).Colour * 0.75f * Pow(2, spot.Relief / BrightRelief), 1);
    });
}

namespace Vantrel.ContentBuilder;

/// <summary>A small texture that one chart fills from edge to edge, to be repeated along V.</summary>
public static class TextureTile
{
    private const int Width = 256, Height = 256;

    /// <summary>Nothing around the tile could shade it; the shade in its own corners is part of its colour.</summary>
    private const float Occlusion = 0.9f;

    /// <summary>The tile has no normals either, so relief changes its brightness instead: this height in metres doubles it.</summary>
    private const float BrightRelief = 0.006f;

    public static Picture Bake(Chart chart, PaintShop paint) => Picture.Of(Width, Height, (x, y) =>
    {
        SurfaceSample spot = chart.At((x + 0.5f) / Width * chart.Width, (y + 0.5f) / Height * chart.Height);
        return new Vector4(paint.At(chart, spot, Occlusion).Colour * 0.75f * Pow(2, spot.Relief / BrightRelief), 1);
    });
}

namespace Vantrel.ContentBuilder;

/// <summary>A small texture that one chart fills from edge to edge, to be repeated along V.</summary>
public static class TextureTile
{
    private const int Width = 256, Height = 256;

    /// <summary>There is nothing around it that could shade it; its own corners are in its colour.</summary>
    private const float Occlusion = 0.9f;

    /// <summary>It has no normals either, so what is raised by so many metres is twice as bright instead.</summary>
    private const float BrightRelief = 0.006f;

    public static Picture Bake(Chart chart, PaintShop paint) => Picture.Of(Width, Height, (x, y) =>
    {
        SurfaceSample spot = chart.At((x + 0.5f) / Width * chart.Width, (y + 0.5f) / Height * chart.Height);
        return new Vector4(paint.At(chart, spot, Occlusion).Colour * 0.75f * Pow(2, spot.Relief / BrightRelief), 1);
    });
}

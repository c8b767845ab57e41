namespace Vantrel.ContentBuilder;

/// <summary>What the surface of a map's water needs: how deep it is in each place, and ripples.</summary>
public static class WaterPictures
{
    /// <summary>In metres; all below that looks alike.</summary>
    public const float Deepest = 4;

    private const int DepthSize = 1024, RippleSize = 256, Waves = 70;

    /// <summary>Red is the depth, from the surface down to <see cref="Deepest"/>.</summary>
    public static Picture Depth(HeightField heights) => Picture.Of(DepthSize, DepthSize, (x, z) =>
    {
        float cell = heights.CellsX * heights.CellSize / DepthSize;
        return new Vector4((Land.WaterLevel - heights.HeightAt((x + 0.5f) * cell, (z + 0.5f) * cell)) / Deepest, 0, 0, 1);
    });

    /// <summary>Small waves from many sides, as directions of the surface. They repeat without a seam.</summary>
    public static Picture Ripples()
    {
        var random = new Rand(3);
        (Vector2 Way, float Height, float Phase)[] waves = [.. Enumerable.Range(0, Waves).Select(_ =>
        {
            // Whole waves from edge to edge. More run with the wind than across it, and short ones are low.
            var way = new Vector2(random.Range(-7, 8), random.Range(1, 15));
            return (way, 0.055f / (0.6f + way.Length() * 0.25f), random.Range(0, Tau));
        })];
        return Picture.Of(RippleSize, RippleSize, (x, y) =>
        {
            Vector2 place = new Vector2(x, y) / RippleSize * Tau, slope = Vector2.Zero;
            foreach ((Vector2 way, float height, float phase) in waves)
                slope += way * (height * Cos(Vector2.Dot(way, place) + phase));
            return TexturePacker.NormalFrom(-slope);
        });
    }
}

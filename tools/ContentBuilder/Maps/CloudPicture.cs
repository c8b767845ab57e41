namespace Vantrel.ContentBuilder;

/// <summary>Fair-weather clouds from below, on a square that repeats. Red tells where clouds are, green the shape of their billows.</summary>
public static class CloudPicture
{
    private const int Size = 512;

    public static Picture Paint() => Picture.Of(Size, Size, (x, y) =>
    {
        Vector2 position = new Vector2(x, y) / Size;
        float heaps = 0.62f * Noise.Tiled(position, 13, 5) + 0.2f * Noise.Tiled(position, 4, 1) + 0.18f * Billows(position, 11);
        return new Vector4(heaps, 0.55f * Billows(position, 16) + 0.3f * Billows(position, 37) + 0.15f * Billows(position, 83), 0, 1);
    });

    /// <summary>Worley noise: 1 at each feature point, least in the creases between them.</summary>
    private static float Billows(Vector2 position, int across)
    {
        Vector2 at = position * across;
        float nearest = 1;
        for (int i = 0; i < 9; i++)
        {
            var cell = new Vector2(Floor(at.X) + i % 3 - 1, Floor(at.Y) + i / 3 - 1);
            var same = new Vector2((cell.X + across) % across, (cell.Y + across) % across);
            nearest = Min(nearest, Vector2.DistanceSquared(at, cell + new Vector2(Noise.At(new Vector3(same, across)), Noise.At(new Vector3(same, -across)))));
        }

        return 1 - Sqrt(nearest);
    }
}

namespace Vantrel.ContentBuilder;

/// <summary>A small texture that one chart fills from edge to edge, to be repeated along V.</summary>
public sealed class TextureTile
{
    private const int Width = 256, Height = 64;

    /// <summary>There is nothing around it that could shade it; the links' own corners are in their colour.</summary>
    private const float Occlusion = 0.9f;

    private readonly Texel[,] _texels = new Texel[Width, Height];
    private readonly Vector2 _texelsPerMetre;

    public TextureTile(Chart chart, PaintShop paint)
    {
        _texelsPerMetre = new Vector2(Width / chart.Width, Height / chart.Height);
        for (int y = 0; y < Height; y++)
        {
            for (int x = 0; x < Width; x++)
                _texels[x, y] = paint.At(chart, chart.At((x + 0.5f) / _texelsPerMetre.X, (y + 0.5f) / _texelsPerMetre.Y), Occlusion);
        }
    }

    /// <param name="channels">Red, green, blue, alpha of a texel, each from 0 to 1.</param>
    public Picture ToPicture(Func<Texel, Vector2, Vector4> channels)
    {
        var picture = new Picture(Width, Height);
        for (int y = 0; y < Height; y++)
        {
            for (int x = 0; x < Width; x++)
                picture.Set(x, y, channels(_texels[x, y], Slope(x, y)));
        }

        return picture;
    }

    private Vector2 Slope(int x, int y)
    {
        float At(int column, int row) => _texels[Math.Clamp(column, 0, Width - 1), (row + Height) % Height].Height;
        return new Vector2(At(x - 1, y) - At(x + 1, y), At(x, y - 1) - At(x, y + 1)) * _texelsPerMetre / 2;
    }
}

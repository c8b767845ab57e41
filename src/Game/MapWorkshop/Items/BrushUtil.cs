namespace Vantrel.Core;

/// <summary>Converts pictures to brushes, which have their full effect where the picture is white, and none where it is black.</summary>
public static class BrushUtil
{
    private const float Red = 0.299f, Green = 0.587f, Blue = 0.114f;

    /// <summary>True if the texture's pixels are in memory, as uncompressed RGBA.</summary>
    public static bool IsReadable(Texture? picture) => picture is { Levels.Length: > 0, Info.Format: PixelFormat.Rgba8 or PixelFormat.Rgba8Srgb };

    /// <summary>Strength of the brush for each point, by row and column. White gives 1/255.</summary>
    public static float[,] GenerateBrush(Texture texture, int size)
    {
        Texture picture = texture.WithMips(TextureWrap.Clamp);
        float level = Math.Clamp(MathF.Log2((float)picture.Width / size), 0, picture.Levels.Length - 1);
        int finer = (int)level, coarser = Math.Min(finer + 1, picture.Levels.Length - 1);
        float[,] brush = new float[size, size];
        for (int row = 0; row < size; row++)
        {
            for (int column = 0; column < size; column++)
            {
                Vector2 uv = new Vector2(column + 0.5f, row + 0.5f) / size;
                brush[row, column] = float.Lerp(Sample(picture, finer, uv), Sample(picture, coarser, uv), level - finer) / byte.MaxValue;
            }
        }

        return brush;
    }

    /// <summary>Brightness of a picture at a point, with bilinear interpolation.</summary>
    private static float Sample(Texture picture, int level, Vector2 uv)
    {
        Int2 size = picture.Info.SizeOf(level);
        Vector2 at = Vector2.Clamp(uv * new Vector2(size.X, size.Y) - new Vector2(0.5f), Vector2.Zero, new Vector2(size.X - 1, size.Y - 1));
        (int x, int y) = ((int)at.X, (int)at.Y);
        return float.Lerp(float.Lerp(Pixel(x, y), Pixel(x + 1, y), at.X - x), float.Lerp(Pixel(x, y + 1), Pixel(x + 1, y + 1), at.X - x), at.Y - y);

        float Pixel(int x, int y)
        {
            ReadOnlySpan<byte> pixel = picture.Levels[level].AsSpan((Math.Min(y, size.Y - 1) * size.X + Math.Min(x, size.X - 1)) * 4);
            return (Red * pixel[0] + Green * pixel[1] + Blue * pixel[2]) / byte.MaxValue;
        }
    }
}

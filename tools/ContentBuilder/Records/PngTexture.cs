using SkiaSharp;

namespace Vantrel.ContentBuilder;

/// <summary>A picture as a PNG file: an icon, a flag, a thumbnail.</summary>
public sealed class PngTexture : Texture
{
    private PngTexture(in TextureInfo info, byte[] png) : base(info) => Png = png;

    public byte[] Png { get; }

    /// <param name="grid">Size of the picture in the units of its outlines.</param>
    /// <param name="pixels">Width of the picture.</param>
    public static PngTexture Make(string name, Vector2 grid, int pixels, Action<SKCanvas> draw)
    {
        float scale = pixels / grid.X;
        using var bitmap = new SKBitmap(pixels, (int)Round(grid.Y * scale), SKColorType.Rgba8888, SKAlphaType.Premul);
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Clear(SKColors.Transparent);
            canvas.Scale(scale);
            draw(canvas);
        }

        using SKData png = bitmap.Encode(SKEncodedImageFormat.Png, 100);
        return new PngTexture(new TextureInfo(bitmap.Width, bitmap.Height, PixelFormat.Rgba8Srgb), png.ToArray()) { Name = name };
    }

    /// <summary>Converts a picture to PNG.</summary>
    public static PngTexture Of(string name, Picture picture) => Make(name, new Vector2(picture.Width, picture.Height), picture.Width, canvas =>
    {
        using var paint = new SKPaint();
        for (int i = 0; i < picture.Width * picture.Height; i++)
        {
            (int row, int column) = Math.DivRem(i, picture.Width);
            Vector4 color = picture[column, picture.Height - 1 - row];
            paint.ColorF = new SKColorF(color.X, color.Y, color.Z, color.W);
            canvas.DrawPoint(column + 0.5f, row + 0.5f, paint);
        }
    });

    /// <summary>An SVG path such as "M2,2H6V22Z". Parts that overlap cut each other out (even-odd rule).</summary>
    public static SKPath Outline(string data)
    {
        SKPath path = SKPath.ParseSvgPathData(data) ?? throw new ContentException($"'{data}' is not an outline.");
        path.FillType = SKPathFillType.EvenOdd;
        return path;
    }

    public static void Fill(SKCanvas canvas, SKPath path, SKColor color)
    {
        using var paint = new SKPaint { Color = color, IsAntialias = true };
        canvas.DrawPath(path, paint);
    }
}

using SkiaSharp;

namespace Vantrel.ContentBuilder;

/// <summary>Pictures of parts for the catalogue, all from the same side and as large as fits.</summary>
public static class PartPicture
{
    private const int Pixels = 256, TextureSize = 512;
    private const float FieldOfView = 28;

    public static DrawnPicture Draw(string name, ChartMesh part, PaintFile paint)
    {
        TextureAtlas atlas = TextureAtlas.Bake(TextureSize, new PaintShop(paint), part);
        Bounds room = Bounds.Of([.. part.Vertices.Select(static vertex => vertex.Position)]);

        // Pictures are of things that stand on the ground.
        ChartMesh standing = part.Moved(Poses.At(0, -room.Min.Y, 0));
        Vector3 middle = room.Center with { Y = room.Extents.Y };
        float away = room.Extents.Length() / Sin(FieldOfView / 2 * Poses.Degree) * 0.92f;
        var camera = new Preview.Camera(middle + Vector3.Normalize(new Vector3(-0.75f, 0.45f, 1)) * away, middle, FieldOfView);
        byte[] pixels = new Preview(standing, atlas).Render(Pixels, Pixels, camera, samplesPerSide: 2);
        return DrawnPicture.Make(name, new Vector2(Pixels), Pixels, canvas =>
        {
            using SKImage image = SKImage.FromPixelCopy(new SKImageInfo(Pixels, Pixels, SKColorType.Rgba8888, SKAlphaType.Opaque), pixels);
            canvas.DrawImage(image, 0, 0);
        });
    }
}

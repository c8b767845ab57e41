/*
 * Ray-traces one mesh into a square texture. Draw bakes the paint into an atlas, centres the view
 * on the mesh as seen along a fixed direction, and moves the camera back until each vertex lies
 * inside the frame.
 */
using SkiaSharp;

namespace Vantrel.ContentBuilder;

/// <summary>Pictures for the workshops' catalogues: each part alone on a transparent background, all from one side and as large as fits.</summary>
public static class PartPicture
{
    private const int Pixels = 192, TextureSize = 512;
    private const float FieldOfView = 24, Margin = 1.04f;

    private static readonly Vector3 Towards = Vector3.Normalize(new Vector3(-0.75f, 0.42f, 1));

    public static PngTexture Draw(string name, ChartMesh part, PaintFile paint)
    {
        // The three axes are perpendicular and of unit length, so the dot products below are plain
        // coordinates; up needs no normalising.
        Vector3 right = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, -Towards)), up = Vector3.Cross(-Towards, right);
        Vector3 middle = right * Middle(right) + up * Middle(up) + Towards * Middle(Towards);

        // The camera's distance, so that the outermost corners just fit.
        float spread = Tan(FieldOfView * Matrices.Degree / 2) / Margin;
        float distance = part.Vertices.Max(vertex => Reach(vertex.Position - middle));
        var preview = new PreviewRayTracer(part, TextureAtlas.Bake(TextureSize, new PaintShop(paint), part), ground: false) { IsCutOut = true };
        byte[] pixels = preview.Render(Pixels, Pixels, new PreviewRayTracer.Camera(middle + Towards * distance, middle, FieldOfView), samplesPerSide: 3);
        return PngTexture.Make(name, new Vector2(Pixels), Pixels, canvas =>
        {
            using SKImage image = SKImage.FromPixelCopy(new SKImageInfo(Pixels, Pixels, SKColorType.Rgba8888, SKAlphaType.Unpremul), pixels);
            canvas.DrawImage(image, 0, 0);
        });

        float Middle(Vector3 axis)
        {
            // Min and Max throw on an empty array, so the mesh needs at least one vertex.
            float[] places = [.. part.Vertices.Select(vertex => Vector3.Dot(vertex.Position, axis))];
            return (places.Min() + places.Max()) / 2;
        }

        // A vertex 1 to the side and 0.5 nearer the camera than the middle needs 1 / 0.204 + 0.5,
        // about 5.4.
        float Reach(Vector3 at) => Max(Abs(Vector3.Dot(at, right)), Abs(Vector3.Dot(at, up))) / spread + Vector3.Dot(at, Towards);
    }
}

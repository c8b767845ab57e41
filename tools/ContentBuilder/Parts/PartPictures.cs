/*
 * Turns parts into square catalogue images. The instance method gathers running gear and sections
 * into one mesh and lends its paint shop; the static one bakes an atlas for a mesh, fits a camera
 * to its outline, renders it and wraps the pixels as a picture. The mesh needs at least one
 * vertex, because the fitting takes minima and maxima over them.
 */
using SkiaSharp;

namespace Vantrel.ContentBuilder;

/// <summary>Pictures of parts for the catalogue: each alone, before nothing.</summary>
public sealed class PartPictures(VehicleFile file)
{
    private const int Size = 192, TextureSize = 512;

    private readonly PaintShop _shop = new(file.Paint);

    /// <param name="gear">What a hull stands on.</param>
    public DrawnPicture Draw(string name, RunningGear? gear, params Section[] sections)
    {
        var mesh = new ChartMesh();
        if (gear is not null)
            mesh.Add(gear.Assembled());
        foreach (Section section in sections)
            section.AddTo(mesh);
        return Draw(name, mesh, _shop);
    }

    public static DrawnPicture Draw(string name, ChartMesh mesh, PaintShop shop)
    {
        const float fieldOfView = 24, margin = 1.04f;
        Vector3 towards = Vector3.Normalize(new Vector3(-0.75f, 0.42f, 1));
        Bounds box = Bounds.Of([.. mesh.Vertices.Select(static vertex => vertex.Position)]);

        // As far away as the corners of the model need.
        Vector3 right = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, -towards)), up = Vector3.Cross(-towards, right);
        // Half the picture's width for each metre of distance, less the margin: tan 12° / 1.04 is
        // about 0.204, so a point 1 m off the axis needs 4.9 m.
        float spread = Tan(fieldOfView * Poses.Degree / 2) / margin;
        Vector3 middle = box.Center + right * Offset(right) + up * Offset(up);
        float distance = mesh.Vertices.Max(vertex => Reach(vertex.Position - middle));

        TextureAtlas atlas = TextureAtlas.Bake(TextureSize, shop, mesh);
        var preview = new Preview(mesh, atlas, ground: false) { IsCutOut = true };
        byte[] pixels = preview.Render(Size, Size, new Preview.Camera(middle + towards * distance, middle, fieldOfView), samplesPerSide: 3);
        return DrawnPicture.Make(name, new Vector2(Size), Size, canvas =>
        {
            using SKImage image = SKImage.FromPixelCopy(new SKImageInfo(Size, Size, SKColorType.Rgba8888, SKAlphaType.Unpremul), pixels);
            canvas.DrawImage(image, 0, 0);
        });

        float Offset(Vector3 axis)
        {
            float[] places = [.. mesh.Vertices.Select(vertex => Vector3.Dot(vertex.Position - box.Center, axis))];
            return (places.Min() + places.Max()) / 2;
        }

        // Distance from the middle at which a point just touches the frame. A point nearer to the
        // camera sees a narrower frame, so its depth is added.
        float Reach(Vector3 at) => Max(Abs(Vector3.Dot(at, right)), Abs(Vector3.Dot(at, up))) / spread + Vector3.Dot(at, towards);
    }
}

/*
 * Builds a tank from its file and renders it from the front at a low texture size. The rendering
 * and packing sit in a static method, which SoldierThumbnailJob calls with its own preview and
 * camera.
 */
namespace Vantrel.ContentBuilder;

/// <summary>The picture of a vehicle on cards and in lists.</summary>
public sealed class VehicleThumbnailJob(string file) : ContentJob
{
    private const int Width = 640, Height = 360;

    /// <summary>The picture is small, so finer texels would not be seen.</summary>
    private const int TextureSize = 512;
    private const string Picture = "picture.png";

    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"vehicles/{_id}-thumbnail";
    public override int Version => 5;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 3;

    public override void Build(JobOutput output)
    {
        Tank tank = TankBuilder.Build(SourceFile.Read<VehicleFile>(file));
        Write(output, _id, TankPictures.Outside(tank, TextureSize), TankPictures.Front(tank));
    }

    /// <summary>
    /// Soldiers and vehicles both end up under BuiltInRes/vehicles, so an id must be unique across
    /// the two. The bundle's main entry and the added picture must have the same name.
    /// </summary>
    public static void Write(JobOutput output, string id, PreviewRayTracer preview, PreviewRayTracer.Camera camera)
    {
        byte[] pixels = preview.Render(Width, Height, camera, samplesPerSide: 2);
        var bundle = new BundleBuilder(Picture);
        bundle.Add(Picture, PreviewRayTracer.ToPng(pixels, Width, Height));
        output.Write($"BuiltInRes/vehicles/{id}_thumbnail.sprite", bundle.ToBytes());
    }
}

/*
 * Renders three copies of one tank in evening light into a single JPEG. The tank is built and its
 * texture baked once; AddTank then places the same two meshes three times in one platoon, so that
 * all copies share the atlas. The platoon is filled before the preview is made from it.
 */
using SkiaSharp;

namespace Vantrel.ContentBuilder;

/// <summary>The picture behind the start screen: tanks in the evening, with room on the left for the game's name.</summary>
/// <param name="file">The parameter file of the vehicle that is shown.</param>
public sealed class StartPictureJob(string file) : ContentJob
{
    private const int Width = 1600, Height = 900;
    private const int JpegQuality = 90;

    public override string Name => "data/start";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs => [file];
    public override float UsualSeconds => 15;

    public override void Build(JobOutput output)
    {
        Tank tank = TankBuilder.Build(SourceFile.Read<VehicleFile>(file));
        (ChartMesh lower, ChartMesh upper) = tank.ShadeGroups();
        TextureAtlas atlas = TextureAtlas.Bake(output.Quality, new PaintShop(tank.File.Paint), lower, upper);
        var platoon = new ChartMesh();
        AddTank(new Vector3(0, 0, 0), heading: 0, gun: 14);
        AddTank(new Vector3(-0.7f, 0, -25), heading: -4, gun: -20);
        AddTank(new Vector3(-34, 0, -27), heading: 22, gun: 12);

        var preview = new Preview(platoon, atlas, light: Daylight.Evening);
        var camera = new Preview.Camera(new Vector3(4.4f, 1.15f, 8.4f), new Vector3(1.9f, 1.85f, 0), 42);
        byte[] pixels = preview.Render(Width, Height, camera, samplesPerSide: 2);
        using var image = SKImage.FromPixelCopy(new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Opaque), pixels);
        using SKData jpeg = image.Encode(SKEncodedImageFormat.Jpeg, JpegQuality);
        output.Write("data/start.jpg", jpeg.ToArray());

        void AddTank(Vector3 place, float heading, float gun)
        {
            // The tank turns around its own origin first and is moved afterwards; the other order
            // would swing it around the origin of the scene.
            Matrix4x4 pose = Matrix4x4.CreateRotationY(heading * Poses.Degree) * Matrix4x4.CreateTranslation(place);
            platoon.Add(lower, pose);
            // The turret is posed within the hull and then follows it, so the gun's angle counts
            // from the hull's heading, not from the scene.
            platoon.Add(upper, tank.Main.Turret.Pose(gun, 0) * pose);
        }
    }
}

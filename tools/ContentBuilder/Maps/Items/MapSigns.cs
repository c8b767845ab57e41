using SkiaSharp;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Items without a shape of their own. The editor shows a sign where they are.</summary>
public static class MapSigns
{
    private const int Pixels = 128;

    /// <summary>Outlines on a grid of 24 by 24.</summary>
    private static readonly (string Name, eMapComponentHolderType Kind, eTag? Tag, SKColor Colour, string Outline)[] Signs =
    [
        ("RedStart", eMapComponentHolderType.Tag, eTag.TeamAStartPoint, new(205, 60, 48), "M8,5V19H10V13H17L15,9L17,5Z"),
        ("BlueStart", eMapComponentHolderType.Tag, eTag.TeamBStartPoint, new(52, 110, 205), "M8,5V19H10V13H17L15,9L17,5Z"),
        ("Patrol", eMapComponentHolderType.Tag, eTag.PatorlPoint, new(225, 165, 40), "M12,4L18,10L16,12L13,9V19H11V9L8,12L6,10Z"),
        ("Spawner", eMapComponentHolderType.SpawnVehicle, null, new(105, 125, 70), "M5,14H19V17L17,19H7L5,17ZM8,10H15L16,13H7ZM15,10.5H21V11.7H15.4Z"),
        ("AirWall", eMapComponentHolderType.Airwall, null, new(120, 120, 130), "M5,5H19V19H5ZM7,7V17H17V7ZM9,9H11V15H9ZM13,9H15V15H13Z"),
        ("Fog", eMapComponentHolderType.Fog, null, new(130, 150, 165), "M6,7H18V9H6ZM4,11H16V13H4ZM8,15H20V17H8Z"),
        ("Light", eMapComponentHolderType.Light, null, new(240, 185, 60),
            "M11,3H13V6H11ZM11,18H13V21H11ZM3,11H6V13H3ZM18,11H21V13H18ZM8,9.5L9.5,8H14.5L16,9.5V14.5L14.5,16H9.5L8,14.5Z"),
        ("Sky", eMapComponentHolderType.Sky, null, new(80, 150, 215), "M6,18L4,16V13L6,11H8L10,8H14L16,11H18L20,13V16L18,18Z"),
        ("Navigation", eMapComponentHolderType.NavConfig, null, new(70, 150, 140), "M12,3L19,20L12,16L5,20Z"),
        ("SubScene", eMapComponentHolderType.SubScene, null, new(150, 105, 175), "M4,6L9,4L15,6L20,4V18L15,20L9,18L4,20ZM9,6V16L15,18V8Z")
    ];

    public static PngTexture Lamp => Draw("LampSign", new(235, 190, 90), "M9,5H15L17,11H7ZM11,12H13V19H11Z");

    public static IEnumerable<DIYMapBaseData> Write(JobOutput output)
    {
        foreach ((string name, eMapComponentHolderType kind, eTag? tag, SKColor colour, string outline) in Signs)
        {
            PngTexture sign = Draw(name, colour, outline);
            var item = MapItemsJob.Described(
                new DIYMapComponentHolderData { holderType = kind, holderIcon = sign, isPredefineTag = tag is not null, predefinedTag = tag ?? eTag.PatorlPoint },
                name, "rules", new Bounds(-Vector3.One, Vector3.One), sign);
            MapItemsJob.WriteModel(output, item, new SceneNode(name), MapItemsJob.NewBundle());
            yield return item;
        }
    }

    private static PngTexture Draw(string name, SKColor colour, string outline) => PngTexture.Make(name, new Vector2(24), Pixels, canvas =>
    {
        using var disc = new SKPath();
        disc.AddCircle(12, 12, 11.8f);
        PngTexture.Fill(canvas, disc, new SKColor(20, 22, 24));
        disc.Reset();
        disc.AddCircle(12, 12, 11);
        PngTexture.Fill(canvas, disc, colour);
        using SKPath shape = PngTexture.Outline(outline);
        PngTexture.Fill(canvas, shape, SKColors.White);
    });
}

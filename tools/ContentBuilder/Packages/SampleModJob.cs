/*
 * Builds a complete sample mod in memory, without a source folder. Build fills in a description,
 * packs five records as bundles and lets ModPacker.Modpack add the manifest and info and zip them.
 * The pictures are computed, not loaded: Pattern and Diamonds both add up the distances from a
 * cell's centre, which gives diamond shapes.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;

namespace Vantrel.ContentBuilder;

/// <summary>Makes a small mod that lies beside the game until a player drops it into "Installs".</summary>
public sealed class SampleModJob : ContentJob
{
    public const string Result = "samples/Universal_Harlequin.modpack";

    /// <summary>The GUID of the mod, and of records in it.</summary>
    public const string Id = "harlequin";

    private const int Pixels = 128;

    private static readonly Color Plum = new(0.33f, 0.16f, 0.3f), Gold = new(0.78f, 0.62f, 0.24f);

    public override string Name => "samples/mod";
    public override int Version => 2;
    public override float TypicalSeconds => 0.3f;

    public override void Build(JobOutput output)
    {
        // The name and author set here are not checked, since Modpack does not go through
        // ReadDescription.
        var mod = new ModPackageData { guid = Id, author = "Tarnhold" };
        mod.localizedModName.defaultName = "Harlequin";
        mod.localizedDescription.defaultName = "A sample: one pattern, a set of decals, a sight, a kill mark and a tech tree.";
        // Decals show one or three diamonds, and kill marks one to three. The sight is two
        // diamonds reaching 6 and 60 from the centre; each outline has five points, because the
        // last repeats the first to close it.
        output.Write(Result, ModPacker.Modpack(mod, new()
        {
            [$"{Id}.camo"] = RecordBundle.Pack(Pattern()),
            [$"{Id}.decaldata"] = RecordBundle.Pack(new VehicleDecalData
            {
                Name = Id,
                guid = Id,
                texList = [.. new[] { ("Diamond", 1), ("Diamonds", 3) }.Select(static decal =>
                    new DecalTextureInfo { name = decal.Item1, displayName = new LocalizedName(decal.Item1), tex = Diamonds(decal.Item1, decal.Item2) })]
            }),
            [$"{Id}.gunmarkdata"] = RecordBundle.Pack(new GunMarkData
            {
                Name = Id,
                guid = Id,
                nationType = NationType.DE,
                variants = [.. Enumerable.Range(1, 3).Select(static count => Diamonds($"mark-{count}", count))]
            }),
            [$"{Id}.usersight"] = RecordBundle.Pack(new UserSightData
            {
                Name = "Harlequin",
                guid = Id,
                drawCentralLineHorz = false,
                drawCentralLineVert = false,
                lines = [.. new[] { 6, 60 }.Select(static size => new UserSightData.Line
                {
                    points = [new(0, size), new(size, 0), new(0, -size), new(-size, 0), new(0, size)],
                    thickness = 2
                })]
            }),
            [$"{Id}.techtree"] = RecordBundle.Pack(new TechTreeData
            {
                Name = Id,
                guid = Id,
                nationName = new LocalizedName("Scouts"),
                techTreeNodes = [.. new[] { "bt7", "m5a1", "sdkfz234_2", "pt76", "ru251" }.Select(static guid =>
                    new TechTreeNodeData { nodeGUID = guid, vehicleIndexType = EVehicleIndexType.Guid, vehicleGuid = guid })]
            })
        }));
    }

    private static CamouflageData Pattern()
    {
        // Cells are 32 pixels wide and 64 high, as 128 is divided by 4 and by 2. Near a cell's
        // centre, at (15, 31), the sum is about 0.02, which is inside; at (0, 0) it is about 0.98,
        // which is outside. Whole numbers of cells let the mask repeat without a seam.
        static float Inside(int x, int y) => Abs((x + 0.5f) * 4 / Pixels % 1 - 0.5f) + Abs((y + 0.5f) * 2 / Pixels % 1 - 0.5f) < 0.5f ? 1 : 0;
        // Mask and thumbnail share Inside, so the preview shows the same shapes: gold inside, plum
        // outside.
        return new CamouflageData
        {
            Name = "Harlequin",
            season = MapData.Season.Universal,
            d = Plum,
            r = Gold,
            mask = TextureCompressor.Mask("mask", Picture.Of(Pixels, Pixels, static (x, y) => new Vector4(Inside(x, y), 0, 0, 1)), TextureWrap.Repeat),
            camoThumbnail = PngTexture.Of("thumbnail", Picture.Of(Pixels, Pixels, static (x, y) => (Vector4)(Inside(x, y) > 0 ? Gold : Plum)))
        };
    }

    /// <summary>Diamonds side by side, on a transparent ground.</summary>
    private static Texture Diamonds(string name, int count) => TextureCompressor.Colour(name, Picture.Of(Pixels, Pixels, (x, y) =>
    {
        // The width is split into count cells, each as high as the picture, so three diamonds are
        // about 43 pixels wide and 128 high. The distance is 0 at a cell's centre and 0.5 where
        // the diamond would touch the cell's edge. Opacity falls from 1 at 0.45 to 0 at 0.47,
        // which softens the outline and keeps neighbours apart.
        float distance = Abs((x + 0.5f) * count / Pixels % 1 - 0.5f) + Abs((y + 0.5f) / Pixels - 0.5f);
        return (Vector4)Gold.Linear with { W = 1 - Noise.SmoothStep(0.45f, 0.47f, distance) };
    }));
}

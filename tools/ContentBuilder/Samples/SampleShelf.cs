/*
 * Fills one output folder with archives, designs and pictures, and writes an index that names
 * them. Run starts Build, which reads the shelf, packs the mod folders, adds one design made in
 * code, then paints skins and converts maps while it fills the SampleList. Draw, Paint, Share and
 * Save write files as a side effect and hand back bare file names, so the index is relative to the
 * output folder. Problems from packing gather in _problems, which Run prints and turns into the
 * exit code.
 */
using System.Text;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Makes the content that a new server offers: packages with their pictures, skins and designs. Also writes the list by which the server finds them.
/// </summary>
/// <param name="source">The folder with <c>shelf.json</c>.</param>
public sealed class SampleShelf(string source, string vehicles, string output)
{
    private const int Width = 1280, Height = 720, TextureSize = 1024;

    /// <summary>
    /// Collects what ModPacker.Pack reports. A problem does not stop the build: later packages are
    /// still packed and the index is still written.
    /// </summary>
    private readonly List<string> _problems = [];

    public static async Task<int> Run(CommandLine line)
    {
        TypeNames.AddAll(typeof(GameStart).Assembly);
        using var terminal = new Terminal();
        IReadOnlyList<string> problems = await new SampleShelf("content/samples", "content/vehicles", line.Word(0, "out/samples")).Build(terminal);
        foreach (string problem in problems)
            Console.Error.WriteLine(problem);
        // 1 means that packing reported problems, although the output was written. An exception in
        // Build passes through instead of becoming an exit code here.
        return problems.Count == 0 ? 0 : 1;
    }

    /// <returns>The problems; empty if there are none.</returns>
    public async Task<IReadOnlyList<string>> Build(Terminal terminal)
    {
        ShelfFile shelf = SourceFile.Read<ShelfFile>(Path.Combine(source, "shelf.json"));
        // Comes before the loop because the later writes need the folder. An existing folder is
        // kept.
        Directory.CreateDirectory(output);
        var packages = new List<SamplePackage>();
        foreach (ShelfPackage package in shelf.Packages)
        {
            var packer = new ModPacker(Path.Combine(source, package.Mod), output);
            _problems.AddRange(await packer.Pack(terminal));
            // The result is read only after Pack has run. A package that shows no vehicle gets an
            // empty list of pictures, since Draw would have no file to read.
            packages.Add(new SamplePackage { file = Path.GetFileName(packer.Result), pictures = package.Shows.Length > 0 ? Draw(package) : [], isFeatured = package.Featured });
        }

        // The same design object goes into the archive and into the shared files, so the two
        // describe the same vehicle.
        DIYUserDefined guardsman = SampleDesigns.Guardsman();
        (string file, byte[] archive) = Pack(guardsman);
        File.WriteAllBytes(Path.Combine(output, file), archive);
        packages.Add(new SamplePackage { file = file });
        // Filling this list also writes files, because Paint, Share and ShareMap run here. Ordinal
        // order keeps the maps in the same sequence whatever order the file system returns.
        var samples = new SampleList
        {
            packages = packages,
            skins = [.. shelf.Skins.Select(Paint)],
            vehicles = [Share(guardsman.definedName, guardsman, guardsman.ToLobby(""))],
            maps = [.. Directory.EnumerateFiles(Path.Combine(source, "maps"), "*.json").Order(StringComparer.Ordinal).Select(ShareMap)]
        };
        // Written after the files that it names, so a failure in an earlier step leaves no new
        // index that points to missing files.
        File.WriteAllText(Path.Combine(output, SampleList.FileName), WebJson.Write(samples));
        File.Copy(Path.Combine(source, "site.json"), Path.Combine(output, "site.json"), overwrite: true);
        return _problems;
    }

    /// <summary>Draws a package's vehicle: from the front for the cover, then from behind, its wheels and its inside.</summary>
    private List<string> Draw(ShelfPackage package)
    {
        // This path is relative to the source folder, whereas Paint looks its vehicle up in the
        // vehicles folder.
        Tank tank = TankBuilder.Build(SourceFile.Read<VehicleFile>(Path.Combine(source, package.Shows)));
        // One ray tracer serves the three outer views, which differ only in their camera; the
        // inside has its own.
        PreviewRayTracer outside = TankPictures.Outside(tank, TextureSize);
        return
        [
            Save($"{tank.File.Id}-front", outside, TankPictures.Front(tank)), Save($"{tank.File.Id}-rear", outside, TankPictures.Rear(tank)),
            Save($"{tank.File.Id}-wheels", outside, TankPictures.Wheels), Save($"{tank.File.Id}-inside", TankPictures.Inside(tank).Preview, TankPictures.Inside(tank).Camera)
        ];
    }

    /// <summary>Packs a design. The archive names the package that the design needs.</summary>
    public static (string File, byte[] Package) Pack(DIYUserDefined design)
    {
        // The dependency and the description are fixed texts about the Comet and the Tiger's gun,
        // so this method suits only a design made of those parts. The archive takes over the
        // design's GUID.
        var mod = new ModPackageData
        {
            guid = design.guid,
            author = "Tarnhold",
            dependencyGuids = [new ModPackageDependencyData { packageName = "Comet, in parts", packageGuid = "sample.comet-parts", packageMiniVersion = 1 }]
        };
        mod.localizedModName.defaultName = design.definedName;
        mod.localizedDescription.defaultName = "A Comet with the gun of a Tiger, built in the vehicle workshop.";
        // For the name "Guardsman" the file is Universal_Guardsman.modpack, and its single entry
        // is guardsman.uservehicle.
        return ($"Universal_{design.definedName}.modpack", ModPacker.Modpack(mod, new SortedDictionary<string, byte[]>
        {
            [design.definedName.ToLowerInvariant() + ".uservehicle"] = RecordJson.WriteBytes(new UserVehiclePackage { userDefine = design })
        }));
    }

    private SampleDesign ShareMap(string file)
    {
        DIYMapUserDefined design = ExampleMapJob.Design(file);
        // Without a lobby record, a map gets only its JSON file, and the record name in the index
        // stays empty.
        return Share(design.definedName, design, null);
    }

    private SampleDesign Share<T>(string name, T design, RoomUserDefined? record) where T : class
    {
        // "Iron Hill" becomes "iron-hill". Names that differ only in case give the same file, and
        // the later one overwrites the earlier.
        string file = name.Replace(' ', '-').ToLowerInvariant();
        File.WriteAllText(Path.Combine(output, file + ".json"), RecordJson.Write(design));
        if (record is not null)
            File.WriteAllBytes(Path.Combine(output, file + ".record"), Wire.Write(record));
        return new SampleDesign { name = name, json = file + ".json", record = record is null ? "" : file + ".record" };
    }

    private SampleSkin Paint(ShelfSkin skin)
    {
        VehicleFile vehicle = SourceFile.Read<VehicleFile>(Path.Combine(vehicles, skin.Vehicle + ".json"));
        // Builds from a copy that wears the skin's paint; the vehicle read from the file stays as
        // it was.
        Tank tank = TankBuilder.Build(vehicle with { Paint = skin.Paint });
        (ChartMesh lower, ChartMesh upper) = tank.ShadeGroups();
        // The texture name must equal the picture's key in the archive below. The GUID is made
        // from the skin's name and serves the package as well.
        var schema = new SkinSchema
        {
            skinGuid = PartRecords.GuidOf($"skin/{skin.Name}"),
            skinName = skin.Name,
            vehicleName = vehicle.Name["EN"],
            vehicleGuid = vehicle.Id,
            textures = [new SkinTextureEntry { textureName = "paint.png" }]
        };

        string name = skin.Name.Replace(' ', '-').ToLowerInvariant();
        var mod = new ModPackageData { guid = schema.skinGuid, author = "Tarnhold" };
        mod.localizedModName.defaultName = skin.Name;
        mod.localizedDescription.defaultName = skin.Text;
        File.WriteAllBytes(Path.Combine(output, name + ".modpack"), ModPacker.Modpack(mod, new SortedDictionary<string, byte[]>
        {
            ["paint.png"] = TextureAtlas.Bake(TextureSize, new PaintShop(skin.Paint), lower, upper).ToColourFile(),
            [SkinSchema.FileName] = Encoding.UTF8.GetBytes(RecordJson.Write(schema, indented: true))
        }));
        return new SampleSkin { file = name + ".modpack", description = skin.Text, picture = Save(name, TankPictures.Outside(tank, TextureSize), TankPictures.Front(tank)) };
    }

    private string Save(string name, PreviewRayTracer preview, PreviewRayTracer.Camera camera)
    {
        // Render and ToPng must get the same width and height, because the second encodes the
        // pixels that the first laid out.
        File.WriteAllBytes(Path.Combine(output, name + ".png"), PreviewRayTracer.ToPng(preview.Render(Width, Height, camera, samplesPerSide: 2), Width, Height));
        return name + ".png";
    }
}

using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;

namespace Vantrel.ContentBuilder;

/// <summary>Finds the content in the folders of a mod's sources.</summary>
public static class ModContent
{
    private const string Thumbnail = "_thumbnail.sprite", EmbeddedPicture = "thumbnail.png";

    /// <param name="configPaths">More folders with configuration records, relative to the mod's own.</param>
    public static IReadOnlyList<ContentJob> JobsIn(string source, IEnumerable<string> configPaths)
    {
        var jobs = new List<ContentJob>();
        string guns = Path.Combine(source, "guns");
        foreach (string file in ContentJobs.Files(source, "vehicles", "*.json"))
        {
            if (!Directory.Exists(guns))
                throw new ContentException("A mod with vehicles needs a folder 'guns' with the guns that they name.");
            jobs.AddRange([new VehicleJob(file), new VehicleThumbnailJob(file), new VehicleRecordJob(file, guns)]);
        }

        // Hulls, turrets and guns for the vehicle workshop. The vehicles themselves cannot be chosen.
        foreach (string file in ContentJobs.Files(source, "workshop", "*.json"))
        {
            var model = new VehicleJob(file);
            jobs.AddRange([model, new VehiclePartsJob(file, guns, model)]);
        }

        foreach (string file in ContentJobs.Files(source, "aircraft", "*.json"))
        {
            if (!Directory.Exists(guns))
                throw new ContentException("A mod with aircraft needs a folder 'guns' with the weapons that they name.");
            jobs.AddRange([new AircraftJob(file), new AircraftRecordJob(file, guns)]);
        }

        jobs.AddRange(ContentJobs.Files(source, "assets", "*.json").Select(static file => new AssetJob(file)));
        jobs.AddRange(((string[])["user/common", "user/mode"]).SelectMany(folder => ScriptsIn(source, folder)).Select(static file => new PackedScriptJob(file)));
        jobs.AddRange(ContentJobs.Files(source, "atlases", "*.json").Select(static file => new AtlasJob(file)));
        jobs.AddRange(configPaths.Prepend("configs").SelectMany(folder => ContentJobs.Files(source, folder, "*.json")).Select(static file => new ConfigJob(file)));
        if (Directory.Exists(Path.Combine(source, "bundles")))
            jobs.AddRange(Directory.GetDirectories(Path.Combine(source, "bundles")).Select(static folder => new LooseBundleJob(folder)));
        return jobs;
    }

    /// <summary>Paths of scripts that are not packed: where they lie, they only work in a loose folder in "mods".</summary>
    public static IEnumerable<string> ScriptsLeftBehind(string source) =>
        new[] { "", "user/lib" }.SelectMany(folder => ScriptsIn(source, folder)).Select(file => Path.GetRelativePath(source, file));

    /// <summary>Scripts in a folder, in any case of its name: on Linux, the game makes "user/mode" beside a mod's own "User/Mode".</summary>
    private static IEnumerable<string> ScriptsIn(string source, string folder) =>
        folder.Split('/', StringSplitOptions.RemoveEmptyEntries).Aggregate<string, IEnumerable<string>>([source],
            static (found, name) => found.SelectMany(place => Directory.EnumerateDirectories(place, name, new EnumerationOptions { MatchCasing = MatchCasing.CaseInsensitive })))
            .SelectMany(static place => Directory.EnumerateFiles(place, "*.lua", new EnumerationOptions { MatchCasing = MatchCasing.CaseInsensitive })
                .Order(StringComparer.Ordinal));

    /// <summary>The files of the package by their paths in it: what the jobs have made, and what lies ready in "files", with its folders.</summary>
    /// <param name="mod">Its vehicles and maps get the package's version: rooms compare it to see whether two players have the same.</param>
    public static SortedDictionary<string, byte[]> Collect(string source, string built, ModPackageData mod)
    {
        var files = new SortedDictionary<string, byte[]>(StringComparer.OrdinalIgnoreCase);
        string ready = Path.Combine(source, "files");
        string[] made = [.. LooseBundleJob.FilesBelow(built)], found = [.. LooseBundleJob.FilesBelow(ready)];
        foreach (IGrouping<string, string> namesakes in made.Concat(found).GroupBy(static path => Path.GetFileName(path), StringComparer.OrdinalIgnoreCase))
        {
            if (namesakes.Skip(1).Any() && namesakes.Any(BundleFile.IsBundle))
                throw new ContentException($"Two files of the package are called '{namesakes.Key}'. The game knows bundles only by their name.");
        }

        foreach (string path in made)
            files.Add(NameOf(path, mod), File.ReadAllBytes(path));
        foreach (string path in found)
        {
            if (!files.TryAdd(Path.GetRelativePath(ready, path).Replace('\\', '/'), File.ReadAllBytes(path)))
                throw new ContentException($"The builder makes a file that is called like '{Path.GetFileName(path)}' in 'files'.");
        }

        foreach (string id in ContentJobs.Files(source, "vehicles", "*.json").Concat(ContentJobs.Files(source, "aircraft", "*.json"))
            .Select(static file => Path.GetFileNameWithoutExtension(file)))
        {
            files.Remove(id + Thumbnail, out byte[]? picture);
            files[$"{id}.vehicleinfo"] = AsEntryOfMod(files[$"{id}.vehicleinfo"], picture!);
        }

        foreach (string entry in files.Keys.Where(ContentList.IsVehicleOrMap).ToArray())
            files[entry] = Change(files[entry], (record, _) => record[nameof(VehicleInfo.version)] = mod.modVersion);
        return files;
    }

    /// <summary>
    /// Names a bundle in the package. Scripts get the mod's GUID as a prefix: all mods share one namespace, and authors give their scripts the same
    /// names.
    /// </summary>
    private static string NameOf(string built, ModPackageData mod) =>
        (built.EndsWith(PackedScriptJob.Common) || built.EndsWith(PackedScriptJob.GameMode)
            ? $"{IOHelper.ReplaceInvalidFileNameChars(mod.guid.Trim())}-"
            : "") + Path.GetFileName(built);

    /// <summary>Changes a catalogue entry for a mod: it contains its picture, and is no longer marked as part of the game.</summary>
    private static byte[] AsEntryOfMod(byte[] entry, byte[] thumbnail) => Change(entry, (record, bundle) =>
    {
        using var picture = new BundleFile(new MemoryStream(thumbnail));
        record[nameof(VehicleInfo.thumbnail)] = bundle.Add(EmbeddedPicture, picture.Read(picture.Main));
        record.Remove(nameof(VehicleInfo.streamingThumnail));
        record.Remove(nameof(VehicleInfo.internalIdentifier));
    });

    private static byte[] Change(byte[] entry, Action<JsonObject, BundleBuilder> change)
    {
        using var before = new BundleFile(new MemoryStream(entry));
        var after = new BundleBuilder(before.Main, [.. before.Needs]);
        var record = (JsonObject)JsonNode.Parse(before.Read(before.Main))!;
        change(record, after);
        after.Add(before.Main, record);
        foreach (string path in before.Paths.Where(path => path != before.Main && path != LooseBundleJob.Manifest))
            after.Add(path, before.Read(path));
        return after.ToBytes();
    }
}

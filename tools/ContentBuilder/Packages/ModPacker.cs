/*
 * Builds a mod from its source folder and writes it as an archive, a plain folder or a built-in
 * package. Pack reads the description, runs the content jobs into a work folder, collects their
 * results in a dictionary of paths and bytes, adds the manifest and package info to it, and hands
 * it to Write. The order matters: the manifest hashes what the dictionary holds at that moment, so
 * content must be final by then. Modpack is a shorter way for callers that already have finished
 * bundles and need only the archive's bytes.
 */
using System.IO.Compression;
using System.IO.Hashing;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Write branches on this: Modpack gives one zip file, the other two give a folder, and BuiltIn
/// also gets a content list and a place in the index.
/// </summary>
public enum PackageForm
{
    /// <summary>An archive for "Installs" in the mod folder.</summary>
    Modpack,

    /// <summary>A folder that players put into the mod folder itself.</summary>
    Folder,

    /// <summary>A folder that lists its own files, and is named in the index beside it.</summary>
    BuiltIn
}

/// <summary>Builds the sources of a mod, and puts the results into one package.</summary>
/// <param name="source">The folder with <c>mod.json</c>. The package is named after it.</param>
public sealed class ModPacker(string source, string output)
{
    private const string Description = "mod.json", Pipeline = "build.json", Universal = ModPackageInfo.Universal;

    /// <summary>
    /// DirectoryInfo resolves the full path first, so a source of "." or one with a trailing slash
    /// still yields the folder's real name.
    /// </summary>
    private readonly string _name = $"{Universal}_{new DirectoryInfo(source).Name}";

    public PackageForm Form { get; init; }
    public bool WithManifestBundle { get; init; }

    /// <summary>Path of the finished package.</summary>
    public string Result => Path.Combine(output, Form == PackageForm.Modpack ? $"{_name}.modpack" : _name);

    /// <returns>The problems; empty if the mod is packed.</returns>
    public async Task<IReadOnlyList<string>> Pack(Terminal terminal)
    {
        // Content, file and access errors come back as a single problem line; other exceptions
        // reach the caller.
        try
        {
            ModPackageData mod = ReadDescription();
            // Unlike the description, this file is optional, and defaults apply without it. A
            // build quality that is neither high nor low gives textures of 1024.
            ModPackageBuildPiplineData pipeline = File.Exists(Path.Combine(source, Pipeline)) ? Read<ModPackageBuildPiplineData>(Pipeline) : new();

            // Intermediate files stay beside the package, so that the next time only changes cost time.
            var settings = new BuildSettings(source, Path.Combine(output, ".work", _name))
            {
                TextureSize = pipeline.modelBuildQuality switch { EModelBuildQuality.HighQuality => 2048, EModelBuildQuality.LowQuality => 512, _ => 1024 }
            };
            Directory.CreateDirectory(settings.Output);
            // Problems end the build before Write, so a package from an earlier build stays as it
            // was.
            if (await new JobRunner(settings, ModContent.JobsIn(source, pipeline.configPaths), terminal).Run() is { Count: > 0 } problems)
                return problems;

            // From here on, the dictionary is the package. The contents list is taken from it
            // before the manifest is added, and the info file goes in last, because it carries the
            // manifest and cannot contain its own hash.
            SortedDictionary<string, byte[]> files = ModContent.Collect(source, settings.Output, mod);
            files.Remove(ModPackageInfo.FileName);   // left by another mod whose folder was copied into "files"
            ModPackageInfo info = InfoOf(mod);
            info.contents = ContentList.Of(files);
            AddManifest(files, info, asBundle: WithManifestBundle || mod.isLoadManifest || pipeline.isLoadManifest);
            files[ModPackageInfo.FileName] = RecordJson.WriteBytes(info, indented: true);
            Write(files, info);
            foreach (string script in ModContent.ScriptsLeftBehind(source))
                terminal.Say($"{script} stays behind. Scripts that need each other go into 'files', with their folders and their .luaentry.");
            return [];
        }
        catch (Exception e) when (e is ContentException or IOException or UnauthorizedAccessException)
        {
            return [$"{Path.GetFullPath(source)}: error CONTENT: {e.Message}"];
        }
    }

    /// <summary>Packs finished bundles into an archive.</summary>
    public static byte[] Modpack(ModPackageData mod, SortedDictionary<string, byte[]> files)
    {
        // The caller's dictionary is changed: it gains the info file. The contents list is not
        // filled here.
        ModPackageInfo info = InfoOf(mod);
        AddManifest(files, info, asBundle: false);
        files[ModPackageInfo.FileName] = RecordJson.WriteBytes(info, indented: true);
        return Zip(files);
    }

    private static byte[] Zip(SortedDictionary<string, byte[]> files)
    {
        var bytes = new MemoryStream();
        // The archive must be disposed before ToArray, since the zip directory is written only
        // then. ToArray still works on the closed stream.
        using (var archive = new ZipArchive(bytes, ZipArchiveMode.Create))
        {
            foreach ((string name, byte[] content) in files)
            {
                // In create mode an entry's time can only be set before it is opened, and an entry
                // must be closed before the next one opens.
                ZipArchiveEntry entry = archive.CreateEntry(name);
                // A fixed time, so that the same sources give the same bytes.
                entry.LastWriteTime = new DateTime(2000, 1, 1);
                using Stream stream = entry.Open();
                stream.Write(content);
            }
        }

        return bytes.ToArray();
    }

    private static ModPackageInfo InfoOf(AbstractModPackageData mod) => new()
    {
        modName = mod.localizedModName.defaultName,
        localizedModName = TextOf(mod.localizedModName),
        description = mod.localizedDescription.defaultName,
        localizedDescription = TextOf(mod.localizedDescription),
        author = mod.author,
        supportURL = mod.IsDefaultSupportURL ? mod.supportURL : "",
        modVersion = mod.modVersion,

        // One package suits every system, since bundles are the same on all.
        buildTarget = Universal,
        buildEngineVersion = GameDataManager.CommonDisplayVersion,
        guid = mod.guid.Trim(),
        createdTime = mod.createdTime,
        shipIsHidden = mod.shipIsHidden,
        shipClientVersion = mod.shipClientVersion,
        shipRenderPipline = mod.shipRenderPipline,
        imgUrls = [.. mod.imgUrls],
        dependencies = mod.dependencyGuids,
        socialLinks = [.. mod.socialLinks]
    };

    private static PackageLocalizedName TextOf(BaseLocalizedName text) => new()
    {
        defaultName = text.defaultName,
        items = text.items.ConvertAll(static item => new PackageItemLocalizedName { lang = item.lang.ToLangString(), localizedName = item.localizedName })
    };

    /// <summary>
    /// Records name, hash and needs of each file, and stores the list either in the info or in a
    /// bundle of its own. Files that are no bundles are listed with no needs.
    /// </summary>
    private static void AddManifest(SortedDictionary<string, byte[]> files, ModPackageInfo info, bool asBundle)
    {
        // Only the file name is kept: "a/b.lua" is listed as "b.lua". The list is complete before
        // the manifest files are added below, so it does not include them.
        List<ModFileManifest> bundles = [.. files.Select(static file => new ModFileManifest
        {
            n = Path.GetFileName(file.Key),
            h = Convert.ToHexStringLower(XxHash128.Hash(file.Value)),
            d = PackageJob.NeedsOf(new MemoryStream(file.Value))
        })];
        HashSet<string> names = new(bundles.Select(static bundle => bundle.n), StringComparer.OrdinalIgnoreCase);
        foreach (ModFileManifest bundle in bundles)
        {
            // Needs are matched by file name without regard to case. The first one that is not in
            // the package stops the build.
            if (Array.Find(bundle.d, need => !names.Contains(need)) is { } missing)
                throw new ContentException($"'{bundle.n}' needs '{missing}'. A bundle can only need others of its own package.");
        }

        if (!asBundle)
        {
            info.fileManifests = bundles;
            return;
        }

        // In this form info.fileManifests is not filled; the list lies in the bundle, beside an
        // empty mark file.
        files[PackageFiles.ManifestBundle] = RecordBundle.Pack(new AssetBundleManifest { Name = "manifest", bundles = bundles });
        files[PackageFiles.ManifestMark] = [];
    }

    private ModPackageData ReadDescription()
    {
        ModPackageData mod = File.Exists(Path.Combine(source, Description))
            ? Read<ModPackageData>(Description)
            : throw new ContentException($"There is no {Description} to say what the mod is.");
        // Only the first missing field is named. A GUID of white space counts as missing, and so
        // does a name or author whose IsDefault property is false.
        string? missing = mod.guid.Trim().Length == 0 ? nameof(mod.guid) : !mod.IsDefaultModName ? nameof(mod.localizedModName) : !mod.IsDefaultAuthor ? nameof(mod.author) : null;
        return missing is null ? mod : throw new ContentException($"{Description} needs a '{missing}'.");
    }

    private T Read<T>(string file) where T : class
    {
        try
        {
            return RecordJson.Read<T>(File.ReadAllBytes(Path.Combine(source, file)));
        }
        catch (BadDataException e)
        {
            // Rethrown as the type that Pack catches, with the name of the file, so that bad JSON
            // is reported as a problem.
            throw new ContentException($"{file} cannot be read: {e.Message}");
        }
    }

    private void Write(SortedDictionary<string, byte[]> files, ModPackageInfo info)
    {
        if (Form == PackageForm.Modpack)
        {
            SafeFile.Overwrite(Result, Zip(files));
            return;
        }

        // Delete only files that the last build has written, and keep scripts that the author has added. If no list of these files exists, delete
        // all bundles.
        string written = Path.Combine(output, ".work", $"{_name}.packed.txt");
        foreach (string old in File.Exists(written)
            ? File.ReadAllLines(written).Select(name => Path.Combine(Result, name))
            : LooseBundleJob.FilesBelow(Result).Where(BundleFile.IsBundle))
            RetryingFile.Delete(old);
        // Written before the files themselves: if copying stops halfway, the next build still
        // knows all that may have been left.
        File.WriteAllLines(written, files.Keys);
        foreach ((string name, byte[] content) in files)
        {
            string place = Path.Combine(Result, name);
            // Names can contain folders, which come from "files". On a first build this also
            // creates the package folder.
            Directory.CreateDirectory(Path.GetDirectoryName(place)!);
            File.WriteAllBytes(place, content);
        }

        if (Form == PackageForm.BuiltIn)
            AddToIndex(files, info);
    }

    /// <summary>
    /// Writes the list of this package's files with sizes and hashes, then the index of the
    /// packages in the output folder. The list does not include itself.
    /// </summary>
    private void AddToIndex(SortedDictionary<string, byte[]> files, ModPackageInfo info)
    {
        var content = new PackageContentManifest
        {
            name = _name,
            modPackageInfo = info,
            files = [.. files.Select(static file => new PackageContentEntry { path = file.Key, size = file.Value.Length, hash = XxHash32.HashToUInt32(file.Value) })]
        };
        File.WriteAllBytes(Path.Combine(Result, PackageFiles.ContentList), RecordJson.WriteBytes(content, indented: true));

        // The index is made anew from the folders that hold a content list, so this package's list
        // must be written first, and a package whose folder is gone drops out.
        var index = new BuiltInPackagesIndex
        {
            packages = [.. DirectoryPackageSource.ExpandRoot(new DirectoryInfo(output))
                .Where(static folder => File.Exists(Path.Combine(folder.FullName, PackageFiles.ContentList))).Select(static folder => folder.Name)]
        };
        SafeFile.Overwrite(Path.Combine(output, BuiltInPackageSource.DefaultIndexFile), RecordJson.WriteBytes(index, indented: true));
    }
}

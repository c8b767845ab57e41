using System.IO.Compression;
using System.IO.Hashing;
using System.Text;
using Network.Lobby;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>Writes player-built vehicles and maps as packages, which others can install.</summary>
public sealed class DIYDataPackageManager : IManager<DIYDataPackageManager>
{
    private const string BinaryEnding = "uvb", SummaryEnding = "uvbm", ArchiveEnding = ".modpack", ThumbnailEnding = "-thumbnail.png";
    /// <summary>
    /// Maximum number of characters that a file name takes from the design's name. File names are limited to 255 bytes.
    /// </summary>
    private const int MaxNameLength = 50;

    /// <summary>Packages that are being written.</summary>
    private static readonly HashSet<string> Writing = [];

    /// <summary>Replaces the characters that some systems do not allow in file names.</summary>
    public static string GetSafeName(string text) => IOHelper.ReplaceInvalidFileNameChars(text);

    /// <summary>Writes a package with the design, its summary and its thumbnail. Tells the player where it is, or why it could not be written.</summary>
    public async Task ExportUserDefine(DIYUserDefined design)
    {
        if (design.guid.Length == 0)
        {
            GameDialog.ShowToast(LocalizationManager.Get("SaveFileForUpgrade"));
            return;
        }

        if ((IOHelper.IsPlainFileName(design.guid) ? DesignValidator.FindFault(design) : "its GUID is none") is { } fault)
        {
            Refuse(fault);
            return;
        }

        var summary = new BinaryDIYVehicleInfoMeta { binaryFileName = $"{design.guid}.{BinaryEnding}" };
        design.ApplyMeta(summary);

        // The catalogue's picture shows the saved design. If the design has changed since, render a new one.
        byte[]? fresh = UserDIYDataManager.Instance.IsSaved(design) ? null : await DesignThumbnail.AsyncRender(design);
        byte[]? thumbnail = fresh is null ? await ReadThumbnailAsync(design.definedName) : await Work.Run(() => ImageFile.ToPng(ImageFile.Read(fresh)), "writing a picture");
        RoomUserDefined record = NetworkDelegateUtil.ExportUserDefinedDelegate(design);
        ModPackageInfo description = Describe(design.definedName, "DIY Vehicle", PackageContent.Vehicle, design.GetLoadGuid(), summary.itemGuids.Select(static part => DIYDataManager.Instance.GetData(part)?.GetLoadedBundleInfo()));
        await ExportBinary(record, summary, $"{NameFor(design.definedName)}_{design.guid}", design.guid, SummaryEnding, BinaryEnding, thumbnail, description);
    }

    /// <summary>Writes a map as a package, and tells the player where it is.</summary>
    public Task ExportMapUserDefine(DIYMapUserDefined mapDesign)
    {
        IEnumerable<LoadedBundleInfo?> packages = mapDesign.extraInfos.Select(static item => DIYMapDataManager.Instance.GetData(item.itemGuid)?.GetLoadedBundleInfo());
        return ExportPackage(new UserMapPackage { userDefine = mapDesign }, mapDesign.definedName, "usermap", Describe(mapDesign.definedName, "DIY Map", PackageContent.Map, mapDesign.guid, packages));
    }

    /// <summary>Writes a record in binary form, next to a summary for lists.</summary>
    /// <param name="thumbnail">A PNG, if there is one.</param>
    /// <param name="description">If set, the result is a package of its own.</param>
    public Task ExportBinary<TBinary, TSummary>(
        TBinary binary, TSummary summary, string packageName, string guid, string summaryExtension, string binaryExtension, byte[]? thumbnail, ModPackageInfo? description)
        where TBinary : WireRecord where TSummary : class
    {
        byte[] payload = Wire.Write(binary);
        var files = new List<(string Name, byte[] Content)>();
        if (description is not null)
            files.Add(DescriptionFile(description));
        if (thumbnail is not null)
            files.Add((guid + ThumbnailEnding, thumbnail));
        if (summary is BinaryDIYVehicleInfoMeta meta)
            (meta.binaryHash, meta.thumbnailFileName) = (XxHash32.HashToUInt32(payload), thumbnail is null ? "" : guid + ThumbnailEnding);
        files.Add(($"{guid}.{binaryExtension}", payload));
        files.Add(($"{guid}.{summaryExtension}", Encoding.UTF8.GetBytes(YamlUtil.SerializeYaml(summary))));
        return CreateZip(packageName, files);
    }

    /// <summary>Writes a package with a single record, as text.</summary>
    public Task ExportPackage<T>(T record, string fileName, string extension, ModPackageInfo description) where T : class
    {
        string name = NameFor(fileName);

        // Append a hash to names that are cut off, since long names may differ only at their ends.
        if (GetSafeName(fileName).Length > MaxNameLength)
            name += $"_{XxHash32.HashToUInt32(Encoding.UTF8.GetBytes(fileName)):x8}";
        return CreateZip(name, [DescriptionFile(description), ($"{name}.{extension}", Encoding.UTF8.GetBytes(RecordJson.Write(record)))]);
    }

    private static (string Name, byte[] Content) DescriptionFile(ModPackageInfo description) =>
        (ModPackageInfo.FileName, Encoding.UTF8.GetBytes(RecordJson.Write(description, indented: true)));

    private static string NameFor(string definedName) => GetSafeName(definedName) is { Length: > MaxNameLength } name ? name[..MaxNameLength] : GetSafeName(definedName);

    /// <param name="packages">The packages that the design needs. Null entries are ignored.</param>
    private static ModPackageInfo Describe(string definedName, string kind, string content, string guid, IEnumerable<LoadedBundleInfo?> packages) => new()
    {
        modName = definedName,
        localizedModName = new PackageLocalizedName { defaultName = definedName },
        description = kind,
        localizedDescription = new PackageLocalizedName { defaultName = kind },
        author = CommonDataManager.Instance.GetNickName(),
        supportURL = ModPackageInfo.ExportedByGame,
        buildTarget = ModPackageInfo.Universal,
        modVersion = 1,
        buildEngineVersion = GameDataManager.LocalDisplayVersion,
        guid = guid,
        createdTime = DateTime.UtcNow.ToFileTimeUtc(),
        contents = [new PackageContent { kind = content, guid = guid, name = definedName }],
        dependencies = [.. packages.OfType<LoadedBundleInfo>().Where(static package => package.guid.Length > 0).DistinctBy(static package => package.guid)
            .Select(static package => new ModPackageDependencyData { packageName = package.name, packageGuid = package.guid, packageMiniVersion = package.version })]
    };

    /// <summary>Reads the thumbnail of a design as a PNG, whether the design is the player's own or comes from a package.</summary>
    private static Task<byte[]?> ReadThumbnailAsync(string definedName)
    {
        VehicleInfo? vehicle = VehicleInfoManager.Instance.GetVehicleInfoByName(definedName, checkKey: true);
        return Work.Run(() => ReadThumbnail(vehicle, definedName), "reading a picture");
    }

    private static byte[]? ReadThumbnail(VehicleInfo? vehicle, string definedName)
    {
        try
        {
            FileInfo? file = vehicle is BinaryDIYVehicleInfo packaged ? packaged.thumbnailFile : DIYFileUtil.FindThumbnail(definedName);
            byte[]? picture = vehicle is DIYVehicleInfo { picture: { Length: > 0 } own } ? own : file is { Exists: true } ? File.ReadAllBytes(file.FullName) : null;
            return picture is null ? null : ImageFile.ToPng(ImageFile.Read(picture));
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.DIY, $"The picture of '{definedName}' stays out of its package: {e.Message}");
            return null;
        }
    }

    /// <summary>Writes an archive. An older one of this name is replaced only when the new one is complete.</summary>
    private static async Task CreateZip(string packageName, List<(string Name, byte[] Content)> files)
    {
        // Ignore further clicks on the button while the package is being written.
        if (!Writing.Add(packageName))
            return;

        DirectoryInfo folder;
        string path, fresh = "";
        try
        {
            folder = AssetBundleManager.GetExportPackageFolder();
            path = Path.Combine(folder.FullName, $"Universal_{packageName}{ArchiveEnding}");
            fresh = path + ".new";
            await Work.Run(() =>
            {
                using (var archive = new ZipArchive(new FileStream(fresh, FileMode.Create, FileAccess.Write), ZipArchiveMode.Create, leaveOpen: false, Encoding.UTF8))
                {
                    foreach ((string name, byte[] content) in files)
                    {
                        using Stream entry = archive.CreateEntry(name).Open();
                        entry.Write(content);
                    }
                }

                RetryingFile.Move(fresh, path, overwrite: true);
            }, $"writing {packageName}");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            IOHelper.SafeDelete(fresh);
            Refuse(e.Message);
            return;
        }
        finally
        {
            Writing.Remove(packageName);
        }

        GameDialog.Tell(LocalizationManager.Format("ExportAt", path));
        if (!GameDataManager.isMobile)
            SceneHost.Current.Service<DisplayService>().Display.OpenFolder(folder);
    }

    private static void Refuse(string reason)
    {
        GameLog.Error(LogModule.DIY, $"Nothing was exported: {reason}");
        GameDialog.Tell(LocalizationManager.Format("ExportFailed", reason));
    }
}

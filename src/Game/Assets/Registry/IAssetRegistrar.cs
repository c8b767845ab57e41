namespace Vantrel.Core.AssetSystem;

/// <summary>Registers one type of package file as content of the game. A failure is reported, and the other files continue.</summary>
public interface IAssetRegistrar
{
    /// <summary>Pattern of the file names, as in "*.mapdata".</summary>
    string FilePattern { get; }

    /// <summary>Registrars with a lower value run first.</summary>
    int LoadOrder => 0;

    /// <summary>Text key or plain text for the loading screen.</summary>
    string DisplayKey => FilePattern;

    /// <summary>The registrar's name in the log.</summary>
    string Name => GetType().Name;

    /// <summary>Registers a file. Several calls may be in progress at once.</summary>
    Task OnFileAddedAsync(RegistrarContext context, CancellationToken token);

    /// <summary>Called before the file's package is removed, only for files that <see cref="OnFileAddedAsync"/> has received.</summary>
    void OnFileRemoved(RegistrarContext context);
}

/// <summary>One file of a package, with everything needed to load it.</summary>
public sealed record RegistrarContext(BundleLoadScheduler Scheduler, PackageRegistry Packages, ResolvedPackage OwnerPackage, IPackageFile File)
{
    /// <summary>Unique key of this file.</summary>
    public string FileKey => File.GetReadPath();

    /// <summary>Reads the whole file and converts it. Small files are read in parallel, with a limit on their total size in memory.</summary>
    public async Task<T> ReadAsync<T>(Func<byte[], T> make, CancellationToken token)
    {
        PendingReadBytes reads = SceneHost.Current.Service<PendingReadBytes>();
        long length = File.Length;
        while (reads.Bytes > 0 && reads.Bytes + length > Wire.MaxRecordLength)
            await Frame.Next(token);

        reads.Bytes += length;
        try
        {
            return make(await File.ReadAllBytesAsync(token));
        }
        finally
        {
            reads.Bytes -= length;
        }
    }

    /// <summary>Reports that the file is left out. Its author sees the reason beside his package.</summary>
    public void Refuse(IAssetRegistrar registrar, string fault) => ModErrors.Report(OwnerPackage, File, registrar.Name, fault);

    /// <summary>Stores the package in a piece of content.</summary>
    public void ApplyBundleInfoTo(IHandleLoadedBundleInfo item)
    {
        ModPackageInfo package = OwnerPackage.Metadata;
        item.SetLoadedBundleInfo(new LoadedBundleInfo { name = package.modName, guid = package.guid, version = package.modVersion, author = package.author });
    }

    /// <summary>Bytes of the files that are being read or converted.</summary>
    private sealed class PendingReadBytes : SceneService
    {
        public long Bytes { get; set; }
    }
}

/// <summary>Progress of the registration of content.</summary>
/// <param name="CurrentPattern">Text key or plain text for the loading screen.</param>
/// <param name="CurrentFile">Empty between files.</param>
/// <param name="Done">Number of types of content, not of files.</param>
public readonly record struct QueryProgress(string CurrentPattern, string CurrentFile, int Done, int Total);

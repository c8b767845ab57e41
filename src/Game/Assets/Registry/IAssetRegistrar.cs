namespace Vantrel.Core.AssetSystem;

/// <summary>Turns one kind of package file into content of the game. A failure is reported, and the other files go on.</summary>
public interface IAssetRegistrar
{
    /// <summary>Which file names it wants, as in "*.mapdata".</summary>
    string FilePattern { get; }

    /// <summary>Lower ones run first.</summary>
    int LoadOrder => 0;

    /// <summary>What the loading screen says meanwhile: a text key.</summary>
    string DisplayKey => FilePattern;

    /// <summary>What the log calls it.</summary>
    string Name => GetType().Name;

    /// <summary>Several files may be under way at once.</summary>
    Task OnFileAddedAsync(RegistrarContext context, CancellationToken token);

    /// <summary>The file's package is about to leave. Called only for files that came in.</summary>
    void OnFileRemoved(RegistrarContext context);
}

/// <summary>One file of a package, and what is needed to load it.</summary>
public sealed record RegistrarContext(BundleLoadScheduler Scheduler, PackageRegistry Packages, ResolvedPackage OwnerPackage, IPackageFile File)
{
    /// <summary>Tells this file from all others.</summary>
    public string FileKey => File.GetReadPath();

    /// <summary>Makes something of the whole file. Small ones are read side by side; together they never take more than the longest alone.</summary>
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

    /// <summary>The file stays out. Its author reads why beside his package.</summary>
    public void Refuse(IAssetRegistrar registrar, string fault) => ModErrors.Report(OwnerPackage, File, registrar.Name, fault);

    /// <summary>Lets a piece of content remember its package.</summary>
    public void ApplyBundleInfoTo(IHandleLoadedBundleInfo item)
    {
        ModPackageInfo package = OwnerPackage.Metadata;
        item.SetLoadedBundleInfo(new LoadedBundleInfo { name = package.modName, guid = package.guid, version = package.modVersion, author = package.author });
    }

    /// <summary>What is in memory and not yet made into anything.</summary>
    private sealed class PendingReadBytes : SceneService
    {
        public long Bytes { get; set; }
    }
}

/// <summary>How far the registration of content has come.</summary>
/// <param name="CurrentPattern">The text key of what is registered now.</param>
/// <param name="CurrentFile">Empty between files.</param>
/// <param name="Done">Kinds of content, not files.</param>
public readonly record struct QueryProgress(string CurrentPattern, string CurrentFile, int Done, int Total);

using System.Runtime.Serialization;

namespace Vantrel.Core.AssetSystem;

/// <summary>Vehicle definitions that were built from the files of mods, with a checksum of each file.</summary>
public sealed class VehicleInfoCache : IDisposable
{
    public List<FileMd5> fileMd5 = [];

    public void Dispose() => fileMd5.Clear();

    public sealed class FileMd5
    {
        /// <summary>The full path of the file.</summary>
        public string? src;
        public string? md5;
        public string? vehicleInfo;
    }
}

/// <summary>Stores a <see cref="VehicleInfoCache"/> on disk. It is read on first use, and changes are written once a second.</summary>
public sealed class ModCacheManager : IManager<ModCacheManager>
{
    private const float SaveInterval = 1;

    private VehicleInfoCache? _cache;
    private bool _isChanged;
    private float _sinceSave;

    public static string FilePath => Path.Combine(GamePaths.User, "vehicle_mods.pack");

    public VehicleInfoCache VehicleInfoCache
    {
        get => _cache ??= Load();
        set => _cache = value;
    }

    /// <param name="localCachedFile">The file's cached entry, if there is one.</param>
    /// <param name="newCachedFile">The entry for the file as it is now.</param>
    public void SaveFile(VehicleInfoCache.FileMd5? localCachedFile, VehicleInfoCache.FileMd5 newCachedFile)
    {
        _isChanged = true;
        if (localCachedFile is null)
        {
            VehicleInfoCache.fileMd5.Add(newCachedFile);
            GameLog.Info(LogModule.Resource, $"File Added {newCachedFile.src}");
            return;
        }

        (localCachedFile.vehicleInfo, localCachedFile.md5) = (newCachedFile.vehicleInfo, newCachedFile.md5);
        GameLog.Info(LogModule.Resource, $"File Updated {localCachedFile.src}");
    }

    /// <summary>Frees the memory of the cache, after writing unsaved changes.</summary>
    public void Clear()
    {
        SaveChanges();
        VehicleInfoCache.Dispose();
        _cache = null;
    }

    protected override void OnFrame(float dt)
    {
        _sinceSave += dt;
        if (_sinceSave < SaveInterval)
            return;

        _sinceSave = 0;
        SaveChanges();
    }

    private static VehicleInfoCache Load()
    {
        if (!File.Exists(FilePath))
            return new VehicleInfoCache();

        try
        {
            using FileStream file = File.OpenRead(FilePath);
            VehicleInfoCache cache = VehicleInfoCacheFormat.Read(file);
            GameLog.Info(LogModule.Resource, "Load Mod Cache File Succeed");
            return cache;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or SerializationException or NotSupportedException or InvalidOperationException
            or KeyNotFoundException or ArgumentException)
        {
            GameLog.Error(LogModule.Resource, $"Load Mod Cache File Failed: {FilePath}: {e.Message}");
            return new VehicleInfoCache();
        }
    }

    private void SaveChanges()
    {
        if (!_isChanged)
            return;

        _isChanged = false;
        foreach (VehicleInfoCache.FileMd5 gone in VehicleInfoCache.fileMd5.FindAll(static entry => !File.Exists(entry.src)))
        {
            GameLog.Info(LogModule.Resource, $"Folder changed: {gone.src}");
            VehicleInfoCache.fileMd5.Remove(gone);
        }

        try
        {
            using FileStream file = File.Create(FilePath);
            VehicleInfoCacheFormat.Write(VehicleInfoCache, file);
            GameLog.Info(LogModule.Resource, "Save Mod Cache File Succeed");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Resource, $"Save Mod Cache File Failed: {FilePath}: {e.Message}");
        }
    }
}

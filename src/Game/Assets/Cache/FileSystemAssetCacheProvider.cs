using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.AssetSystem;

/// <summary>Stores each entry as a file that is named after its key, in a folder for each class of record. Scene's thread only.</summary>
public sealed class FileSystemAssetCacheProvider : IAssetCacheProvider
{
    private static readonly char[] Unfit = [' ', .. Path.GetInvalidFileNameChars()];

    private readonly string _root;
    private readonly Dictionary<Type, IAssetCacheCodec> _codecs = [];
    private readonly HashSet<string> _writing = new(StringComparer.OrdinalIgnoreCase);

    public FileSystemAssetCacheProvider(string root) =>
        _root = string.IsNullOrEmpty(root) ? throw new ArgumentException("root must be a non-empty path", nameof(root)) : root;

    public void Register<T>(IAssetCacheCodec<T> codec) where T : class => _codecs[typeof(T)] = codec ?? throw new ArgumentNullException(nameof(codec));

    public bool TryGetCodec<T>([NotNullWhen(true)] out IAssetCacheCodec<T>? codec) where T : class =>
        (codec = _codecs.GetValueOrDefault(typeof(T)) as IAssetCacheCodec<T>) is not null;

    public async Task<T?> TryLoadAsync<T>(AssetCacheKey key, CancellationToken token = default) where T : class
    {
        if (!key.IsValid || !TryGetCodec(out IAssetCacheCodec<T>? codec))
            return null;

        string path = PathOf(key, codec);
        if (!File.Exists(path))
            return null;

        byte[] bytes;
        try
        {
            bytes = await Work.Run(() => File.ReadAllBytes(path), "reading the cache").WaitAsync(token);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"AssetCache read failed for {key}: {e.Message}");
            return null;
        }

        // Entries are never overwritten, so delete one that cannot be read.
        T? stub = bytes.Length > 0 ? TryOrLog(() => codec.Deserialize(bytes), $"AssetCache decode failed for {key}") : null;
        if (stub is null)
            TryDelete(path);
        return stub;
    }

    public async Task WriteAsync<T>(AssetCacheKey key, T asset, CancellationToken token = default) where T : class
    {
        if (!key.IsValid || !TryGetCodec(out IAssetCacheCodec<T>? codec))
            return;

        string path = PathOf(key, codec);
        if (File.Exists(path) || !codec.CanCache(asset) || !_writing.Add(path))
            return;

        try
        {
            if (TryOrLog(() => codec.Serialize(asset), $"AssetCache encode failed for {key}") is { Length: > 0 } bytes)
                await Work.Run(() => Write(key, path, bytes), "writing the cache");
        }
        finally
        {
            _writing.Remove(path);
        }
    }

    public Task GcAsync(IReadOnlyCollection<AssetCacheKey> aliveKeys, CancellationToken token = default)
    {
        var dead = new List<string>();
        foreach (IAssetCacheCodec codec in _codecs.Values.Where(codec => Directory.Exists(FolderOf(codec))))
        {
            var alive = new HashSet<string>(aliveKeys.Where(static key => key.IsValid).Select(key => PathOf(key, codec)), StringComparer.OrdinalIgnoreCase);
            string[]? files = TryOrLog(() => Directory.GetFiles(FolderOf(codec), "*" + codec.FileExtension), $"AssetCache GC enumerate failed under {FolderOf(codec)}");
            dead.AddRange((files ?? []).Where(file => !alive.Contains(file)));
        }

        return Work.Run(() => dead.ForEach(TryDelete), "clearing the cache");
    }

    private static R? TryOrLog<R>(Func<R?> step, string failure) where R : class
    {
        try
        {
            return step();
        }
        catch (Exception e)
        {
            ResourceLog.ErrorWithCause($"{failure}: {e.Message}", e);
            return null;
        }
    }

    /// <summary>Atomic write by rename: an incomplete entry never has a valid name.</summary>
    private static void Write(AssetCacheKey key, string path, byte[] bytes)
    {
        string fresh = path + ".tmp";
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllBytes(fresh, bytes);
            RetryingFile.Move(fresh, path, overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            TryDelete(fresh);
            ResourceLog.Error($"AssetCache write failed for {key}: {e.Message}");
        }
    }

    private static void TryDelete(string path)
    {
        try
        {
            RetryingFile.Delete(path);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"AssetCache delete failed for {path}: {e.Message}");
        }
    }

    private string FolderOf(IAssetCacheCodec codec) => Path.Combine(_root, codec.AssetType.Name);

    private string PathOf(AssetCacheKey key, IAssetCacheCodec codec) =>
        Path.Combine(FolderOf(codec), $"{key.SourceHash:x16}_v{key.CodecVersion}_{string.Join('_', key.AssetName.Split(Unfit))}{codec.FileExtension}");
}

using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>One configuration file. Its content is read on first use.</summary>
public sealed class ConfigMemoryData(IPackageFile file, BinaryHeader header)
{
    private const float BundleIdleSeconds = 5;

    private readonly Dictionary<(string FileName, Type Kind), EngineObject> _assets = [];
    private SerializedGameConfig? _record;
    private Task<Bundle?>? _bundle;
    private float _lastBundleOpTime;

    public IPackageFile File => file;
    public BinaryHeader Header => header;

    /// <summary>The record, or null if it cannot be read.</summary>
    public SerializedGameConfig? LoadConfig()
    {
        if (_record is not null)
            return _record;

        try
        {
            using Stream stream = file.OpenRead();
            byte[] json = ConfigBinaryFormatter.GetBinaryBlockBytes(stream, header, ConfigBinaryFormatter.GAME_CONFIG_CONST) ??
                throw new BadDataException("it holds no record");
            return _record = ConfigBinaryFormatter.Deserialize(json);
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"The configuration {file.GetReadPath()} cannot be read: {e.Message}");
            return null;
        }
    }

    /// <summary>An asset that came with the record. Null if it cannot be loaded.</summary>
    /// <param name="fileName">The asset's path in the bundle that came with the record.</param>
    public async Task<T?> LoadAssetAsync<T>(string fileName, CancellationToken token = default) where T : EngineObject
    {
        if (fileName.Length == 0)
            return null;

        _lastBundleOpTime = GameTime.RealNow;
        if (_assets.TryGetValue((fileName, typeof(T)), out EngineObject? known))
            return (T)known;

        T? asset = (await (_bundle ??= LoadBundleAsync()).WaitAsync(token))?.Find<T>(fileName);
        if (asset is not null)
            _assets[(fileName, typeof(T))] = asset;
        return asset;
    }

    /// <summary>Unloads the bundle if it has not been used for a while. Assets taken from it stay cached.</summary>
    public bool TryCleanBundle()
    {
        if (_bundle is not { IsCompleted: true } || GameTime.RealNow - _lastBundleOpTime <= BundleIdleSeconds)
            return false;

        _bundle = null;
        return true;
    }

    /// <summary>Frees the content; the file itself stays registered.</summary>
    public void RemoveBinaries()
    {
        _record = null;
        _bundle = null;
        _assets.Clear();
    }

    private async Task<Bundle?> LoadBundleAsync()
    {
        try
        {
            var reader = new AssetReader { SkipsPixels = !SceneHost.Current.Service<RenderPipeline>().Device.NeedsPixels };
            return await await SceneHost.Current.Service<SaveLock>().StartReadingAsync(file.GetReadPath(), () => reader.ReadAsync(file.Name, OpenBundle));
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"The pictures of {file.GetReadPath()} cannot be read: {e.Message}");
            return null;
        }
    }

    private BundleFile OpenBundle()
    {
        using Stream stream = file.OpenRead();
        return new BundleFile(new MemoryStream(ConfigBinaryFormatter.GetBinaryBlockBytes(stream, header, ConfigBinaryFormatter.BUNDLE_CONST) ??
            throw new BadDataException("it has none")));
    }
}

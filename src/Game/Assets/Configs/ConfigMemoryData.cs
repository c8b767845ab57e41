using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>One configuration file. What is in it is read when somebody asks for it.</summary>
public sealed class ConfigMemoryData(IPackageFile file, BinaryHeader header)
{
    private SerializedGameConfig? _record;
    private Task<Bundle?>? _bundle;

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

    /// <summary>Something that came with the record. Null if there is no such thing.</summary>
    /// <param name="fileName">Its path in the bundle of the file.</param>
    public async Task<T?> LoadAssetAsync<T>(string fileName) where T : EngineObject =>
        fileName.Length > 0 && await (_bundle ??= LoadBundleAsync()) is { } bundle ? bundle.Find<T>(fileName) : null;

    /// <summary>Forgets what has been read; the file itself stays known.</summary>
    public void RemoveBinaries()
    {
        _record = null;
        _bundle = null;
    }

    private async Task<Bundle?> LoadBundleAsync()
    {
        try
        {
            var reader = new AssetReader { SkipsPixels = SceneHost.Current.Service<RenderPipeline>().Device.Api == GraphicsApi.None };
            return await reader.ReadAsync(file.Name, OpenBundle);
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

using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>Knows the configuration records of all packages. They come in with the rest of the packages' content.</summary>
public sealed class ConfigManager : IManager<ConfigManager>
{
    private readonly OrderedDictionary<string, ConfigMemoryData> _memoryMap = [];

    /// <summary>Takes a file "*.bytes" in. The first with a guid stays.</summary>
    public void Add(IPackageFile file)
    {
        BinaryHeader header;
        using (Stream stream = file.OpenRead())
            header = ConfigBinaryFormatter.GetBinaryHeader(stream);
        if (header.guid.Length == 0 || !_memoryMap.TryAdd(header.guid, new ConfigMemoryData(file, header)))
            throw new BadDataException($"its guid '{header.guid}' is empty or belongs to {_memoryMap.GetValueOrDefault(header.guid)?.File.GetReadPath() ?? "nobody"}");
    }

    public void Remove(IPackageFile file)
    {
        if (_memoryMap.Values.FirstOrDefault(config => config.File == file) is { } config)
            _memoryMap.Remove(config.Header.guid);
    }

    /// <param name="description">What the log calls it if it is missing.</param>
    public ConfigMemoryData? GetMemoryData(string guid, string description)
    {
        if (_memoryMap.TryGetValue(guid, out ConfigMemoryData? data))
            return data;

        ResourceLog.Error($"Can not load config with guid {guid} ({description})");
        return null;
    }

    /// <summary>The record with a guid. Null if there is none of that class.</summary>
    public T? GetConfig<T>(string guid) where T : SerializedGameConfig => _memoryMap.GetValueOrDefault(guid)?.LoadConfig() as T;

    /// <summary>Every record of a kind that is on, the game's own first.</summary>
    public List<T> GetConfigList<T>(EConfigType type) where T : SerializedGameConfig
    {
        ConfigMemoryData[] found = [.. _memoryMap.Values.Where(config => config.Header.configType == (int)type)];
        if (found.Length == 0)
            ResourceLog.Error($"Failed to find config type {(int)type}");
        return [.. found.Select(config => config.LoadConfig()).OfType<T>().Where(record => record.isEnable)];
    }

    /// <summary>Forgets everything that can be read again.</summary>
    public void ClearBinaries()
    {
        foreach (ConfigMemoryData config in _memoryMap.Values)
            config.RemoveBinaries();
    }
}

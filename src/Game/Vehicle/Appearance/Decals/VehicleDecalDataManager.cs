using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>Creates a set of decals from other data, such as the nations' flags, once that data is available.</summary>
public interface IDecalDataSource
{
    /// <summary>Creates the set of decals. Null while the data is not available.</summary>
    VehicleDecalData? BuildDecalData();
}

/// <summary>Manages all decals by name, and caches the textures that were requested. Of two with the same name, the first one counts.</summary>
public sealed class VehicleDecalDataManager : IManager<VehicleDecalDataManager>
{
    private readonly List<VehicleDecalData> _loadedDecals = [];
    private readonly List<IDecalDataSource> _pendingSources = [];
    private readonly Dictionary<string, DecalTextureInfo> _texInfoMap = [];

    /// <summary>Textures that are being loaded, by the names of their decals. Simultaneous requests share one load.</summary>
    private readonly Dictionary<string, Task<Texture?>> _texLoading = [];
    private readonly Dictionary<string, Texture> _texMap = [];

    public FlagDecalSource Flags { get; } = new();

    /// <summary>Adds a source. Its decals are available by name as soon as it has any.</summary>
    public void RegisterSource(IDecalDataSource source) => _pendingSources.Add(source);

    /// <summary>The sets of the game, of the player and of packages, in the order in which they were added.</summary>
    public IReadOnlyList<VehicleDecalData> GetDecals() => _loadedDecals;

    public void AddDecal(VehicleDecalData data)
    {
        if (data.isOversea && GameDataManager.isSupervisedVersion)
            return;

        _loadedDecals.Add(data);
        Index(data);
        DecalTextureInfo[] hidden = [.. data.texList.Where(decal => _texInfoMap.GetValueOrDefault(decal.name) != decal)];
        if (hidden.Length > 0)
        {
            GameLog.Error(LogModule.Resource,
                $"Decals of '{hidden[0].bundleInfo?.name}' cannot be chosen, for their names are empty or taken: {string.Join(", ", hidden.Select(static decal => decal.name))}");
        }
    }

    /// <summary>Removes a set of decals. Called when its package is unloaded.</summary>
    public void RemoveDecal(VehicleDecalData data)
    {
        _loadedDecals.Remove(data);
        foreach (DecalTextureInfo decal in data.texList.Where(decal => _texInfoMap.GetValueOrDefault(decal.name) == decal))
        {
            _texInfoMap.Remove(decal.name);
            _texMap.Remove(decal.name);
        }

        _loadedDecals.ForEach(Index);
    }

    public bool TryGetTextureInfo(string decalName, [NotNullWhen(true)] out DecalTextureInfo? texInfo)
    {
        _pendingSources.RemoveAll(TryApply);
        return _texInfoMap.TryGetValue(decalName, out texInfo);
    }

    /// <summary>The display name of a decal; empty if there is no such decal.</summary>
    public string GetDisplayName(string decalName) => TryGetTextureInfo(decalName, out DecalTextureInfo? decal) ? decal.displayName.GetDisplayName() : "";

    /// <summary>The texture of a decal. Null if there is no such decal, or its texture cannot be loaded; the next call then tries again.</summary>
    public async Task<Texture?> AsyncGetDecalTexture(string decalName)
    {
        if (_texMap.TryGetValue(decalName, out Texture? known) || !TryGetTextureInfo(decalName, out DecalTextureInfo? decal))
            return known;
        if (_texLoading.TryGetValue(decalName, out Task<Texture?>? loading))
            return await loading;

        try
        {
            return await (_texLoading[decalName] = decal.AsyncLoadTexture()) is { } picture ? _texMap[decalName] = picture : null;
        }
        finally
        {
            _texLoading.Remove(decalName);
        }
    }

    /// <summary>Releases all textures when a map is unloaded. They are loaded again when needed.</summary>
    public void Clear()
    {
        // Dispose only of textures from the player's files. All others have other owners.
        foreach ((_, Texture picture) in _texMap.Where(known => _texInfoMap.GetValueOrDefault(known.Key)?.file is not null))
            picture.Dispose();
        _texMap.Clear();
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        RegisterSource(Flags);
    }

    private bool TryApply(IDecalDataSource source)
    {
        if (source.BuildDecalData() is not { } data)
            return false;

        Index(data);
        return true;
    }

    private void Index(VehicleDecalData data)
    {
        foreach (DecalTextureInfo decal in data.texList.Where(static decal => decal.name.Length > 0))
            _texInfoMap.TryAdd(decal.name, decal);
    }
}

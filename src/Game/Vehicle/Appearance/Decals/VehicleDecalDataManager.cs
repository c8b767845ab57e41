using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>Makes a set of decals out of something else, once that is there.</summary>
public interface IDecalDataSource
{
    /// <summary>Null while there is nothing yet.</summary>
    VehicleDecalData? BuildDecalData();
}

/// <summary>Knows every decal by its name, and keeps the pictures that were asked for. Of two with one name the first stays.</summary>
public sealed class VehicleDecalDataManager : IManager<VehicleDecalDataManager>
{
    private readonly List<VehicleDecalData> _loadedDecals = [];
    private readonly List<IDecalDataSource> _pendingSources = [];
    private readonly Dictionary<string, DecalTextureInfo> _texInfoMap = [];

    /// <summary>All who ask at the same time share one load.</summary>
    private readonly Dictionary<string, Task<Texture?>> _texLoading = [];
    private readonly Dictionary<string, Texture> _texMap = [];

    public FlagDecalSource Flags { get; } = new();

    /// <summary>Its decals are known by name as soon as it has any.</summary>
    public void RegisterSource(IDecalDataSource source) => _pendingSources.Add(source);

    /// <summary>The sets of the game, of the player and of packages, in the order in which they came.</summary>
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

    /// <summary>Its package goes.</summary>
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

    /// <summary>Empty if there is no such decal.</summary>
    public string GetDisplayName(string decalName) => TryGetTextureInfo(decalName, out DecalTextureInfo? decal) ? decal.displayName.GetDisplayName() : "";

    /// <summary>Null if there is no such decal, or its picture cannot be loaded; then the next one who asks tries again.</summary>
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

    /// <summary>The map goes: what the next one needs is loaded again.</summary>
    public void Clear()
    {
        // Those of files are ours. All others belong to their bundles.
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

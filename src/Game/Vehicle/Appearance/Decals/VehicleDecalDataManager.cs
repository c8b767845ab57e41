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
    private readonly Dictionary<string, Task<Texture?>> _texMap = [];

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
    public Task<Texture?> AsyncGetDecalTexture(string decalName)
    {
        if (_texMap.TryGetValue(decalName, out Task<Texture?>? known) && known is { IsCompleted: false } or { IsCompletedSuccessfully: true, Result: not null })
            return known;

        return TryGetTextureInfo(decalName, out DecalTextureInfo? decal) ? _texMap[decalName] = decal.AsyncLoadTexture() : Task.FromResult<Texture?>(null);
    }

    /// <summary>The map goes: what the next one needs is loaded again.</summary>
    public void Clear()
    {
        foreach ((string name, Task<Texture?> picture) in _texMap.Where(static known => known.Value.IsCompleted))
        {
            // Those of files are ours. All others belong to their bundles.
            if (_texInfoMap[name].file is not null && picture is { IsCompletedSuccessfully: true, Result: { } own })
                own.Dispose();
            _texMap.Remove(name);
        }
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

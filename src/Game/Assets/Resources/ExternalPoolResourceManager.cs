namespace Vantrel.Core.AssetSystem;

/// <summary>One effect of a pack.</summary>
/// <param name="spawnName">The name by which it is called for.</param>
/// <param name="instanceCount">So many are kept.</param>
/// <param name="lifeTime">Seconds until one goes back.</param>
public readonly record struct SpawnResMeta(string spawnName, int instanceCount, float lifeTime);

/// <summary>What lists say about a pack of effects, and what the pool must know before it loads one.</summary>
public sealed class PoolResourceDescription(PoolResource pack) : DynamicResourceDescription
{
    private readonly LocalizedName _name = pack.identifier.displayName;

    /// <summary>In the language of the moment.</summary>
    public string displayName => _name.GetDisplayName();

    /// <summary>The lowest is taken if the player has not chosen.</summary>
    public int priority { get; } = pack.identifier.piority;
    public string guid { get; } = pack.GetGuid();
    public bool isDefaultAsset { get; } = pack.isDefaultAsset;
    public IReadOnlyList<SpawnResMeta> spawns { get; } = [.. pack.spawnReses.Select(effect => new SpawnResMeta(effect.spawnName, effect.instanceCount, effect.lifeTime))];
}

/// <summary>The packs of effects that packages have brought, and which of them the game uses.</summary>
public sealed class ExternalPoolResourceManager : IManager<ExternalPoolResourceManager>
{
    private readonly OrderedDictionary<string, DynamicResourceProxy<PoolResource, PoolResourceDescription>> _packs = [];

    /// <summary>Notes a pack down. It is loaded again when one of its effects is needed.</summary>
    /// <param name="loadName">The name of its bundle.</param>
    public void AddExternalPoolResource(PoolResource poolResource, string loadName)
    {
        if (_packs.TryGetValue(loadName, out DynamicResourceProxy<PoolResource, PoolResourceDescription>? before))
            before.Release();
        _packs[loadName] = new(new BundleResourceSource<PoolResource>(loadName), new PoolResourceDescription(poolResource));
    }

    /// <summary>Its package goes. Effects that have been made of it stay until the next map.</summary>
    public void RemoveExternalPoolResource(PoolResource poolResource)
    {
        foreach (string loadName in _packs.Keys.Where(name => _packs[name].GetDescription().guid == poolResource.GetGuid() && !IsKnownBundle(name)).ToArray())
        {
            _packs[loadName].Release();
            _packs.Remove(loadName);
        }

        static bool IsKnownBundle(string name) => SimpleResourceManager.Instance.TryGetAssetPath(name, out _);
    }

    /// <summary>What the player can choose from. Several bundles may make up one pack.</summary>
    public List<PoolResourceDescription> GetIdentifiers() => [.. _packs.Values.Select(pack => pack.GetDescription()).DistinctBy(pack => pack.guid)];

    /// <summary>The chosen pack.</summary>
    public List<DynamicResourceProxy<PoolResource, PoolResourceDescription>> GetCurrentPools()
    {
        string? guid = GetTargetGuid();
        return [.. _packs.Values.Where(pack => pack.GetDescription().guid == guid)];
    }

    /// <summary>The packs that stand in for what the chosen one lacks.</summary>
    public List<DynamicResourceProxy<PoolResource, PoolResourceDescription>> GetDefaultPools() =>
        [.. _packs.Values.Where(pack => pack.GetDescription().isDefaultAsset)];

    /// <summary>The guid of the chosen pack; null if there is none at all.</summary>
    public string? GetTargetGuid()
    {
        List<PoolResourceDescription> packs = GetIdentifiers();
        BaseGraphicSetting settings = CommonDataManager.Instance.GetBaseGraphic();
        string chosen = settings.poolOverrideGuid;
        if (chosen.Length > 0)
        {
            if (packs.Exists(pack => pack.guid == chosen))
                return chosen;

            GameLog.Error(LogModule.System, $"Pool override {chosen} is not installed; falling back to the default pack");
            settings.poolOverrideGuid = "";
            CommonDataManager.Instance.SaveStorage();
        }

        return packs.MinBy(pack => pack.priority)?.guid;
    }
}

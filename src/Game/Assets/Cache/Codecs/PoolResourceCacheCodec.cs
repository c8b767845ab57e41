/*
 * Converts a pack of effects to a JSON record and back. BuildDto flattens the identifier into the
 * record and keeps three values for each effect; ApplyDto builds a new identifier and new effects
 * from them, in the same order.
 */
namespace Vantrel.Core.AssetSystem;

public sealed class PoolResourceCacheDto
{
    public LocalizedName displayName = new();
    public int piority;
    public string guid = "";
    public bool isDefaultAsset;
    public List<PoolSpawnCacheDto> spawns = [];
}

public sealed class PoolSpawnCacheDto
{
    public string name = "";
    public int instanceCount;
    public float lifeTime;
}

/// <summary>Caches a pack of effects, without the effects themselves.</summary>
public sealed class PoolResourceCacheCodec : MetadataJsonCacheCodec<PoolResource, PoolResourceCacheDto>
{
    /// <summary>
    /// Part of the cache key. Raise it when the record's fields change, or entries of the old shape
    /// are still read.
    /// </summary>
    public override int Version => 2;

    /// <summary>
    /// BuildDto reads the identifier without a null check, so packs without one are refused here.
    /// This replaces the base class's test for the exact type: derived packs pass too, and come
    /// back as plain PoolResource.
    /// </summary>
    public override bool CanCache(PoolResource asset) => asset.identifier is not null;

    protected override PoolResourceCacheDto BuildDto(PoolResource asset) => new()
    {
        displayName = asset.identifier.displayName,
        piority = asset.identifier.piority,
        guid = asset.identifier.guid,
        isDefaultAsset = asset.isDefaultAsset,
        spawns = asset.spawnReses.ConvertAll(static effect => new PoolSpawnCacheDto { name = effect.spawnName, instanceCount = effect.instanceCount, lifeTime = effect.lifeTime })
    };

    protected override PoolResource ApplyDto(PoolResourceCacheDto dto) => new()
    {
        identifier = new PoolResourceIdentifierData { displayName = dto.displayName, piority = dto.piority, guid = dto.guid },
        isDefaultAsset = dto.isDefaultAsset,
        spawnReses = dto.spawns.ConvertAll(static effect => new SpawnRes { spawnName = effect.name, instanceCount = effect.instanceCount, lifeTime = effect.lifeTime })
    };
}

namespace Vantrel.Core.AssetSystem;

public sealed class CamouflageCacheDto
{
    public string name = "";
    public MapData.Season season;
    public CamouflageData.TexType texType;
}

/// <summary>Caches a camouflage's name, season and type. Lists load its picture from the bundle.</summary>
public sealed class CamouflageDataCacheCodec : MetadataJsonCacheCodec<CamouflageData, CamouflageCacheDto>
{
    public override int Version => 1;

    protected override CamouflageCacheDto BuildDto(CamouflageData asset) => new() { name = asset.Name, season = asset.season, texType = asset.texType };
    protected override CamouflageData ApplyDto(CamouflageCacheDto dto) => new() { Name = dto.name, season = dto.season, texType = dto.texType };
}

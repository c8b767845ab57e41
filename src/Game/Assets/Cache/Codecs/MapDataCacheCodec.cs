/*
 * Converts a map's catalogue entry to a JSON record and back by copying fields of the same name.
 * The fields of MapDataCacheDto alone decide what is cached: CopyCachedFields walks through them
 * in both directions, for BuildDto and for ApplyDto.
 */
namespace Vantrel.Core.AssetSystem;

/// <summary>Each field has the name of its counterpart in <see cref="MapData"/>. If you add one, raise the codec's version.</summary>
public sealed class MapDataCacheDto
{
    public string mapName = "";
    public LocalizedName localizedMapName = new();
    public Vector3 sceneCameraPos;
    public Quaternion sceneCameraRot;
    public MapData.Season mapSeason;
    public float botViewScale;
    public List<MapData.Mode> supportModes = [];
    public MapData.BuildInfo buildInfo = new();
    public bool isDepth;
    public bool hasCustomDrawDistance;
    public int customDrawDistance;
    public MapData.RenderPiplineType renderPiplineType;
    public string guid = "";
    public uint version;
    public AssetProp streamingThumbnail = new();
    public MapQuality mapQuality;
    public float mobileLodBias;
    public float desktopLodBias;
    public List<EMapSupportVehicleType> mapSupportVehicleTypes = [];
    public bool isForPractice;
}

/// <summary>Caches a map's entry in the catalogue, without its pictures.</summary>
public sealed class MapDataCacheCodec : MetadataJsonCacheCodec<MapData, MapDataCacheDto>
{
    public override int Version => 1;

    protected override MapDataCacheDto BuildDto(MapData asset) => CopyCachedFields(asset, new MapDataCacheDto());
    /// <summary>
    /// Name is not among the record's fields, so the copy would leave it unset; the stub takes it
    /// from mapName.
    /// </summary>
    protected override MapData ApplyDto(MapDataCacheDto dto) => CopyCachedFields(dto, new MapData { Name = dto.mapName });

    private static T CopyCachedFields<T>(object from, T to) where T : class
    {
        StoredFields source = StoredFields.Of(from.GetType()), target = StoredFields.Of(typeof(T));
        // The loop runs over the record's fields even when the map is the source, so other fields
        // of the map are ignored. The null-forgiving operators hold only while each record field
        // has a counterpart of the same name in MapData.
        foreach (StoredField field in StoredFields.Of(typeof(MapDataCacheDto)).All)
            target.Find(field.Name)!.Set(to, source.Find(field.Name)!.Get(from));
        return to;
    }
}

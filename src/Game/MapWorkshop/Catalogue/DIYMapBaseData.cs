namespace Vantrel.Core.Data;

public enum DIYMapDataEnum { None = 0, Prop = 1, Misc = 2, Terrain = 3 }

/// <summary>Something that can be put on a map, as a package brings it. A design only names it, and keeps the values of each copy.</summary>
public abstract class DIYMapBaseData : RecordAsset, IHandleLoadedBundleInfo
{
    /// <summary>Designs name the item by this, so it never changes.</summary>
    public string itemGUID = "";
    public LocalizedName displayName = new();
    public LocalizedName description = new();
    public LocalizedName tag = new();
    public Texture? icon;
    public MapData.RenderPiplineType renderType;

    /// <summary>It never moves, so many of a kind can be drawn at once.</summary>
    public bool isStaticBatching;

    /// <summary>What it fills, for lists and for players who lack it.</summary>
    public Vector3 worldBoundsCenter, worldBoundsSize;

    // For the makers of packages.
    public bool isAllowShaderOverride;
    public AssetProp visualModelFilePath = new();
    public AssetProp prefabFileProp = new();
    public string prefabFilePath = "";
    public ECookedMeshCompression cookedMeshCompression = ECookedMeshCompression.High;
    public bool isGenLOD = true;

    private LoadedBundleInfo? _bundleInfo;

    public string ABName => itemGUID.Replace("-", "") + "_pre";
    public string ABExtension => "mapdiy";

    /// <summary>The bundle of its model.</summary>
    public string ABLoadUri => $"{ABName}.{ABExtension}";

    public virtual void SetLoadedBundleInfo(LoadedBundleInfo info) => _bundleInfo = info;
    public virtual LoadedBundleInfo? GetLoadedBundleInfo() => _bundleInfo;
    public virtual DIYMapDataEnum GetDataType() => DIYMapDataEnum.None;

    /// <summary>The values of an untouched copy.</summary>
    public abstract DIYMapItemComponentJson CreateJson();

    /// <summary>The kind of record that holds the values of a copy. Designs keep its full name.</summary>
    public Type GetJsonType() => CreateJson().GetType();

    public string GetDisplayName() => displayName.GetDisplayName();
}

/// <summary>A house, a rock, a tree.</summary>
[StoredName("DIYMapPropData")]
public sealed class DIYMapPropData : DIYMapBaseData
{
    public override DIYMapDataEnum GetDataType() => DIYMapDataEnum.Prop;
    public override DIYMapItemComponentJson CreateJson() => new DIYMapPropItemComponentJson();
}

[StoredName("DIYMapSkyBoxData")]
public sealed class DIYMapSkyBoxData : DIYMapBaseData
{
    public AssetProp skyBox = new();

    public override DIYMapDataEnum GetDataType() => DIYMapDataEnum.Misc;
    public override DIYMapItemComponentJson CreateJson() => new DIYMapSkyBoxItemComponentJson();
}

/// <summary>Ground that the player shapes, in three layers: what grows on it, what lies low, and cliffs.</summary>
[StoredName("DIYMapTerrainData")]
public sealed class DIYMapTerrainData : DIYMapBaseData
{
    public Vector2 grassTiling = new(15), sandTiling = new(15), cliffTiling = new(15);
    public AssetProp grassTex = new(), grassNormalTex = new(), sandTex = new(), sandNormalTex = new(), cliffTex = new(), cliffNormalTex = new();
    public AssetProp grassRenderer = new(), grassMaterial = new();

    /// <summary>The shapes of brushes: white works fully.</summary>
    public Texture[] brushTextures = [];

    public override DIYMapDataEnum GetDataType() => DIYMapDataEnum.Terrain;
    public override DIYMapItemComponentJson CreateJson() => new DIYMapTerrainItemComponentJson();
}

public enum eMapComponentHolderType { Tag = 0, Airwall = 1, Fog = 2, Light = 3, Sky = 4, IconProp = 5, NavConfig = 6, SpawnVehicle = 7, SubScene = 8 }

/// <summary>Something without a shape of its own: a start point, the light, a wall that nobody sees.</summary>
[StoredName("DIYMapComponentHolderData")]
public sealed class DIYMapComponentHolderData : DIYMapBaseData
{
    public eMapComponentHolderType holderType;

    /// <summary>Stands in the editor where a copy lies.</summary>
    public Texture? holderIcon;

    /// <summary>New copies begin with this tag.</summary>
    public bool isPredefineTag;
    public eTag predefinedTag = eTag.PatorlPoint;

    public bool isTag => holderType == eMapComponentHolderType.Tag;

    public override DIYMapDataEnum GetDataType() => DIYMapDataEnum.Misc;

    public override DIYMapItemComponentJson CreateJson() => holderType switch
    {
        eMapComponentHolderType.Tag => new DIYMapTagItemComponentJson(),
        eMapComponentHolderType.Airwall => new DIYMapAirWallItemComponentJson(),
        eMapComponentHolderType.Fog => new DIYMapFogItemComponentJson(),
        eMapComponentHolderType.Light => new DIYMapLightItemComponentJson(),
        eMapComponentHolderType.Sky => new DIYMapEnvironSkyItemComponentJson(),
        eMapComponentHolderType.IconProp => new DIYMapIconPropItemComponentJson(),
        eMapComponentHolderType.NavConfig => new DIYMapNavConfigItemComponentJson(),
        eMapComponentHolderType.SpawnVehicle => new DIYMapSpawnVehicleItemComponentJson(),
        eMapComponentHolderType.SubScene => new DIYMapSubSceneComponentJson(),
        _ => throw new BadDataException($"'{Name}' is of no known kind")
    };
}

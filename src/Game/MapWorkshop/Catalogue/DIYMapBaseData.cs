namespace Vantrel.Core.Data;

public enum DIYMapDataEnum { None = 0, Prop = 1, Misc = 2, Terrain = 3 }

/// <summary>Definition of an item for player-built maps, from a package. Designs refer to it, and store the values of each copy.</summary>
public abstract class DIYMapBaseData : RecordAsset, IHandleLoadedBundleInfo
{
    /// <summary>Designs refer to the item by this GUID, so it must not change.</summary>
    public string itemGUID = "";
    public LocalizedName displayName = new();
    public LocalizedName description = new();
    public LocalizedName tag = new();
    public Texture? icon;
    public MapData.RenderPiplineType renderType;

    /// <summary>True if copies never move. The game does not use it.</summary>
    public bool isStaticBatching;

    /// <summary>Bounds of the model. Designs store them, too.</summary>
    public Vector3 worldBoundsCenter, worldBoundsSize;

    // Settings for the tools with which authors build packages.
    public bool isAllowShaderOverride;
    public AssetProp visualModelFilePath = new();
    public AssetProp prefabFileProp = new();
    public string prefabFilePath = "";
    public ECookedMeshCompression cookedMeshCompression = ECookedMeshCompression.High;
    public bool isGenLOD = true;

    private LoadedBundleInfo? _bundleInfo;

    public string ABName => itemGUID.Replace("-", "") + "_pre";
    public string ABExtension => "mapdiy";

    /// <summary>Path of the bundle with the item's model.</summary>
    public string ABLoadUri => $"{ABName}.{ABExtension}";

    public virtual void SetLoadedBundleInfo(LoadedBundleInfo info) => _bundleInfo = info;
    public virtual LoadedBundleInfo? GetLoadedBundleInfo() => _bundleInfo;
    public virtual DIYMapDataEnum GetDataType() => DIYMapDataEnum.None;

    /// <summary>Creates the values of a new copy.</summary>
    public abstract DIYMapItemComponentJson CreateJson();

    /// <summary>Type of the record with the values of a copy. Designs store its full name.</summary>
    public Type GetJsonType() => CreateJson().GetType();

    public string GetDisplayName() => displayName.GetDisplayName();
}

/// <summary>An item with a model: a building, a rock, a tree.</summary>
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

/// <summary>Terrain that the player shapes, with three layers: vegetation, low ground and cliffs.</summary>
[StoredName("DIYMapTerrainData")]
public sealed class DIYMapTerrainData : DIYMapBaseData
{
    public Vector2 grassTiling = new(15), sandTiling = new(15), cliffTiling = new(15);
    public AssetProp grassTex = new(), grassNormalTex = new(), sandTex = new(), sandNormalTex = new(), cliffTex = new(), cliffNormalTex = new();
    public AssetProp grassRenderer = new(), grassMaterial = new();

    /// <summary>The shapes of the brushes. A brush has its full effect where the picture is white.</summary>
    public Texture[] brushTextures = [];

    public override DIYMapDataEnum GetDataType() => DIYMapDataEnum.Terrain;
    public override DIYMapItemComponentJson CreateJson() => new DIYMapTerrainItemComponentJson();
}

public enum eMapComponentHolderType { Tag = 0, Airwall = 1, Fog = 2, Light = 3, Sky = 4, IconProp = 5, NavConfig = 6, SpawnVehicle = 7, SubScene = 8 }

/// <summary>An item that the workshop marks by an icon: a start point, a light, an invisible wall.</summary>
[StoredName("DIYMapComponentHolderData")]
public sealed class DIYMapComponentHolderData : DIYMapBaseData
{
    public eMapComponentHolderType holderType;

    /// <summary>Icon that marks a copy in the editor.</summary>
    public Texture? holderIcon;

    /// <summary>Whether new copies begin with the predefined tag.</summary>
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

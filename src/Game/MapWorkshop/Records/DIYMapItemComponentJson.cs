using CustomAttributes;

namespace Vantrel.Core;

public enum eTag : byte { TeamAStartPoint = 0, TeamBStartPoint = 1, PatorlPoint = 2 }

internal static class TagNames
{
    /// <summary>Text key of the point's name, as in the catalogue.</summary>
    public static string GetNameKey(this eTag tag) => tag switch
    {
        eTag.TeamAStartPoint => "map_item_RedStart",
        eTag.TeamBStartPoint => "map_item_BlueStart",
        _ => "map_item_Patrol"
    };
}

public enum SpawnTeamRule { RelativeTeam = 0, AbsoluteTeam = 1 }

/// <summary>
/// Base class for the values of one map item, as designs store them and the inspector shows them.
/// Designs contain the names of these classes and fields, so even odd ones must stay.
/// </summary>
public abstract class DIYMapItemComponentJson
{
    [RuntimeInspectorHidden] public SerializeVector3 position, eulerAngles, localScale;
    [LocalizedLabel("DIY_EnableLOD")] public bool enableLOD = true;

    /// <summary>Adds the component of this type to a scene object.</summary>
    /// <param name="item">The scene object.</param>
    /// <param name="set">Initializes the component before it is registered with the map.</param>
    public abstract DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set = null);

    /// <summary>Reads the values that the JSON contains. Throws <see cref="BadDataException"/> if it is invalid.</summary>
    public virtual void Fill(string json) => RecordJson.Fill(this, json);
}

public sealed class DIYMapPropItemComponentJson : DIYMapItemComponentJson
{
    [LocalizedLabel("DIY_SnapTerrain")] public bool isSnapTerrain;
    [LocalizedLabel("DIY_SnapNormal")] public bool isSnapNormal;

    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapPropItemComponent>(set);
}

public sealed class DIYMapIconPropItemComponentJson : DIYMapItemComponentJson
{
    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapIconPropItemComponent>(set);
}

public sealed class DIYMapAirWallItemComponentJson : DIYMapItemComponentJson
{
    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapAirWallItemComponent>(set);
}

public sealed class DIYMapSkyBoxItemComponentJson : DIYMapItemComponentJson
{
    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapSkyBoxItemComponent>(set);
}

public sealed class DIYMapEnvironSkyItemComponentJson : DIYMapItemComponentJson
{
    [LocalizedLabel("DIY_ProgressMode")] public TimeProgressModeAPI progressMode;
    [LocalizedLabel("DIY_Weather")] public WeatherAPI weather = WeatherAPI.Cloudy1;
    [LocalizedLabel("DIY_Year")] public short years = 2022;
    [LocalizedLabel("DIY_Day")] public short days = 200;
    [LocalizedLabel("DIY_Hour")] public short hours = 14;
    [LocalizedLabel("DIY_Minute")] public short minutes;
    [LocalizedLabel("DIY_Second")] public short seconds;
    [LocalizedLabel("DIY_BottomCloudHeight")] public int bottomCloudsHeight = 2000;
    [LocalizedLabel("DIY_TopCloudHeight")] public int topCloudsHeight = 8000;

    /// <summary>Also reads older designs, which have other names for the clouds' heights.</summary>
    public override void Fill(string json) => base.Fill(json.Replace("\"bottomCloudHeight\"", "\"bottomCloudsHeight\"").Replace("\"topCloudHeight\"", "\"topCloudsHeight\""));

    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapEnvironSkyItemComponent>(set);
}

public sealed class DIYMapFogItemComponentJson : DIYMapItemComponentJson
{
    [LocalizedLabel("DIY_EnableFog")] public bool isEnable = true;
    [LocalizedLabel("DIY_Color")] public Color fogColor = new(185 / 255f, 215 / 255f, 253 / 255f);
    [LocalizedLabel("DIY_Intensity")] public float fogDensity = 0.00125f;

    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapFogItemComponent>(set);
}

public sealed class DIYMapLightItemComponentJson : DIYMapItemComponentJson
{
    [LocalizedLabel("DIY_LightColor")] public Color color = new(233 / 255f, 216 / 255f, 197 / 255f);
    [LocalizedLabel("DIY_LightIntensity")] public float intensity = 3.14f;
    [LocalizedLabel("DIY_AmbientSkyColor")] public Color ambientSkyColor = Color.Clear;
    [LocalizedLabel("DIY_AmbientGroundColor")] public Color ambientGroundColor = Color.Clear;
    [LocalizedLabel("DIY_AmbientEquatorColor")] public Color ambientEquatorColor = Color.Clear;
    [LocalizedLabel("DIY_AmbientLight")] public Color ambientLight = Color.Clear;

    /// <summary>Whether the values were taken from the map's own light.</summary>
    [RuntimeInspectorHidden] public bool isBindSceneLight;

    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapLightItemComponent>(set);
}

public sealed class DIYMapNavConfigItemComponentJson : DIYMapItemComponentJson
{
    public const int MinTileSize = 16, MaxTileSize = 1024;
    public const float MinVoxelSize = 0.01f, MaxVoxelSize = 8;

    [LocalizedLabel("DIY_TileSize"), RuntimeInspectorRange(MinTileSize, MaxTileSize)] public int tileSize = 512;
    [LocalizedLabel("DIY_VoxelSize"), RuntimeInspectorRange(MinVoxelSize, MaxVoxelSize)] public float voxelSize = 2;

    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapNavConfigItemComponent>(set);
}

public sealed class DIYMapSpawnVehicleItemComponentJson : DIYMapItemComponentJson
{
    [LocalizedLabel("DIY_SpawnVehicles")] public List<string> spawnVehicles = [];
    [LocalizedLabel("DIY_TeamRule")] public SpawnTeamRule spawnTeamRule;
    [LocalizedLabel("DIY_RelativeSameTeam")] public bool sameTeam = true;
    [LocalizedLabel("DIY_AbsoluteTeam")] public TeamManager.Team absoluteTeam = TeamManager.Team.none;
    [LocalizedLabel("DIY_KeepWreckage")] public bool isKeepWreckage;
    [LocalizedLabel("DIY_Idle")] public bool isIdle;

    /// <summary>Maximum number of vehicles from this spawner; 0 for no limit.</summary>
    [LocalizedLabel("DIY_MaxCountLimit")] public int maxCntLimit;

    /// <summary>In seconds.</summary>
    [LocalizedLabel("DIY_Interval")] public float interval = 30;

    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapSpawnVehicleItemComponent>(set);
}

public sealed class DIYMapSubSceneComponentJson : DIYMapItemComponentJson
{
    [RuntimeInspectorHidden] public string pickMapDataName = "";

    /// <summary>The map with the stored name, as the inspector shows it.</summary>
    [LocalizedLabel("DIY_Scene"), NotStored] public MapData? pickMapData;

    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapSubSceneComponent>(set);
}

public sealed class DIYMapTagItemComponentJson : DIYMapItemComponentJson
{
    [LocalizedLabel("DIY_Tag")] public eTag tag = eTag.PatorlPoint;
    [LocalizedLabel("DIY_BakeNavPosition")] public bool isBakeNavPosition = true;
    [LocalizedLabel("DIY_SpawnPointTypes")] public List<ESpawnPointType> spawnPointTypes = [ESpawnPointType.OnGround, ESpawnPointType.InAir];

    /// <summary>True once the item has been placed. From then on, the tag does not come from the catalogue.</summary>
    [RuntimeInspectorHidden] public bool isDefined;

    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapTagItemComponent>(set);
}

public sealed class DIYMapTerrainItemComponentJson : DIYMapItemComponentJson
{
    public const float Millimetres = 1000;

    /// <summary>In metres, as entered in the inspector.</summary>
    [LocalizedLabel("DIY_WidthX")] public int widthX = 500;
    [LocalizedLabel("DIY_WidthZ")] public int widthZ = 500;

    /// <summary>Number of grid cells for each metre.</summary>
    [LocalizedLabel("DIY_Density")] public float density = 0.5f;
    [LocalizedLabel("DIY_Texture1Scale")] public float textureUV1Scale = 1;
    [LocalizedLabel("DIY_Texture2Scale")] public float textureUV2Scale = 1;
    [LocalizedLabel("DIY_Texture3Scale")] public float textureUV3Scale = 1;
    [LocalizedLabel("DIY_EnableGrass")] public bool isEnableGrass;

    // Size of the grid as it was built.
    [RuntimeInspectorHidden] public int serializedWidthX, serializedWidthZ;
    [RuntimeInspectorHidden] public float serializedDensitiy;

    /// <summary>Height of each vertex in millimetres, row by row. If it is empty, the ground is level.</summary>
    [RuntimeInspectorHidden] public List<int> heightArray = [];

    public int sizeX => (int)(density * widthX);
    public int sizeZ => (int)(density * widthZ);
    public int serializedSizeX => (int)(serializedDensitiy * serializedWidthX);
    public int serializedSizeZ => (int)(serializedDensitiy * serializedWidthZ);

    /// <summary>Creates the heightmap: the saved one, or a level one of the entered size.</summary>
    public HeightField MakeField()
    {
        if (heightArray.Count == 0)
            (serializedWidthX, serializedWidthZ, serializedDensitiy) = (widthX, widthZ, density);
        float[] heights = new float[(serializedSizeX + 1) * (serializedSizeZ + 1)];
        for (int i = 0; i < heightArray.Count; i++)
            heights[i] = heightArray[i] / Millimetres;
        return new HeightField(serializedSizeX, serializedSizeZ, 1 / serializedDensitiy, heights);
    }

    public override DIYMapItemComponent AddTo(SceneObject item, Action<DIYMapItemComponent>? set) => item.Add<DIYMapTerrainItemComponent>(set);
}

namespace Vantrel.Core;

/// <summary>How demanding a map is.</summary>
public enum MapQuality { Unknown = 0, Low = 1, Middle = 2, High = 3 }

/// <summary>One map in the catalogue: where its scene is and what can be played on it.</summary>
[StoredName("MapData")]
public class MapData : RecordAsset
{
    /// <summary>For maps that name none.</summary>
    public static readonly IReadOnlyList<EMapSupportVehicleType> DefaultVehicles = [EMapSupportVehicleType.Ground, EMapSupportVehicleType.Aero];

    /// <summary>Its key in the catalogue.</summary>
    public string mapName = "";
    public LocalizedName localizedMapName = new();

    /// <summary>From where menus show it.</summary>
    public Vector3 sceneCameraPos;
    public Quaternion sceneCameraRot = Quaternion.Identity;
    public Season mapSeason;

    /// <summary>How far bots see, from 1 to 5.</summary>
    public float botViewScale = 1;
    public List<Mode> supportModes = [];
    public BuildInfo buildInfo = new();
    public MiniMapData? miniMapData;
    public bool isDepth;
    public bool hasCustomDrawDistance;
    public int customDrawDistance = 1000;
    public RenderPiplineType renderPiplineType;
    public string guid = "";
    public uint version;
    public AssetProp streamingThumbnail = new();
    public MapQuality mapQuality;
    public float mobileLodBias = 1;
    public float desktopLodBias = 1;
    public List<EMapSupportVehicleType> mapSupportVehicleTypes = [];

    public virtual string GetMapName() => mapName;

    /// <summary>Puts the map up in place of the scene that is there, or beside it. False if it cannot be loaded; the log says why.</summary>
    public virtual Task<bool> AsyncLoadScene(LoadMode sceneMode, Action<float>? onProgress = null) =>
        SceneAssetLoader.LoadSceneAsync(buildInfo.assetBundleName, sceneMode, onProgress);

    public enum Mode { InfiniteMode = 0, HostRandom = 4, PlayField = 5, Garage = 6, VehicleDIY = 7 }

    public enum Season { Spring = 0, Summer = 1, Autumn = 2, Winter = 3, None = 4, Universal = 5 }

    public enum RenderPiplineType { BuiltIn = 0, KVPN = 1, RPN = 2 }

    public sealed class BuildInfo
    {
        /// <summary>The scene is part of the game itself.</summary>
        public bool isBuiltIn;
        public string sceneName = "";
        public string assetBundleName = "";
    }
}

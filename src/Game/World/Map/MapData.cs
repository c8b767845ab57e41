namespace Vantrel.Core;

/// <summary>How demanding a map is.</summary>
public enum MapQuality { Unknown = 0, Low = 1, Middle = 2, High = 3 }

/// <summary>One map in the catalogue: where its scene is and what can be played on it.</summary>
[StoredName("MapData")]
[LuaApi]
public class MapData : RecordAsset, IHandleLoadedBundleInfo
{
    /// <summary>The kinds of vehicles for maps that name none.</summary>
    public static readonly IReadOnlyList<EMapSupportVehicleType> DefaultVehicles = [EMapSupportVehicleType.Ground, EMapSupportVehicleType.Aero];

    /// <summary>Its key in the catalogue.</summary>
    public string mapName = "";
    public LocalizedName localizedMapName = new();

    /// <summary>Position from which cameras first show the map.</summary>
    public Vector3 sceneCameraPos;
    public Quaternion sceneCameraRot = Quaternion.Identity;
    public Season mapSeason;

    /// <summary>How far bots should see, from 1 to 5. Has no effect.</summary>
    public float botViewScale = 1;
    public List<Mode> supportModes = [];
    [NotForLua]
    public BuildInfo buildInfo = new();

    /// <summary>The minimap. Some maps have it only while they are loaded.</summary>
    public MiniMapData? miniMapData;
    public bool isDepth;
    public bool hasCustomDrawDistance;
    public int customDrawDistance = 1000;
    public RenderPiplineType renderPiplineType;
    public string guid = "";
    public uint version;
    public AssetProp streamingThumbnail = new();
    public MapQuality mapQuality;

    /// <summary>Whether the map is meant for practice. Most lists of maps put it last.</summary>
    public bool isForPractice;
    public float mobileLodBias = 1;
    public float desktopLodBias = 1;
    public List<EMapSupportVehicleType> mapSupportVehicleTypes = [];

    private LoadedBundleInfo? _bundleInfo;

    /// <summary>The package file from which to load the minimap; empty if there is none.</summary>
    [NotForLua]
    public string SourceBundleName { get; set; } = "";

    public virtual Vector3 GetSceneCameraPos => sceneCameraPos;
    public virtual Quaternion GetSceneCameraRot => sceneCameraRot;

    [NotForLua]
    public virtual void SetLoadedBundleInfo(LoadedBundleInfo info) => _bundleInfo = info;
    [NotForLua]
    public virtual LoadedBundleInfo? GetLoadedBundleInfo() => _bundleInfo;

    public virtual List<Mode> GetSupportModes() => supportModes;
    public virtual string GetMapName() => mapName;

    /// <summary>The name for players, with a note on how demanding the map is if this is known.</summary>
    public virtual string GetDisplayName()
    {
        string name = localizedMapName.GetDisplayName();
        return GeQualityName() + (name.Length > 0 ? name : mapName);
    }

    public virtual RenderPiplineType GetRenderPiplineType() => renderPiplineType;
    public virtual Season GetMapSeason() => mapSeason;
    public virtual string GetUUID() => mapName;
    public virtual string GetGuid() => guid.Length > 0 ? guid : buildInfo.sceneName;
    public uint GetVersion() => version;

    public virtual IReadOnlyList<EMapSupportVehicleType> GetMapSupportVehicleTypes() =>
        mapSupportVehicleTypes.Count > 0 ? mapSupportVehicleTypes : DefaultVehicles;

    /// <summary>The note on how demanding the map is; empty if this is unknown.</summary>
    public string GeQualityName() => mapQuality == MapQuality.Unknown ? "" : $"[{LocalizationManager.Get($"{mapQuality}Quality")}] ";

    /// <summary>Puts the map up in place of the scene that is there, or beside it. Returns false or throws if it cannot be loaded.</summary>
    [NotForLua]
    public virtual Task<bool> AsyncLoadScene(LoadMode sceneMode, Action<float>? onProgress = null) =>
        SceneAssetLoader.LoadSceneAsync(buildInfo.sceneName, buildInfo.isBuiltIn ? null : buildInfo.assetBundleName, sceneMode, onProgress);

    /// <summary>The objects of its scene before activation, for callers that use only some. Returns null or throws if they cannot be read.</summary>
    [NotForLua]
    public virtual Task<SceneObject?> ReadSceneAsync() => SceneAssetLoader.ReadSceneAsync(buildInfo.sceneName, buildInfo.isBuiltIn ? null : buildInfo.assetBundleName);

    /// <summary>Whether effects can use the picture behind them, as the player's graphics settings allow.</summary>
    public bool isOpaque => RPNQualityManager.IsValid && RPNQualityManager.Instance.GetOpaque();

    public enum Mode { InfiniteMode = 0, HostRandom = 4, PlayField = 5, Garage = 6, VehicleDIY = 7 }

    [LuaApi]
    public enum Season { Spring = 0, Summer = 1, Autumn = 2, Winter = 3, None = 4, Universal = 5 }

    public enum RenderPiplineType { BuiltIn = 0, KVPN = 1, RPN = 2 }

    public sealed class BuildInfo
    {
        /// <summary>Whether the scene is part of the game itself.</summary>
        public bool isBuiltIn;
        public string sceneName = "";
        public string assetBundleName = "";
    }
}

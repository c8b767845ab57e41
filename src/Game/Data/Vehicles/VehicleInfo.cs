namespace Vantrel.Core;

/// <summary>
/// One unit in the catalogue: a ground vehicle, ship, aircraft, soldier or soldier's weapon. It has the data for lists, the garage and the
/// set-up of battles. Other records, such as <see cref="VehicleTextData"/>, describe how it moves and shoots.
/// </summary>
[StoredName("VehicleInfo")]
[LuaApi]
public partial class VehicleInfo : RecordAsset, IHandleLoadedBundleInfo
{
    /// <summary>An <see cref="extraRepairCost"/> that makes repairs free.</summary>
    [NotForLua] public const int FreeRepairs = -1;

    /// <summary>The name for players whose language has none in <see cref="localizedNames"/>. If it is empty, they see <see cref="vehicleName"/>.</summary>
    public string defaultName = "";
    public List<ItemLocalizedName> localizedNames = [];
    public LocalizedName localizedDescription = new();

    /// <summary>The name in the restricted edition.</summary>
    public string safeName = "";
    public int rank = 1;
    public bool isArtillery;
    public bool isAA;

    /// <summary>False for a rarity, which the tech tree shows in a column of its own. It can be driven all the same.</summary>
    public bool isUnlock = true;

    /// <summary>Whether the vehicle's modules can be damaged one by one.</summary>
    public bool isModuleReady;

    /// <summary>Whether the game may choose the vehicle for bots.</summary>
    public bool isBotDirveable = true;

    /// <summary>-1 if the year is unknown.</summary>
    public int vehicleProduceYear = -1;
    public Texture? thumbnail;

    /// <summary>The picture in lists, loaded when it is shown.</summary>
    public AssetProp streamingThumnail = new();
    public NationType nationType = NationType.NONE;

    /// <summary>Whether the vehicle is left out of the restricted edition.</summary>
    public bool isOversea;

    /// <summary>Added to the repair cost of its rank. -1 makes repairs free.</summary>
    public int extraRepairCost;

    /// <summary>Its key in the catalogue.</summary>
    public string vehicleName = "Default";
    public Type type;
    public string assetGuid = "";

    /// <summary>Identifies the set of content with which the vehicle was built.</summary>
    public string internalIdentifier = "";
    public int vehicleInfoVersion;
    public ELodType lodType;
    public ModelStats modelStats = new();
    [NotForLua]
    public string cookedDirectory = "";
    public uint version;
    public ESpawnPointType preferSpawnPoint;
    public bool forbidCustomize;

    /// <summary>Whether the vehicle costs more or less than others of its rank, where vehicles are bought with supply points.</summary>
    public bool isSPCostOverride;
    public float spCostCoefficient = 1;

    [LuaApi(Name = "VehicleType")]
    public enum Type { Ground = 0, Aviation = 1, Army = 2, ArmyWeapon = 3 }

    public enum ELodType { Default = 0, InstaLod = 1 }

    /// <summary>Size of the model, measured when it was built.</summary>
    public sealed class ModelStats
    {
        public bool isCollected;
        public int triangleCount;
        public long meshSizeKB;
        public long textureSizeKB;
    }
}

/// <summary>A crew member as a separate unit.</summary>
[StoredName("CrewVehicleInfo")]
public sealed class CrewVehicleInfo : VehicleInfo
{
    public string crewGuid = "";
}

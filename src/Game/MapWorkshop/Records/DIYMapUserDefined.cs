namespace Vantrel.Core.Data;

/// <summary>A map that a player has built: things from the catalogue with their values, and a few settings for the whole.</summary>
[LuaApi(CanCreate = true, IsCopied = true)]
public sealed class DIYMapUserDefined
{
    /// <summary>Can be empty, for example in a new map.</summary>
    public string guid = "";
    public string definedName = "";
    public MapData.Season season;
    public List<Rule> rules = [];

    /// <summary>Information about each kind of item on the map, for players who do not have it.</summary>
    public List<MapItemExtraInfo> extraInfos = [];

    [NotForLua]
    public List<DIYMapFolder> folders = [];
    public DIYMapSceneInfo sceneInfo = new();

    public DIYMapUserDefined GetDeepCopied() => IOHelper.DeepCopyByJson(this);

    /// <summary>One object on the map.</summary>
    [LuaApi(Name = "DIYMapRule", CanCreate = true)]
    public sealed class Rule
    {
        public string ruleGuid = "";
        public string itemGuid = "";

        /// <summary>The object's values, as JSON of the item's kind of record.</summary>
        public string itemJson = "";
    }
}

[LuaApi(CanCreate = true)]
public sealed class MapItemExtraInfo
{
    public string itemGuid = "";
    public string itemName = "";
    public SerializeVector3 boundsSize, boundsCenter;

    /// <summary>The full name of its kind of record.</summary>
    public string jsonType = "";
}

/// <summary>A folder in the editor's list of items.</summary>
public sealed class DIYMapFolder
{
    public string folderGuid = "";
    public string folderName = "";
    public bool isExpanded = true;
    public List<string> memberRuleGuids = [];

    public DIYMapFolder() { }

    public DIYMapFolder(string name) => (folderName, folderGuid) = (name, Guid.NewGuid().ToString("n"));

    public DIYMapFolder DeepCopy()
    {
        var copy = (DIYMapFolder)MemberwiseClone();
        copy.memberRuleGuids = [.. memberRuleGuids];
        return copy;
    }
}

[LuaApi(CanCreate = true)]
public sealed class DIYMapSceneInfo
{
    /// <summary>Position from which cameras first show the map.</summary>
    public SerializeVector3 sceneCameraPos;
    public SerializeVector4 sceneCameraRot = SerializeVector4.Identity;
    public bool isOceanEnabled;
    public float oceanHeight;
    public List<EMapSupportVehicleType> mapSupportVehicleTypes = [EMapSupportVehicleType.Ground, EMapSupportVehicleType.Aero];

    public DIYMapSceneInfo DeepCopy()
    {
        var copy = (DIYMapSceneInfo)MemberwiseClone();
        copy.mapSupportVehicleTypes = [.. mapSupportVehicleTypes];
        return copy;
    }
}

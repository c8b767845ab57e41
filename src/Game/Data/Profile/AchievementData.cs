namespace Vantrel.Core;

/// <summary>The player's progress. Names and order of the fields are those of the file.</summary>
public sealed partial class AchievementData
{
    private const int CoinsAtStart = 50000;

    /// <summary>The build that created this file, and its version.</summary>
    public string guid = "";
    public string version = "";
    public int coin = CoinsAtStart;
    public int gold;
    public List<VehicleCamoData> camoDataList = [];

    /// <summary>The newest lives, the oldest first. Their hits are summed up.</summary>
    public List<BattleResult> battleResultData_v2 = [];
    public List<EquipmentStorageData> equipmentStorageDataList_v2 = [];
    public List<VehicleExp> vehicleExpList_v2 = [];
    public List<VehicleDecalPlacementData> vehicleDecalPlacementDataList_v4 = [];
    public List<VehicleCommanderData> vehicleCommanderDataList = [];
    public List<CommanderState> commanderStateList = [];

    /// <summary>Whether the player says that he follows the game on these platforms.</summary>
    public bool isBiliFollower;
    public bool isMPFollower;
    public List<ClientUserVehicleQueue> matchQueues = [];
    public List<VehicleGunMarkData> vehicleGunMarkDataList = [];

    /// <summary>In seconds.</summary>
    public double totalPlayTime;
    public int winCount;
    public int currentWinStreak;
    public int maxWinStreak;

    /// <summary>Number of days on which the game was started, and the date of the last one.</summary>
    public int loginDays;
    public string lastLoginDate = "";
}

/// <summary>The commander of a vehicle.</summary>
public sealed class VehicleCommanderData
{
    public string vehicleGuid = "";
    public string commanderCrewGuid = "";
}

/// <summary>The player's progress with a crew member.</summary>
public sealed class CommanderState
{
    public const int NoSkin = -1;

    public string crewGuid = "";
    public float friendship;
    public int skinIndex = NoSkin;

    /// <summary>The chosen skills. Key: number of the upgrade; value: index of the skill.</summary>
    [Stored] public IntIntDictionary skillPickMap = new();
}

/// <summary>Experience earned with one vehicle.</summary>
public sealed class VehicleExp
{
    public string vehicleGuid = "";
    public int exp;
}

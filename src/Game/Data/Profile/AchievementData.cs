namespace Vantrel.Core;

/// <summary>
/// What the player has achieved and earned. The names and their order are those of the file.
/// </summary>
public sealed partial class AchievementData
{
    private const int CoinsAtStart = 50000;

    /// <summary>The build that began this file, and its version.</summary>
    public string guid = "";
    public string version = "";
    public int coin = CoinsAtStart;
    public int gold;
    public List<VehicleCamoData> camoDataList = [];

    /// <summary>The newest lives, oldest first, with one sum in place of their hits.</summary>
    public List<BattleResult> battleResultData_v2 = [];
    public List<EquipmentStorageData> equipmentStorageDataList_v2 = [];
    public List<VehicleExp> vehicleExpList_v2 = [];
    public List<VehicleDecalPlacementData> vehicleDecalPlacementDataList_v4 = [];
    public List<VehicleCommanderData> vehicleCommanderDataList = [];
    public List<CommanderState> commanderStateList = [];

    /// <summary>The player says that he follows the game there.</summary>
    public bool isBiliFollower;
    public bool isMPFollower;
    public List<ClientUserVehicleQueue> matchQueues = [];
    public List<VehicleGunMarkData> vehicleGunMarkDataList = [];

    /// <summary>In seconds.</summary>
    public double totalPlayTime;
    public int winCount;
    public int currentWinStreak;
    public int maxWinStreak;

    /// <summary>Days on which the game was started, and the last of them.</summary>
    public int loginDays;
    public string lastLoginDate = "";
}

/// <summary>Who commands a vehicle.</summary>
public sealed class VehicleCommanderData
{
    public string vehicleGuid = "";
    public string commanderCrewGuid = "";
}

/// <summary>How far a crew member has come with the player.</summary>
public sealed class CommanderState
{
    public const int NoSkin = -1;

    public string crewGuid = "";
    public float friendship;
    public int skinIndex = NoSkin;

    /// <summary>The skill chosen at each upgrade.</summary>
    [Stored] public IntIntDictionary skillPickMap = new();
}

/// <summary>Experience gathered with one vehicle.</summary>
public sealed class VehicleExp
{
    public string vehicleGuid = "";
    public int exp;
}

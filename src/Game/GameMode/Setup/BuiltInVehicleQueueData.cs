namespace Vantrel.Core;

public enum UserVehicleQueueType { Match = 0, Lobby = 1 }

/// <summary>A vehicle queue from a package. Players cannot change it.</summary>
[StoredName("BuiltInVehicleQueueData")]
public sealed class BuiltInVehicleQueueData : ToolBarScriptableObject
{
    public const string ABExtension = "vehiclequeue";

    public string guid = "";
    public UserVehicleQueueType vehicleQueueType = UserVehicleQueueType.Lobby;
    public LocalizedName queueName = new();
    public List<BuiltInVehicleQueueVehicle> vehicleGuids = [];
}

public sealed class BuiltInVehicleQueueVehicle
{
    public string vehicleGuid = "";

    /// <summary>A note by the author, which players do not see.</summary>
    public string comment = "";
}

namespace Vantrel.Tests;

/// <summary>The state of a player and of their game.</summary>
public sealed class PlayerReport
{
    public bool IsInGarage, IsInLobby, IsInBattle, IsObserving, IsResulted, IsHost, IsDriving;
    public uint Room, Self;
    public int Players, Threads;

    /// <summary>Scores of red and blue.</summary>
    public string Score = "";

    /// <summary>The player's last result: victory, kills and damage. Empty until there is a result.</summary>
    public string Result = "";

    /// <summary>Totals of the battles in the player's own profile.</summary>
    public int Kills, Damage;

    /// <summary>Players in the team list, with kills and damage.</summary>
    public Dictionary<string, string> Teams = [];

    /// <summary>Notices and questions that the game has shown.</summary>
    public List<string> Notices = [];

    /// <summary>Zones by name, with the side that holds each.</summary>
    public List<string> Zones = [];

    /// <summary>The battle's clock, in seconds.</summary>
    public double Time;

    /// <summary>Time of the report, in seconds since 1970, for comparisons between games on one machine.</summary>
    public double At;

    /// <summary>Milliseconds per frame, on average since the last report, that were spent on messages and on synchronizing vehicles.</summary>
    public double NetworkWork;
    public List<VehicleReport> Vehicles = [];
    public List<string> Errors = [];
}

public sealed class VehicleReport
{
    public uint Id, Player;
    public string Guid = "";
    public bool IsAlive, IsDrivenHere;
    public int Hp;

    /// <summary>Damaged modules, with their state.</summary>
    public string Modules = "";
    public float X, Y, Z, Speed;
}

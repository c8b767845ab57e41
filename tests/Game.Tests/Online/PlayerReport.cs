namespace Vantrel.Tests;

/// <summary>What one player of several sees, as tests compare it.</summary>
public sealed class PlayerReport
{
    public bool IsInGarage, IsInLobby, IsInBattle, IsObserving, IsResulted, IsHost, IsDriving;
    public uint Room, Self;
    public int Players, Threads;

    /// <summary>Red, blue.</summary>
    public string Score = "";

    /// <summary>As the last battle ended for them: whether they won, their kills and their damage. Empty until there is a result.</summary>
    public string Result = "";

    /// <summary>Of all their battles, as their own profile has it.</summary>
    public int Kills, Damage;

    /// <summary>Who is in the list of the teams, with kills and damage.</summary>
    public Dictionary<string, string> Teams = [];

    /// <summary>All that the game has told or asked the player since its start.</summary>
    public List<string> Notices = [];

    /// <summary>By name, with the side that holds it.</summary>
    public List<string> Zones = [];

    /// <summary>The battle's clock.</summary>
    public double Time;

    /// <summary>When it was so, in seconds since 1970: games on one machine can be compared by it.</summary>
    public double At;

    /// <summary>Milliseconds of each frame since the last report that went into messages and others' vehicles.</summary>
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

    /// <summary>Those that are not whole, with their state.</summary>
    public string Modules = "";
    public float X, Y, Z, Speed;
}

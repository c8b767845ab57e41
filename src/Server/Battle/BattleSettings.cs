using Network.Common;

namespace Vantrel.Server;

/// <summary>The section "Battle" of the settings. Times are in seconds, unless the name has another unit.</summary>
public sealed class BattleSettings
{
    /// <summary>UDP port; 0 for any free one.</summary>
    public ushort Port { get; set; } = 9002;

    /// <summary>Host name or address for players. Empty for the lobby's host, or the address from which this server reaches the lobby.</summary>
    public string PublicHost { get; set; } = "";

    /// <summary>Port for players, if it differs from <see cref="Port"/>, for example behind a router.</summary>
    public ushort PublicPort { get; set; }
    public Region Region { get; set; } = Region.RegionOther;

    public int MostPlayersInRoom { get; set; } = 30;
    public double EmptyRoomLife { get; set; } = 120;

    /// <summary>Without a heartbeat for this long, a game passes its authority over hits and bots to others that respond.</summary>
    public double SilencePatience { get; set; } = 3;
    public double BotReturn { get; set; } = 15;

    /// <summary>Timeout for a game's list of spawn points, after which another game is asked as well.</summary>
    public double PlacesPatience { get; set; } = 15;

    /// <summary>How long a hit counts for the kill, if the logic host names no killer.</summary>
    public double KillMemory { get; set; } = 30;

    /// <summary>Interval for repeating poses, drive and aim, since messages about them may get lost.</summary>
    public double RepeatInterval { get; set; } = 1;

    /// <summary>Rate limit for a player's chat messages and calls, and the seconds whose quota may be used at once.</summary>
    public double ChatsPerSecond { get; set; } = 2;
    public double ChatBurstSeconds { get; set; } = 5;

    public int TotalWarKills { get; set; } = 50;
    public double TotalWarTime { get; set; } = 15 * 60;
    public double EndlessTime { get; set; } = 99 * 60;
    public double StandardWarTime { get; set; } = 10 * 60;
    public int StandardWarBotLives { get; set; } = 3;

    /// <summary>How long a match waits for players to enter, before it can count a side as beaten.</summary>
    public double StandardWarGathering { get; set; } = 60;
    public int LatecomerVehicles { get; set; } = 5;
    public int CaptureZonePoints { get; set; } = 600;

    /// <summary>How long recordings of reported battles are kept at most.</summary>
    public double RecordingDays { get; set; } = 30;
    public long MostRecordingMegabytes { get; set; } = 256;

    /// <summary>
    /// Disk quota of finished recordings. Large and old ones are deleted first, so that nobody can push out the others with large ones.
    /// </summary>
    public long RecordingMegabytes { get; set; } = 8192;

    /// <summary>Megabytes that recordings leave free on the disk.</summary>
    public long RoomToLeave { get; set; } = 512;

    /// <summary>
    /// Rate limit of a connection in messages and bytes a second, and the number of seconds whose quota may be used at once. One game may drive
    /// all bots of a room, and messages beyond the limit are lost for the battle. The unreliable messages of a whole room together have the same
    /// limit.
    /// </summary>
    public double MessagesPerSecond { get; set; } = 3000;
    public double BytesPerSecond { get; set; } = 1 << 20;
    public double BurstSeconds { get; set; } = 5;

    /// <summary>
    /// Reliable datagrams in a second for the reports of all players in a room. Fourteen Gepards, tanks with fast anti-aircraft guns, need 180 in
    /// battle, and a connection with a round trip of 50 ms carries some 360 of full length.
    /// </summary>
    public double ReportsPerSecond { get; set; } = 300;

    /// <summary>
    /// Shots of one vehicle that others see, as each costs their games some work. A fast anti-aircraft gun such as the Gepard's fires 20. Shots
    /// beyond the limit still hit.
    /// </summary>
    public double ShotsPerSecond { get; set; } = 200;

    /// <summary>How long a connection may last without a ticket for a room.</summary>
    public double JoinPatience { get; set; } = 60;

    /// <summary>Connections from one address, which all players behind a router share. 0 for any number.</summary>
    public int ConnectionsPerAddress { get; set; } = 64;
}

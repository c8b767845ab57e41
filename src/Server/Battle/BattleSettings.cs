using Network.Common;

namespace Vantrel.Server;

/// <summary>The section "Battle" of the settings. Times are in seconds.</summary>
public sealed class BattleSettings
{
    /// <summary>UDP. 0 for any free one.</summary>
    public ushort Port { get; set; } = 9002;

    /// <summary>Where players reach this server. Empty for the lobby's host, or the address from which it reaches the lobby.</summary>
    public string PublicHost { get; set; } = "";

    /// <summary>Only if it differs from <see cref="Port"/>, behind a router say.</summary>
    public ushort PublicPort { get; set; }
    public Region Region { get; set; } = Region.RegionOther;

    public int MostPlayersInRoom { get; set; } = 30;
    public double EmptyRoomLife { get; set; } = 120;

    /// <summary>Without a heartbeat for so long, a game decides nothing more for others.</summary>
    public double SilencePatience { get; set; } = 3;
    public double BotReturn { get; set; } = 15;

    /// <summary>How long a game may take to say where vehicles enter, before another one is asked as well.</summary>
    public double PlacesPatience { get; set; } = 15;

    /// <summary>How long a hit counts for the kill, if the logic host names nobody.</summary>
    public double KillMemory { get; set; } = 30;

    /// <summary>Poses, drive and aim travel once and only when they change; this often they are said again.</summary>
    public double RepeatInterval { get; set; } = 1;

    /// <summary>What one player may say and call on average, and for how many seconds they may save that up.</summary>
    public double ChatsPerSecond { get; set; } = 2;
    public double ChatBurstSeconds { get; set; } = 5;

    public int TotalWarKills { get; set; } = 50;
    public double TotalWarTime { get; set; } = 15 * 60;
    public double EndlessTime { get; set; } = 99 * 60;
    public double StandardWarTime { get; set; } = 10 * 60;
    public int StandardWarBotLives { get; set; } = 3;

    /// <summary>How long a match waits for those who are still loading before it counts a side as beaten.</summary>
    public double StandardWarGathering { get; set; } = 60;
    public int LatecomerVehicles { get; set; } = 5;
    public int CaptureZonePoints { get; set; } = 600;

    /// <summary>Recordings of reported battles are kept so long.</summary>
    public double RecordingDays { get; set; } = 30;
    public long MostRecordingMegabytes { get; set; } = 256;

    /// <summary>Those of all battles together. The largest give way first, since anybody can make one and be reported in it, but each has some days.</summary>
    public long RecordingMegabytes { get; set; } = 8192;

    /// <summary>Megabytes on the disk that recordings leave to others.</summary>
    public long RoomToLeave { get; set; } = 512;

    /// <summary>
    /// What a connection may send on average, and for how many seconds it may save that up. One game may drive all bots of a room, and
    /// what is refused here is lost for the battle. A whole room may send as many messages that its people may miss.
    /// </summary>
    public double MessagesPerSecond { get; set; } = 3000;
    public double BytesPerSecond { get; set; } = 1 << 20;
    public double BurstSeconds { get; set; } = 5;

    /// <summary>
    /// How many datagrams a room may send that all its people must get. Fourteen Gepards at war come to 180, and a line on which answers take
    /// 50 ms carries some 360.
    /// </summary>
    public double ReportsPerSecond { get; set; } = 300;

    /// <summary>Of one vehicle, as others see them: each costs all their games some work. A Gepard's gun fires 20. What is beyond that still hits.</summary>
    public double ShotsPerSecond { get; set; } = 200;

    /// <summary>How long a connection may last without a ticket for a room.</summary>
    public double JoinPatience { get; set; } = 60;

    /// <summary>All players behind one router share an address. 0 for any number.</summary>
    public int ConnectionsPerAddress { get; set; } = 64;
}

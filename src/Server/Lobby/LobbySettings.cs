namespace Vantrel.Server;

/// <summary>The section "Lobby" of the settings. Times are in seconds, unless the name has another unit.</summary>
public sealed class LobbySettings
{
    /// <summary>UDP port; 0 for any free one.</summary>
    public ushort Port { get; set; } = DefaultPorts.Lobby;

    public int MostPlayersInRoom { get; set; } = 30;
    public int RoomsPerPlayer { get; set; } = 3;

    /// <summary>Limit for each address: guests can change their device ID at any time, but hardly their address. Enough for a school.</summary>
    public int RoomsPerAddress { get; set; } = 32;

    /// <summary>Megabytes of designs and maps for each player.</summary>
    public int DesignMegabytesPerPlayer { get; set; } = MessageBounds.DESIGN_MEGABYTES;

    /// <summary>
    /// Megabytes of designs and maps for each address. Null for 256, or for a quarter of what the others leave free if that is less.
    /// </summary>
    public int? DesignMegabytesPerAddress { get; set; }

    /// <summary>
    /// Megabytes of designs and maps for all players together. They are kept in memory, of which many rented machines have little.
    /// </summary>
    public int DesignMegabytes { get; set; } = (int)Math.Min(2048, GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / 4 >> 20);

    /// <summary>Minutes for which all players of one address may reserve slots in a room before they enter it: thirty friends ten minutes each.</summary>
    public double WaitingMinutesPerAddress { get; set; } = 300;

    /// <summary>Timeout for a battle server to open a room.</summary>
    public double RoomPatience { get; set; } = 5;

    public int MatchPlayers { get; set; } = 10;

    /// <summary>Wait for a full match, before bots take the free slots. It is longer while games are still asked what they have.</summary>
    public double MatchPatience { get; set; } = 20;

    /// <summary>Timeout for games to say whether they have what a match needs.</summary>
    public double MatchAnswerPatience { get; set; } = 5;
    public int MatchVehicles { get; set; } = 5;

    public int ChatLines { get; set; } = 50;

    /// <summary>Shortest time between two lines of one player.</summary>
    public double ChatInterval { get; set; } = 1;

    public double CountInterval { get; set; } = 5;

    /// <summary>Lead in votes that decides a review.</summary>
    public int ReviewLead { get; set; } = 5;

    /// <summary>Minimum age in days of a player's account for votes: otherwise players could create new accounts just to vote.</summary>
    public double ReviewAccountDays { get; set; } = 7;

    /// <summary>Length of a ban by votes. A few patient players can win any vote, so moderators decide about longer bans.</summary>
    public double ReviewBanDays { get; set; } = 1;

    /// <summary>Length of a ban by a moderator.</summary>
    public double ModeratorBanDays { get; set; } = 365;

    /// <summary>
    /// Rate limit of a connection in messages and bytes a second, and the number of seconds whose quota may be used at once, as the upload of a
    /// design does.
    /// </summary>
    public double MessagesPerSecond { get; set; } = 60;
    public double BytesPerSecond { get; set; } = 2 << 20;
    public double BurstSeconds { get; set; } = 10;

    /// <summary>Timeout for the login on a connection.</summary>
    public double LoginPatience { get; set; } = 60;

    /// <summary>Connections from one address, which all players behind a router share. 0 for any number.</summary>
    public int ConnectionsPerAddress { get; set; } = 64;

    /// <summary>Start of the maintenance, such as 2030-05-01T22:00Z. Read again while the server runs.</summary>
    public DateTimeOffset? MaintenanceStart { get; set; }
    public DateTimeOffset? MaintenanceEnd { get; set; }
    public string MaintenanceText { get; set; } = "";

    /// <summary>Duration in minutes that players are told when the server stops, or a maintenance has no end yet.</summary>
    public double RestartMinutes { get; set; } = 10;
}

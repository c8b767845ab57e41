namespace Vantrel.Server;

/// <summary>The section "Lobby" of the settings. Times are in seconds.</summary>
public sealed class LobbySettings
{
    /// <summary>UDP. 0 for any free one.</summary>
    public ushort Port { get; set; } = DefaultPorts.Lobby;

    public int MostPlayersInRoom { get; set; } = 30;
    public int RoomsPerPlayer { get; set; } = 3;

    /// <summary>Guests can take new names at any time, but not a new address. A school behind one has enough with these.</summary>
    public int RoomsPerAddress { get; set; } = 32;

    /// <summary>Megabytes of designs and maps that a player's rooms may hold.</summary>
    public int DesignMegabytesPerPlayer { get; set; } = MessageBounds.DESIGN_MEGABYTES;

    /// <summary>Null for 256, or less where that is more than a quarter of what others leave.</summary>
    public int? DesignMegabytesPerAddress { get; set; }

    /// <summary>Those of all players together. They lie in memory, of which many rented machines have little.</summary>
    public int DesignMegabytes { get; set; } = (int)Math.Min(2048, GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / 4 >> 20);

    /// <summary>For how long all players of one address may keep places in a room before they enter it: thirty friends ten minutes each.</summary>
    public double WaitingMinutesPerAddress { get; set; } = 300;

    /// <summary>How long a battle server may take to open a room.</summary>
    public double RoomPatience { get; set; } = 5;

    public int MatchPlayers { get; set; } = 10;

    /// <summary>The longest that anybody waits for a full match before bots take the free places.</summary>
    public double MatchPatience { get; set; } = 20;

    /// <summary>How long games may take to say whether they have what a match needs.</summary>
    public double MatchAnswerPatience { get; set; } = 5;
    public int MatchVehicles { get; set; } = 5;

    public int ChatLines { get; set; } = 50;

    /// <summary>Between two lines of one player.</summary>
    public double ChatInterval { get; set; } = 1;

    public double CountInterval { get; set; } = 5;

    /// <summary>By how many votes one side of a review must lead.</summary>
    public int ReviewLead { get; set; } = 5;

    /// <summary>How old an account must be to vote: otherwise one player with five new ones could ban anybody.</summary>
    public double ReviewAccountDays { get; set; } = 7;

    /// <summary>Of a ban by votes. A few patient players can win any, so moderators decide about longer ones.</summary>
    public double ReviewBanDays { get; set; } = 1;

    /// <summary>Of a ban by a moderator.</summary>
    public double ModeratorBanDays { get; set; } = 365;

    /// <summary>What a connection may send on average, and for how many seconds it may save that up: a design comes in one go.</summary>
    public double MessagesPerSecond { get; set; } = 60;
    public double BytesPerSecond { get; set; } = 2 << 20;
    public double BurstSeconds { get; set; } = 10;

    /// <summary>How long a connection may last without a login.</summary>
    public double LoginPatience { get; set; } = 60;

    /// <summary>All players behind one router share an address. 0 for any number.</summary>
    public int ConnectionsPerAddress { get; set; } = 64;

    /// <summary>When the server is closed to players, such as 2030-05-01T22:00Z. Read again while it runs.</summary>
    public DateTimeOffset? MaintenanceStart { get; set; }
    public DateTimeOffset? MaintenanceEnd { get; set; }
    public string MaintenanceText { get; set; } = "";

    /// <summary>What players are told about the length of a stop that nobody has announced.</summary>
    public double RestartMinutes { get; set; } = 10;
}

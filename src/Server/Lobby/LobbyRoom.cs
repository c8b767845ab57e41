using System.Security.Cryptography;
using System.Text;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <param name="Creator">Null if the lobby created it.</param>
/// <param name="WaitingMinutes">See <see cref="LobbySettings.WaitingMinutesPerAddress"/>.</param>
internal sealed record LobbyRoom(uint Uid, OneRoom Content, string Password, LobbyUser? Creator, BattleNode Node, TimeProvider Time, double WaitingMinutes)
{
    /// <summary>How long a slot is reserved for a player who loads the map.</summary>
    private static readonly TimeSpan ReservationTime = TimeSpan.FromMinutes(1);

    private readonly KeyedRateLimiter<ulong> _passwordLimiter = new(Time, burst: 5, TimeSpan.FromSeconds(10));

    /// <summary>Slots reserved for players who were sent to the room, the oldest first.</summary>
    private readonly List<SlotReservation> _reservations = [];

    /// <summary>Seconds for which each subnet may reserve slots in vain. When a player arrives, the seconds are given back.</summary>
    private readonly KeyedRateLimiter<ulong> _reservationLimiter = new(Time, 60 * WaitingMinutes, TimeSpan.FromSeconds(1));
    private uint _arrived;
    private bool _hadOthers;

    /// <summary>Subnet of the creator, or of the first player in a match, see <see cref="IPeer.Subnet"/>.</summary>
    public required ulong Subnet { get; init; }

    /// <summary>Number of taken slots: players in the room, and players for whom a slot is reserved.</summary>
    public uint PlayerNumber
    {
        get
        {
            _reservations.RemoveAll(player => player.Until <= Time.MonotonicNow());
            return _arrived + (uint)_reservations.Count;
        }
    }

    /// <summary>Limit of players that the creator has set; 0 for the server's limit.</summary>
    public uint MostPlayers { get; set; }

    /// <summary>
    /// Whether players other than the creator were sent here, and slots are taken. Then the room no longer counts for the limit of its
    /// creator, who could not close it.
    /// </summary>
    public bool IsOthersNow => _hadOthers && PlayerNumber > 0;

    /// <summary>Whether others may join: the battle server has opened the room, and it is not for a review.</summary>
    public bool IsListed { get; set; }

    /// <summary>Bytes of its row in the list of rooms, without the fields that <c>ToRow</c> adds.</summary>
    public int RowLength { get; } = Wire.Write(Describe(uid: uint.MaxValue, Content)).Length;

    /// <summary>Reserves a slot for a player who is sent to the room.</summary>
    /// <returns>False if no slot is reserved. The player still gets in while there are free ones.</returns>
    public bool ReserveSlot(LobbyUser player)
    {
        ReleaseSlot(player);
        _hadOthers |= player.Key != Creator?.Key;
        TimeSpan now = Time.MonotonicNow();
        _reservations.Add(new SlotReservation(player.Key, player.Subnet, Since: now, Until: now));
        return RenewSlot(player);
    }

    /// <summary>Extends a player's reservation, for example while they download designs.</summary>
    /// <returns>False if the subnet has used up its time for reservations.</returns>
    public bool RenewSlot(LobbyUser player)
    {
        int index = _reservations.FindIndex(other => other.Player == player.Key);
        if (index < 0)
            return true;

        SlotReservation waiting = _reservations[index];
        TimeSpan until = Time.MonotonicNow() + ReservationTime;
        if (!_reservationLimiter.TryConsume(waiting.Subnet, (until - waiting.Until).TotalSeconds))
            return false;
        _reservations[index] = waiting with { Until = until };
        return true;
    }

    /// <summary>Releases the slot that is reserved for a player.</summary>
    public void ReleaseSlot(LobbyUser player)
    {
        if (_reservations.Find(other => other.Player == player.Key) is not { } waiting)
            return;

        _reservations.Remove(waiting);
        if (waiting.Until > Time.MonotonicNow())
            _reservationLimiter.Consume(waiting.Subnet, -(waiting.Until - Time.MonotonicNow()).TotalSeconds);
    }

    /// <summary>
    /// Sets the number of players in the battle. The battle server does not say who has arrived, so the reservations that were made first are
    /// dropped.
    /// </summary>
    public void SetPlayerCount(uint number)
    {
        for (uint i = _arrived; i < number && _reservations.Count > 0; i++)
        {
            _reservationLimiter.Consume(_reservations[0].Subnet, -(_reservations[0].Until - _reservations[0].Since).TotalSeconds);
            _reservations.RemoveAt(0);
        }

        _arrived = number;
    }

    /// <summary>Checks the password. A few mistakes cost nothing. After that each try has to wait, or four digits would be found in a moment.</summary>
    public ErrorCode CheckPassword(string password, ulong subnet)
    {
        if (Password.Length == 0)
            return ErrorCode.ErrorCodeSuccess;

        // Do not count an empty password as a mistake: players with an invitation or the room's number do not know that the room has one.
        if (password.Length == 0)
            return ErrorCode.ErrorCodeInvalidRoomPassword;

        if (!_passwordLimiter.CanConsume(subnet))
            return ErrorCode.ErrorCodeFrequentRequest;
        if (CryptographicOperations.FixedTimeEquals(ToBytes(password), ToBytes(Password)))
            return ErrorCode.ErrorCodeSuccess;

        _passwordLimiter.Consume(subnet);
        return ErrorCode.ErrorCodeInvalidRoomPassword;
    }

    /// <summary>Normalizes a password, so that it is the same from every keyboard.</summary>
    private static byte[] ToBytes(string password) => Encoding.UTF8.GetBytes(Diacritics.Compose(Diacritics.ToHalfWidth(password)));

    public IndexOneRoom ToRow(uint mostPlayers)
    {
        IndexOneRoom row = Describe(Uid, Content);
        row.PlayerNumber = PlayerNumber;
        row.MaxPlayerNumber = mostPlayers;
        row.HasPassword = Password.Length > 0;
        return row;
    }

    private static IndexOneRoom Describe(uint uid, OneRoom content)
    {
        var row = new IndexOneRoom
        {
            RoomUid = uid,
            RoomInfo = content.RoomInfo,
            MapInfo = content.MapInfo,
            BattleMode = content.BattleModeSetting!.BattleMode,
            DamageMode = content.GameModeInfo?.DamageMode ?? default
        };
        row.VehicleInfos.AddRange(content.VehicleInfos);
        return row;
    }

    private sealed record SlotReservation(string Player, ulong Subnet, TimeSpan Since, TimeSpan Until);
}

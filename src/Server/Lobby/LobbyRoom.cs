using System.Security.Cryptography;
using System.Text;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <param name="Creator">Null if the lobby made it.</param>
/// <param name="WaitingMinutes">See <see cref="LobbySettings.WaitingMinutesPerAddress"/>.</param>
internal sealed record LobbyRoom(uint Uid, OneRoom Content, string Password, LobbyUser? Creator, BattleNode Node, TimeProvider Time, double WaitingMinutes)
{
    /// <summary>So long a place is kept for somebody who loads the map.</summary>
    private static readonly TimeSpan ReservationTime = TimeSpan.FromMinutes(1);

    private readonly KeyedRateLimiter<ulong> _passwordLimiter = new(Time, burst: 5, TimeSpan.FromSeconds(10));

    /// <summary>Who was sent there and has not arrived, the first one first.</summary>
    private readonly List<SlotReservation> _reservations = [];

    /// <summary>Seconds for which places were kept for nothing, by home. Whoever arrives has them back.</summary>
    private readonly KeyedRateLimiter<ulong> _reservationLimiter = new(Time, 60 * WaitingMinutes, TimeSpan.FromSeconds(1));
    private uint _arrived;
    private bool _hadOthers;

    /// <summary>Of whoever made it or came first to its match, see <see cref="IPeer.Subnet"/>.</summary>
    public required ulong Subnet { get; init; }

    /// <summary>With those who are still on their way: their places are taken.</summary>
    public uint PlayerNumber
    {
        get
        {
            _reservations.RemoveAll(player => player.Until <= Time.MonotonicNow());
            return _arrived + (uint)_reservations.Count;
        }
    }

    /// <summary>As many as its creator wants; 0 for as many as there may be anywhere.</summary>
    public uint MostPlayers { get; set; }

    /// <summary>Others have come, and somebody is there: it may go on for hours after its creator has left, who cannot close it.</summary>
    public bool IsOthersNow => _hadOthers && PlayerNumber > 0;

    /// <summary>Its battle server has it, and others may join.</summary>
    public bool IsListed { get; set; }

    /// <summary>Bytes of its row in the list of rooms, without the parts that change.</summary>
    public int RowLength { get; } = Wire.Write(Describe(uid: uint.MaxValue, Content)).Length;

    /// <summary>They are sent there.</summary>
    /// <returns>Whether a place is kept for them. Without one they still get in while there are others.</returns>
    public bool ReserveSlot(LobbyUser player)
    {
        ReleaseSlot(player);
        _hadOthers |= player.Key != Creator?.Key;
        TimeSpan now = Time.MonotonicNow();
        _reservations.Add(new SlotReservation(player.Key, player.Subnet, Since: now, Until: now));
        return RenewSlot(player);
    }

    /// <summary>They still fetch what is played with.</summary>
    /// <returns>See <see cref="ReserveSlot"/>.</returns>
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

    /// <summary>They no longer come.</summary>
    public void ReleaseSlot(LobbyUser player)
    {
        if (_reservations.Find(other => other.Player == player.Key) is not { } waiting)
            return;

        _reservations.Remove(waiting);
        if (waiting.Until > Time.MonotonicNow())
            _reservationLimiter.Consume(waiting.Subnet, -(waiting.Until - Time.MonotonicNow()).TotalSeconds);
    }

    /// <summary>The battle server counts its players anew. It does not say who has come: mostly whoever was sent there first.</summary>
    public void SetPlayerCount(uint number)
    {
        for (uint i = _arrived; i < number && _reservations.Count > 0; i++)
        {
            _reservationLimiter.Consume(_reservations[0].Subnet, -(_reservations[0].Until - _reservations[0].Since).TotalSeconds);
            _reservations.RemoveAt(0);
        }

        _arrived = number;
    }

    /// <summary>A few mistakes cost nothing; whoever goes on has to wait before each further try, or four digits would be found in a moment.</summary>
    public ErrorCode CheckPassword(string password, ulong subnet)
    {
        if (Password.Length == 0)
            return ErrorCode.ErrorCodeSuccess;

        // Whoever has an invitation or the room's number asks like this whether it has a password.
        if (password.Length == 0)
            return ErrorCode.ErrorCodeInvalidRoomPassword;

        if (!_passwordLimiter.CanConsume(subnet))
            return ErrorCode.ErrorCodeFrequentRequest;
        if (CryptographicOperations.FixedTimeEquals(ToBytes(password), ToBytes(Password)))
            return ErrorCode.ErrorCodeSuccess;

        _passwordLimiter.Consume(subnet);
        return ErrorCode.ErrorCodeInvalidRoomPassword;
    }

    /// <summary>The same from every keyboard.</summary>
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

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
    private static readonly TimeSpan LongestWay = TimeSpan.FromMinutes(1);

    private readonly Pauses<ulong> _guesses = new(Time, atOnce: 5, TimeSpan.FromSeconds(10));

    /// <summary>Who was sent there and has not arrived, the first one first.</summary>
    private readonly List<Traveller> _onTheWay = [];

    /// <summary>Seconds for which places were kept for nothing, by home. Whoever arrives has them back.</summary>
    private readonly Pauses<ulong> _waits = new(Time, 60 * WaitingMinutes, TimeSpan.FromSeconds(1));
    private uint _arrived;
    private bool _hadOthers;

    /// <summary>Of whoever made it or came first to its match, see <see cref="IPeer.Home"/>.</summary>
    public required ulong Home { get; init; }

    /// <summary>With those who are still on their way: their places are taken.</summary>
    public uint PlayerNumber
    {
        get
        {
            _onTheWay.RemoveAll(player => player.Until <= Time.SteadyNow());
            return _arrived + (uint)_onTheWay.Count;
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
    public bool Expect(LobbyUser player)
    {
        Forget(player);
        _hadOthers |= player.Key != Creator?.Key;
        TimeSpan now = Time.SteadyNow();
        _onTheWay.Add(new Traveller(player.Key, player.Home, Since: now, Until: now));
        return KeepWaitingFor(player);
    }

    /// <summary>They still fetch what is played with.</summary>
    /// <returns>See <see cref="Expect"/>.</returns>
    public bool KeepWaitingFor(LobbyUser player)
    {
        int index = _onTheWay.FindIndex(other => other.Player == player.Key);
        if (index < 0)
            return true;

        Traveller waiting = _onTheWay[index];
        TimeSpan until = Time.SteadyNow() + LongestWay;
        if (!_waits.TryAdd(waiting.Home, (until - waiting.Until).TotalSeconds))
            return false;
        _onTheWay[index] = waiting with { Until = until };
        return true;
    }

    /// <summary>They no longer come.</summary>
    public void Forget(LobbyUser player)
    {
        if (_onTheWay.Find(other => other.Player == player.Key) is not { } waiting)
            return;

        _onTheWay.Remove(waiting);
        if (waiting.Until > Time.SteadyNow())
            _waits.Add(waiting.Home, -(waiting.Until - Time.SteadyNow()).TotalSeconds);
    }

    /// <summary>The battle server counts its players anew. It does not say who has come: mostly whoever was sent there first.</summary>
    public void SetArrived(uint number)
    {
        for (uint i = _arrived; i < number && _onTheWay.Count > 0; i++)
        {
            _waits.Add(_onTheWay[0].Home, -(_onTheWay[0].Until - _onTheWay[0].Since).TotalSeconds);
            _onTheWay.RemoveAt(0);
        }

        _arrived = number;
    }

    /// <summary>A few mistakes cost nothing; whoever goes on has to wait before each further try, or four digits would be found in a moment.</summary>
    public ErrorCode CheckPassword(string password, ulong home)
    {
        if (Password.Length == 0)
            return ErrorCode.ErrorCodeSuccess;

        // Whoever has an invitation or the room's number asks like this whether it has a password.
        if (password.Length == 0)
            return ErrorCode.ErrorCodeInvalidRoomPassword;

        if (!_guesses.IsOver(home))
            return ErrorCode.ErrorCodeFrequentRequest;
        if (CryptographicOperations.FixedTimeEquals(ToBytes(password), ToBytes(Password)))
            return ErrorCode.ErrorCodeSuccess;

        _guesses.Add(home);
        return ErrorCode.ErrorCodeInvalidRoomPassword;
    }

    /// <summary>The same from every keyboard.</summary>
    private static byte[] ToBytes(string password) => Encoding.UTF8.GetBytes(MarkedLetters.Compose(MarkedLetters.Narrow(password)));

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

    private sealed record Traveller(string Player, ulong Home, TimeSpan Since, TimeSpan Until);
}

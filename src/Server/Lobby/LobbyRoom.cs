using System.Security.Cryptography;
using System.Text;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <param name="Creator">Null if the lobby made it.</param>
internal sealed record LobbyRoom(uint Uid, OneRoom Content, string Password, LobbyUser? Creator, BattleNode Node, TimeProvider Time)
{
    private readonly Pauses<ulong> _guesses = new(Time, atOnce: 5, TimeSpan.FromSeconds(10));

    /// <summary>Of whoever made it or came first to its match, see <see cref="IPeer.Home"/>.</summary>
    public required ulong Home { get; init; }

    public uint PlayerNumber { get; set; }

    /// <summary>As many as its creator wants; 0 for as many as there may be anywhere.</summary>
    public uint MostPlayers { get; set; }

    /// <summary>Its battle server has it, and others may join.</summary>
    public bool IsListed { get; set; }

    /// <summary>Bytes of its row in the list of rooms, without the parts that change.</summary>
    public int RowLength { get; } = Wire.Write(Describe(uid: uint.MaxValue, Content)).Length;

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
        if (CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(password), Encoding.UTF8.GetBytes(Password)))
            return ErrorCode.ErrorCodeSuccess;

        _guesses.Add(home);
        return ErrorCode.ErrorCodeInvalidRoomPassword;
    }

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
}

using Network.Lobby;

namespace Vantrel.Server;

/// <param name="Creator">The key of the player who made it; empty if the lobby did.</param>
internal sealed record LobbyRoom(uint Uid, OneRoom Content, string Password, string Creator, BattleNode Node)
{
    public uint PlayerNumber { get; set; }

    /// <summary>Its battle server has it, and others may join.</summary>
    public bool IsListed { get; set; }

    /// <summary>Bytes of its row in the list of rooms, without the parts that change.</summary>
    public int RowLength { get; } = Wire.Write(Describe(uid: uint.MaxValue, Content)).Length;

    public IndexOneRoom ToRow(int mostPlayers)
    {
        IndexOneRoom row = Describe(Uid, Content);
        row.PlayerNumber = PlayerNumber;
        row.MaxPlayerNumber = (uint)mostPlayers;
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

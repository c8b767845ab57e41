using GServerSharedLibs.Message.Recycle;
using Network.Common;
using ProtoBuf;

namespace Network.Lobby;

[ProtoContract]
public sealed class CmdCreateRoom : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public OneRoom? OneRoom { get; set; }
    [ProtoMember(2), Hidden] public string Password { get; set; } = "";

    /// <summary>Limit of players, if the server allows as many; 0 for the server's limit.</summary>
    [ProtoMember(3)] public uint MostPlayers { get; set; }
}

[ProtoContract]
public sealed class RspCreateRoom : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
}

[ProtoContract]
public sealed class CmdJoinRoom : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint RoomUid { get; set; }
    [ProtoMember(2), Hidden] public string Password { get; set; } = "";
}

/// <summary>Sends a player to a battle: a room that they joined or created, a match, or the review of a reported battle.</summary>
[ProtoContract]
public sealed class RspConnectBattleServer : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public uint RoomUid { get; set; }
    [ProtoMember(3)] public OneRoom? OneRoom { get; set; }
    [ProtoMember(4)] public BattleServer? BattleServer { get; set; }
    /// <summary>Proves the player's identity to the battle server. The client only passes it on.</summary>
    [ProtoMember(5), Hidden] public byte[]? JoinTicket { get; set; }
}

[ProtoContract]
public sealed class CmdListRoom : WireRecord, INonRecyclableMessage;

[ProtoContract]
public sealed class RspListRoom : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public List<IndexOneRoom> Rooms { get; } = [];
}

/// <summary>A row in the list of rooms.</summary>
[ProtoContract]
public sealed class IndexOneRoom : WireRecord
{
    [ProtoMember(1)] public uint RoomUid { get; set; }
    [ProtoMember(2)] public RoomMiscInfo? RoomInfo { get; set; }
    [ProtoMember(3)] public MapMiscInfo? MapInfo { get; set; }
    [ProtoMember(4)] public List<VehicleMiscInfo> VehicleInfos { get; } = [];
    [ProtoMember(5)] public EBattleMode BattleMode { get; set; }
    [ProtoMember(6)] public EDamageMode DamageMode { get; set; }
    [ProtoMember(7)] public uint PlayerNumber { get; set; }
    [ProtoMember(8)] public uint MaxPlayerNumber { get; set; }
    [ProtoMember(9)] public bool HasPassword { get; set; }
}

using GServerSharedLibs.Message.Recycle;
using Network.Common;
using ProtoBuf;

namespace Network.ServerRpc;

[ProtoContract]
public sealed class CmdCreateBattleServerRoom : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint RoomUid { get; set; }
    [ProtoMember(2)] public Lobby.OneRoom? OneRoom { get; set; }
    [ProtoMember(4)] public StandardWarRoomSetting? OptStandardWarRoomSetting { get; set; }
}

[ProtoContract]
public sealed class StandardWarRoomSetting : WireRecord
{
    /// <summary>Vehicles that each player brings to the match.</summary>
    [ProtoMember(1)] public List<Battle.UserVehicleQueue> UserVehicleQueues { get; } = [];
}

[ProtoContract]
public sealed class RspCreateBattleServerRoom : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public uint RoomUid { get; set; }
}

/// <summary>Registers a battle server with the lobby.</summary>
[ProtoContract]
public sealed class CmdAddBattleServer : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public BattleServer? BattleServer { get; set; }
    [ProtoMember(2)] public Region Region { get; set; }
    [ProtoMember(3)] public string ContainerGuid { get; set; } = "";
    /// <summary>Version of the server's battle protocol.</summary>
    [ProtoMember(4)] public int BattleLib { get; set; }
    [ProtoMember(6), Hidden] public string RegisterSecret { get; set; } = "";
}

/// <summary>The answer to a registration. The class name is misspelt in the protocol.</summary>
[ProtoContract]
public sealed class RspAddBattleSerer : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
}

[ProtoContract]
public sealed class CmdNotifyBattleServerRoomPlayerNumber : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint RoomUid { get; set; }
    [ProtoMember(2)] public uint PlayerNumber { get; set; }
}

[ProtoContract]
public sealed class CmdNotifyBattleServerRoomDestroyed : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint RoomUid { get; set; }
}

[ProtoContract]
public sealed class CmdForceBattleRoomEnd : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint RoomUid { get; set; }
}

/// <summary>A report about a player, sent once the battle is over.</summary>
[ProtoContract]
public sealed class CmdReportGameReplay : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public AccountInfo? BeReported { get; set; }
    [ProtoMember(2)] public List<Reporter> Reporters { get; } = [];
    /// <summary>A <see cref="Common.ReplayFileShare"/>, as text.</summary>
    [ProtoMember(3)] public string GameReplayShare { get; set; } = "";
}

using GServerSharedLibs.Message.Recycle;
using Network.Common;
using ProtoBuf;

namespace Network.Battle;

[ProtoContract]
public sealed class CmdJoinBattleRoom : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint RoomUid { get; set; }
    [ProtoMember(2)] public AppVerInfo? AppVerInfo { get; set; }
    [ProtoMember(3)] public AccountInfo? AccountInfo { get; set; }
    [ProtoMember(4)] public AvatarInfo? AvatarInfo { get; set; }
    /// <summary>The ticket that the lobby has signed. The client only passes it on.</summary>
    [ProtoMember(5), Hidden] public byte[]? JoinTicket { get; set; }
}

[ProtoContract]
public sealed class RspJoinBattleRoom : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public BattleSnapshot? BattleSnapshot { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastNewPlayerJoinBattleRoom : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public BattlePlayerState? NewJoinedBattlePlayerState { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastRemovePlayerFromBattleRoom : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint PlayerId { get; set; }
}

/// <summary>The player whose client has authority over damage from now on.</summary>
[ProtoContract]
public sealed class RspBroadcastLogicHostPlayerId : PooledRecord
{
    [ProtoMember(1)] public uint LogicHostPlayerId { get; set; }
}

/// <summary>Says which player's client controls which bot. A vehicle that is not listed is no bot.</summary>
[ProtoContract]
public sealed class RspBroadcastBotProxy : PooledRecord
{
    [ProtoMember(1)] public NestRecycleList<VehicleBotProxy> VehicleBotProxies { get; } = [];
}

[ProtoContract]
public sealed class VehicleBotProxy : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public bool IsBot { get; set; }
    /// <summary>The player whose game drives the bot.</summary>
    [ProtoMember(3)] public uint BotProxyPlayerId { get; set; }
}

[ProtoContract]
public sealed class RspBattleResult : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public bool IsWin { get; set; }
}

[ProtoContract]
public sealed class CmdReportUser : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint PlayerId { get; set; }
    [ProtoMember(2)] public string Reason { get; set; } = "";
}

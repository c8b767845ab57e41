/*
 * Holds two lobby announcements as plain protobuf-net records: current player and room counts, and
 * a maintenance notice. The counts derive from PooledRecord, while the notice is marked
 * INonRecyclableMessage; keep that difference when adding members or handling instances.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Lobby;

[ProtoContract]
public sealed class RspBroadcastPlayerNumber : PooledRecord
{
    [ProtoMember(1)] public uint LobbyPlayerNumber { get; set; }
    [ProtoMember(2)] public uint BattlePlayerNumber { get; set; }
    [ProtoMember(3)] public uint RoomNumber { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastServerMaintain : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public bool IsMaintain { get; set; }
    /// <summary>In Unix seconds.</summary>
    [ProtoMember(2)] public long MaintainStartTime { get; set; }
    [ProtoMember(3)] public long MaintainEndTime { get; set; }
    [ProtoMember(4)] public string MaintainContent { get; set; } = "";
}

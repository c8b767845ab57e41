using GServerSharedLibs.Message.Recycle;
using Network.Common;
using ProtoBuf;

namespace Network.Lobby;

public enum EMatchResponse
{
    EMatchResponseUnspecified = 0,
    EMatchResponseInQueue = 1,
    EMatchResponseCancel = 2
}

[ProtoContract]
public sealed class CmdJoinMatch : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public List<VehicleMiscInfo> PickVehicles { get; } = [];
    /// <summary>The map that the player prefers.</summary>
    [ProtoMember(2)] public MapMiscInfo? PickMap { get; set; }
}

[ProtoContract]
public sealed class CmdCancelMatch : WireRecord, INonRecyclableMessage;

[ProtoContract]
public sealed class RspMatch : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public EMatchResponse MatchResponse { get; set; }
}

/// <summary>Asks a client whether it has a map and vehicles that a match could use.</summary>
[ProtoContract]
public sealed class RspCanMatch : WireRecord, INonRecyclableMessage
{
    /// <summary>ID of the question, which the answer repeats.</summary>
    [ProtoMember(1)] public int PeerId { get; set; }
    [ProtoMember(2)] public List<VehicleMiscInfo> PickVehicles { get; } = [];
    [ProtoMember(3)] public MapMiscInfo? PickMap { get; set; }
}

[ProtoContract]
public sealed class CmdConfirmCanMatch : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public int PeerId { get; set; }
    [ProtoMember(2)] public bool VehicleCanMatch { get; set; }
    [ProtoMember(3)] public bool MapCanMatch { get; set; }
}

[ProtoContract]
public sealed class RspLobbyMatchInfo : PooledRecord
{
    [ProtoMember(1)] public MatchInfo? MatchInfo { get; set; }
}

/// <summary>Players who wait for a match, by the rank of their vehicles.</summary>
[ProtoContract]
public sealed class MatchInfo : PooledRecord
{
    [ProtoMember(1)] public int Rank13Player { get; set; }
    [ProtoMember(2)] public int Rank46Player { get; set; }
    [ProtoMember(3)] public int Rank79Player { get; set; }
    [ProtoMember(4)] public int Rank1012Player { get; set; }
    [ProtoMember(5)] public int Rank1316Player { get; set; }
    [ProtoMember(6)] public int Rank1720Player { get; set; }
}

/*
 * Heartbeat and its answer, which returns the client's own time stamp, so the client can subtract
 * it from its current time to get the round trip.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Common;

[ProtoContract]
public sealed class CmdHeartBeat : PooledRecord
{
    [ProtoMember(1)] public double ClientTime { get; set; }
}

[ProtoContract]
public sealed class RspHeartBeat : PooledRecord
{
    /// <summary>Copied from the heartbeat that this message answers.</summary>
    [ProtoMember(1)] public double ClientTime { get; set; }
    [ProtoMember(2)] public double ServerTime { get; set; }
}

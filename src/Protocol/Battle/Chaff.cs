/*
 * Defines the protobuf messages for chaff clouds: a deployment command, its broadcast, and the
 * state that a BattleSnapshot lists for players who join later. The command gives a length of
 * time, while the other two give an absolute end on the battle clock.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

[ProtoContract]
public sealed class ChaffCloudState : WireRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public Vector3? Position { get; set; }
    [ProtoMember(3)] public Vector3? Velocity { get; set; }
    /// <summary>Battle time at which the cloud disappears.</summary>
    [ProtoMember(4)] public double EndTime { get; set; }
}

[ProtoContract]
public sealed class CmdPlayerChaffDeploy : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public Vector3? Position { get; set; }
    [ProtoMember(3)] public Vector3? Velocity { get; set; }
    /// <summary>
    /// Relative, unlike EndTime in the broadcast: 8 seconds from battle time 120 correspond to an
    /// EndTime of 128. Both use field number 4 but differ in type, so the two messages cannot be
    /// read as each other.
    /// </summary>
    [ProtoMember(4)] public float Duration { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerChaffDeploy : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public Vector3? Position { get; set; }
    [ProtoMember(3)] public Vector3? Velocity { get; set; }
    /// <summary>Battle time at which the cloud disappears.</summary>
    [ProtoMember(4)] public double EndTime { get; set; }
}

/*
 * Defines the protobuf messages about active protection launchers: their ammunition and cool-down,
 * and their attempts to stop a projectile. Both topics have a Cmd and a RspBroadcast form with the
 * same fields under the same numbers, so a change to one form needs the same change in the other.
 * A launcher is addressed by vehicle ID plus launcher index.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

/// <summary>A launcher of an active protection system.</summary>
[ProtoContract]
public sealed class APSConsumeState : PooledRecord
{
    [ProtoMember(1)] public int AmmoRemaining { get; set; }
    /// <summary>Battle time from which the cool-down counts.</summary>
    [ProtoMember(2)] public float LastFireTime { get; set; }
    [ProtoMember(3)] public uint ApsIndex { get; set; }
}

[ProtoContract]
public sealed class CmdPlayerAPSState : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public APSConsumeState? ApsState { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerAPSState : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public APSConsumeState? ApsState { get; set; }
}

/// <summary>A launcher has tried to stop a projectile.</summary>
[ProtoContract]
public sealed class CmdPlayerAPSIntercept : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    /// <summary>
    /// BulletUIDUtil.DecodeUID gets the shooter and weapon from such an ID: 8590000133 gives
    /// vehicle 5, weapon 1, shot 2, kind 0.
    /// </summary>
    [ProtoMember(2)] public long InterceptedBulletUid { get; set; }
    [ProtoMember(3)] public Vector3? InterceptPoint { get; set; }
    [ProtoMember(4)] public Vector3? InterceptDirection { get; set; }
    /// <summary>
    /// Failed attempts are reported too, so receivers must test this before they treat the
    /// projectile as stopped.
    /// </summary>
    [ProtoMember(5)] public bool IsSuccessful { get; set; }
    [ProtoMember(6)] public uint ApsIndex { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerAPSIntercept : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public long InterceptedBulletUid { get; set; }
    [ProtoMember(3)] public Vector3? InterceptPoint { get; set; }
    [ProtoMember(4)] public Vector3? InterceptDirection { get; set; }
    [ProtoMember(5)] public bool IsSuccessful { get; set; }
    [ProtoMember(6)] public uint ApsIndex { get; set; }
}

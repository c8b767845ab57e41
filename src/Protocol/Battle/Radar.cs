/*
 * Describes radars and what they do to other vehicles. FlightRadarState is the whole state, with
 * modes, locked target and chaff, as the complete vehicle states contain it. Changes travel in
 * three Cmd and RspBroadcast pairs: modes and chaff, lock, and emission towards a target. The
 * first pair does not mention the lock, so keeping a FlightRadarState current takes the lock
 * messages as well.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

public enum ERadarWorkMode
{
    /// <summary>
    /// Sent as a number, so existing values must not be renumbered. 0 is what a reader gets if no
    /// mode was set.
    /// </summary>
    ERadarWorkModeUnspecified = 0,
    ERadarWorkModeSrc = 1,
    ERadarWorkModeTrk = 2,
    ERadarWorkModeAcm = 3,
    ERadarWorkModeTws = 4
}

public enum ERadarSignalMode
{
    ERadarSignalModeUnspecified = 0,
    ERadarSignalModePulse = 1,
    ERadarSignalModePd = 2,
    ERadarSignalModeIrst = 3
}

/// <summary>What the target's radar warning receiver reports.</summary>
public enum ERWRThreatType
{
    ERwrThreatTypeUnspecified = 0,
    ERwrThreatTypeSearch = 1,
    ERwrThreatTypeLock = 2,
    ERwrThreatTypeMissile = 3
}

/// <summary>The radar of an aircraft, or of a vehicle against aircraft.</summary>
[ProtoContract]
public sealed class FlightRadarState : WireRecord
{
    /// <summary>
    /// Null means that no target is set, which the property alone cannot show because it then
    /// returns 0.
    /// </summary>
    private uint? _lockedTargetVehicleId;

    [ProtoMember(1)] public ERadarWorkMode WorkMode { get; set; }
    [ProtoMember(2)] public ERadarSignalMode SignalMode { get; set; }
    [ProtoMember(3)] public uint LockedTargetVehicleId { get => _lockedTargetVehicleId.GetValueOrDefault(); set => _lockedTargetVehicleId = value; }
    [ProtoMember(4)] public int ChaffRemaining { get; set; }

    /// <summary>
    /// protobuf-net calls this by its name before it writes field 3. With a target of 7 it is true
    /// and 7 is written; after ResetLockedTargetVehicleId it is false and the field is left out.
    /// </summary>
    public bool ShouldSerializeLockedTargetVehicleId() => _lockedTargetVehicleId != null;
    public void ResetLockedTargetVehicleId() => _lockedTargetVehicleId = null;
}

[ProtoContract]
public sealed class CmdPlayerRadarState : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public ERadarWorkMode WorkMode { get; set; }
    [ProtoMember(3)] public ERadarSignalMode SignalMode { get; set; }
    /// <summary>
    /// The number left, not the number used, so receiving the same message twice does no harm.
    /// </summary>
    [ProtoMember(4)] public int ChaffRemaining { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerRadarState : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public ERadarWorkMode WorkMode { get; set; }
    [ProtoMember(3)] public ERadarSignalMode SignalMode { get; set; }
    [ProtoMember(4)] public int ChaffRemaining { get; set; }
}

[ProtoContract]
public sealed class CmdPlayerRadarLock : PooledRecord
{
    /// <summary>
    /// Null if the sender named no target, so a message with IsLocked false can go out without any
    /// target id.
    /// </summary>
    private uint? _targetVehicleId;

    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public bool IsLocked { get; set; }
    [ProtoMember(3)] public uint TargetVehicleId { get => _targetVehicleId.GetValueOrDefault(); set => _targetVehicleId = value; }

    public bool ShouldSerializeTargetVehicleId() => _targetVehicleId != null;
    public void ResetTargetVehicleId() => _targetVehicleId = null;
}

[ProtoContract]
public sealed class RspBroadcastPlayerRadarLock : PooledRecord
{
    private uint? _targetVehicleId;

    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public bool IsLocked { get; set; }
    /// <summary>
    /// Assigning any value, even 0, marks the target as present. When copying from a
    /// CmdPlayerRadarLock, check its ShouldSerializeTargetVehicleId first, or an absent target
    /// becomes a target of 0.
    /// </summary>
    [ProtoMember(3)] public uint TargetVehicleId { get => _targetVehicleId.GetValueOrDefault(); set => _targetVehicleId = value; }

    public bool ShouldSerializeTargetVehicleId() => _targetVehicleId != null;
    public void ResetTargetVehicleId() => _targetVehicleId = null;
}

/// <summary>A radar illuminates a vehicle, whose radar warning receiver may report it.</summary>
[ProtoContract]
public sealed class CmdPlayerRadarEmission : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    /// <summary>
    /// Not optional as in the lock messages: here a missing target and a target of 0 read the same.
    /// </summary>
    [ProtoMember(2)] public uint TargetVehicleId { get; set; }
    [ProtoMember(3)] public ERWRThreatType ThreatType { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerRadarEmission : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public uint TargetVehicleId { get; set; }
    [ProtoMember(3)] public ERWRThreatType ThreatType { get; set; }
}

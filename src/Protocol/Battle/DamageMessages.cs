/*
 * Defines the protobuf messages for a vehicle's hit points, module states and destruction.
 * Commands and their Rsp forms have the same fields under the same numbers and must be changed
 * together.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

public enum EModuleChangedReason
{
    EModuleChangedReasonUnspecified = 0,
    EModuleChangedReasonDamaged = 1,
    EModuleChangedReasonRepaired = 2
}

[ProtoContract]
public sealed class CmdHostPlayerHpChanged : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    /// <summary>
    /// The new total, not the loss, in line with AbstractVehicleEntity.SetHp, which assigns it:
    /// applying 700 twice still leaves 700.
    /// </summary>
    [ProtoMember(2)] public int Hp { get; set; }
}

[ProtoContract]
public sealed class RspHostPlayerHpChanged : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public int Hp { get; set; }
}

[ProtoContract]
public sealed class CmdHostPlayerModuleStateChanged : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public VehicleModuleState? VehicleModuleState { get; set; }
    /// <summary>
    /// Tells why the state changed. It stands beside the state because SetModuleState stores the
    /// state alone.
    /// </summary>
    [ProtoMember(3)] public EModuleChangedReason ModuleChangedReason { get; set; }
}

[ProtoContract]
public sealed class RspHostPlayerModuleStateChanged : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public VehicleModuleState? VehicleModuleState { get; set; }
    [ProtoMember(3)] public EModuleChangedReason ModuleChangedReason { get; set; }
}

/// <summary>
/// Destruction has its own message, so a receiver need not infer it from the hit points.
/// </summary>
[ProtoContract]
public sealed class CmdHostPlayerDestroyed : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerDestroyed : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
}

/*
 * Carries what changes while a vehicle is driven: its pose and velocities, the driver's input and
 * the aim. Each has a Cmd and an RspBroadcast with the same two fields, so the payload can be
 * passed on as it is. The forced move has no Cmd here, since the server starts it.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

[ProtoContract]
public sealed class CmdPlayerVehicleTransformMove : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    /// <summary>
    /// Null if the sender set none. Check it and its vectors before a call to VehicleTransform.Set,
    /// which dereferences them all.
    /// </summary>
    [ProtoMember(2)] public VehicleTransform? VehicleTransform { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastVehicleTransformMove : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public VehicleTransform? VehicleTransform { get; set; }
}

[ProtoContract]
public sealed class CmdPlayerTankMovement : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public TankMovement? TankMovement { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerTankMovement : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public TankMovement? TankMovement { get; set; }
}

[ProtoContract]
public sealed class CmdPlayerTurretTransform : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public TurretTransform? TurretTransform { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerTurretTransform : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public TurretTransform? TurretTransform { get; set; }
}

/// <summary>The server puts a vehicle back, because its driver's game has reported an invalid pose.</summary>
[ProtoContract]
public sealed class RspBroadcastForceVehicleMoveToPosition : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    /// <summary>
    /// Position and rotation only: unlike VehicleTransform, this type has no velocities to apply.
    /// </summary>
    [ProtoMember(2)] public Transform? VehicleTransform { get; set; }
}

/*
 * Covers how vehicles enter and leave a battle. A player sends a VehicleInfoState, and the
 * broadcast returns an error code and the complete state, with separate fields for ground vehicles
 * or ships and for aircraft. The messages for leaving need only the vehicle id and are pooled,
 * unlike those for joining.
 */
using GServerSharedLibs.Message.Recycle;
using Network.Common;
using ProtoBuf;

namespace Network.Battle;

[ProtoContract]
public sealed class CmdPlayerJoinVehicle : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public VehicleInfoState? VehicleInfo { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerJoinVehicle : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    /// <summary>
    /// May be null, as may the aircraft's state, so check before use.
    /// </summary>
    [ProtoMember(2)] public TankVehicleState? TankVehicleState { get; set; }
    [ProtoMember(3)] public FlightVehicleState? FlightVehicleState { get; set; }
}

[ProtoContract]
public sealed class CmdPlayerAbandonVehicle : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
}

/// <summary>The vehicle that a player's game drives is lost, for example in water, or could not be created.</summary>
[ProtoContract]
public sealed class CmdPlayerSelfVehicleDestroy : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastVehicleEntityRemoved : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
}

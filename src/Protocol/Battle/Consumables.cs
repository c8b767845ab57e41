/*
 * Defines the protobuf messages that report the use of a vehicle's smoke or fire extinguisher. The
 * state record does not say which consumable it belongs to; the enclosing message does, so both
 * must be handled together.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

public enum EVehicleConsumeType
{
    EVehicleConsumeTypeUnspecified = 0,
    EVehicleConsumeTypeSmoke = 1,
    EVehicleConsumeTypeFireExtinguisher = 2
}

[ProtoContract]
public sealed class VehicleConsumeState : PooledRecord
{
    [ProtoMember(1)] public int Count { get; set; }
    /// <summary>Battle time from which the cool-down counts.</summary>
    [ProtoMember(2)] public float UsedTime { get; set; }

    /// <summary>
    /// Copies the values, so that a kept state does not depend on a received record that may be
    /// recycled. The caller must match the consumable type first, since nothing here can check it.
    /// </summary>
    public void Set(VehicleConsumeState other) => (Count, UsedTime) = (other.Count, other.UsedTime);
}

[ProtoContract]
public sealed class CmdControllerVehicleConsume : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public EVehicleConsumeType VehicleConsumeType { get; set; }
    [ProtoMember(3)] public VehicleConsumeState? VehicleConsumeState { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastVehicleConsume : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public EVehicleConsumeType VehicleConsumeType { get; set; }
    [ProtoMember(3)] public VehicleConsumeState? VehicleConsumeState { get; set; }
}

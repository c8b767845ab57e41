using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

public enum EPlayerBuffType
{
    EPlayerBuffTypeUnspecified = 0,
    EPlayerBuffTypeOilFire = 1,
    EPlayerBuffTypeTrackDamaged = 2
}

public enum EPlayerBuffOperation
{
    EPlayerBuffOperationUnspecified = 0,
    EPlayerBuffOperationAdd = 1,
    EPlayerBuffOperationRemove = 2,
    EPlayerBuffOperationUpdate = 3
}

/// <summary>A change of a fire or a broken track.</summary>
[ProtoContract]
public sealed class BuffInfo : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public EPlayerBuffType PlayerBuffType { get; set; }
    [ProtoMember(3)] public EPlayerBuffOperation PlayerBuffOperation { get; set; }
    [ProtoMember(4)] public float Duration { get; set; }
    [ProtoMember(5)] public OilFireBuff? OilFireBuff { get; set; }
}

[ProtoContract]
public sealed class OilFireBuff : WireRecord
{
    [ProtoMember(1)] public int ModuleId { get; set; }
}

[ProtoContract]
public sealed class CmdHostPlayerBuffChanged : PooledRecord
{
    [ProtoMember(1)] public BuffInfo? BuffInfo { get; set; }
}

[ProtoContract]
public sealed class CmdControllerPlayerBuffChanged : PooledRecord
{
    [ProtoMember(1)] public BuffInfo? BuffInfo { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastPlayerBuffChanged : PooledRecord
{
    [ProtoMember(1)] public BuffInfo? BuffInfo { get; set; }
}

/// <summary>A buff that shows on the vehicle.</summary>
[ProtoContract]
public sealed class ActiveBuff : PooledRecord
{
    /// <summary>Value of the game's enum <c>EBuffTypeId</c>.</summary>
    [ProtoMember(1)] public int BuffTypeId { get; set; }
    /// <summary>Unique among the buffs of one vehicle. A friend's supply has no ID yet: then this is an <c>EResupplySkillType</c>.</summary>
    [ProtoMember(2)] public int InstanceId { get; set; }
    /// <summary>0 if the buff has no end.</summary>
    [ProtoMember(3)] public double ExpireAtNetworkTime { get; set; }
}

/// <summary>
/// Sent by the client that controls the vehicle, or by the client of a friend whose skill supplies the vehicle. A friend's message goes only to
/// the client that controls it.
/// </summary>
[ProtoContract]
public sealed class CmdControllerActiveBuffChanged : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public EPlayerBuffOperation Operation { get; set; }
    [ProtoMember(3)] public ActiveBuff? ActiveBuff { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastActiveBuffChanged : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public EPlayerBuffOperation Operation { get; set; }
    [ProtoMember(3)] public ActiveBuff? ActiveBuff { get; set; }
}

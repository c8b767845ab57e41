/*
 * Defines the protobuf records for ammunition, by rack module and by weapon, and the messages that
 * carry lists of them. AbstractVehicleEntity looks entries up by ModuleId or FireId and copies
 * their counts, so these IDs must be unique within a vehicle's list.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

/// <summary>Shells in a rack.</summary>
[ProtoContract]
public sealed class ModuleAmmunitionCount : PooledRecord
{
    [ProtoMember(1)] public int ModuleId { get; set; }
    [ProtoMember(2)] public int AmmunitionCount { get; set; }
    [ProtoMember(3)] public int ReadyAmmunitionCount { get; set; }
}

[ProtoContract]
public sealed class CmdControllerModuleAmmunitionCount : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    /// <summary>
    /// Without a setter, protobuf-net adds the received entries to this existing list, so a reused
    /// record has to start with an empty one.
    /// </summary>
    [ProtoMember(2)] public NestRecycleList<ModuleAmmunitionCount> AmmunitionCounts { get; } = [];
}

[ProtoContract]
public sealed class RspBroadcastModuleAmmunitionCount : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public NestRecycleList<ModuleAmmunitionCount> AmmunitionCounts { get; } = [];
}

/// <summary>Shells of each kind for a weapon.</summary>
[ProtoContract]
public sealed class FireSystemAmmunitionCount : PooledRecord
{
    [ProtoMember(1)] public int FireId { get; set; }
    /// <summary>
    /// The position in the array identifies the kind of shell, so a kind with no shells still needs
    /// its 0: [12, 0, 4] must not become [12, 4].
    /// </summary>
    [ProtoMember(2)] public int[] BulletCounts { get; set; } = [];
}

[ProtoContract]
public sealed class CmdControllerFireSystemAmmunitionCount : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public NestRecycleList<FireSystemAmmunitionCount> AmmunitionCounts { get; } = [];
}

[ProtoContract]
public sealed class RspBroadcastFireSystemAmmunitionCount : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public NestRecycleList<FireSystemAmmunitionCount> AmmunitionCounts { get; } = [];
}

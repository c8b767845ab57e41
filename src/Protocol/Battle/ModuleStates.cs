using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

public enum EModuleState
{
    EModuleStateUnspecified = 0,
    EModuleStateGood = 1,
    EModuleStateSlight = 2,
    EModuleStateMiddle = 3,
    EModuleStateCritical = 4,
    EModuleStateSerious = 5,
    EModuleStateDestroyed = 6
}

[ProtoContract]
public sealed class VehicleModuleState : PooledRecord
{
    /// <summary>Index among the modules of the vehicle.</summary>
    [ProtoMember(1)] public int ModuleId { get; set; }
    [ProtoMember(2)] public float HitPoint { get; set; }
    [ProtoMember(3)] public EModuleState ModuleState { get; set; }

    public void Set(VehicleModuleState other) =>
        (ModuleId, HitPoint, ModuleState) = (other.ModuleId, other.HitPoint, other.ModuleState);
}

/// <summary>Whether a crew member replaces another, or is replaced.</summary>
[ProtoContract]
public sealed class VehicleCrewSubstitute : PooledRecord
{
    [ProtoMember(1)] public int ModuleId { get; set; }
    /// <summary>The crew member who now does the work of this crew member, or -1.</summary>
    [ProtoMember(2)] public int SubstituteCrewId { get; set; }
    /// <summary>The crew member whose work this crew member does now, or -1.</summary>
    [ProtoMember(3)] public int BeSubstituteCrewId { get; set; }
}

[ProtoContract]
public sealed class CmdControllerVehicleCrewSubstitute : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public VehicleCrewSubstitute? VehicleCrewSubstitute { get; set; }
}

[ProtoContract]
public sealed class RspBroadcastVehicleCrewSubstitute : PooledRecord
{
    [ProtoMember(1)] public uint VehicleId { get; set; }
    [ProtoMember(2)] public VehicleCrewSubstitute? VehicleCrewSubstitute { get; set; }
}

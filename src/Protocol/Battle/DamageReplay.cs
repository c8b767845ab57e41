using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

public enum EDamageReplayShellPointType
{
    EDamageReplayShellPointTypeUnspecified = 0,
    EDamageReplayShellPointTypeExplosive = 1,
    EDamageReplayShellPointTypeKinetic = 2,
    EDamageReplayShellPointTypeHeat = 3,
    EDamageReplayShellPointTypeOverPressure = 4
}

public enum EModuleKnockDownType
{
    EModuleKnockDownTypeUnspecified = 0,
    EModuleKnockDownTypeNone = 1,
    EModuleKnockDownTypeCrewNumber = 2,
    EModuleKnockDownTypeAmmoShell = 3,
    EModuleKnockDownTypeMainPart = 4,
    EModuleKnockDownTypeDeadBody = 5,
    EModuleKnockDownTypeMainStructure = 6
}

/// <summary>
/// What a shot or fire did inside a vehicle. Its direction and first hit are in world space. All other points are in the local space of the
/// victim, which may stand elsewhere in another game.
/// </summary>
[ProtoContract]
public sealed class DamageReplay : PooledRecord
{
    [ProtoMember(1)] public uint BeAttackVehicleId { get; set; }
    [ProtoMember(2)] public uint AttackerVehicleId { get; set; }
    [ProtoMember(3)] public uint AttackerFireId { get; set; }
    [ProtoMember(4)] public Vector3? BulletDirection { get; set; }
    [ProtoMember(5)] public Vector3? HitPoint { get; set; }
    [ProtoMember(6)] public EModuleKnockDownType KnockDownType { get; set; }
    [ProtoMember(7)] public int[] DamagedModuleIds { get; set; } = [];
    [ProtoMember(8)] public NestRecycleList<DamageReplayModuleInfo> ReplayModuleInfos { get; } = [];
    [ProtoMember(9)] public NestRecycleList<DamageReplayShellPoint> DamageReplayShellPoints { get; } = [];
    [ProtoMember(10)] public bool UseVehiclePosition { get; set; }
    [ProtoMember(11)] public Vector3? LocalHitPoint { get; set; }
    [ProtoMember(12)] public float KernelDistance { get; set; }
    [ProtoMember(13)] public NestRecycleList<DamageReplayKernelPoint> DamageReplayKernelPoints { get; } = [];
    [ProtoMember(14)] public float OverpressureDistance { get; set; }
    /// <summary>Centre of a blast or fire.</summary>
    [ProtoMember(15)] public Vector3? OverpressurePoint { get; set; }
    [ProtoMember(16)] public float OverpressureRadius { get; set; }
    [ProtoMember(17)] public NestRecycleList<DamageReplayKernelModule> DamageReplayKernelModules { get; } = [];
    [ProtoMember(18)] public long BulletUid { get; set; }
    [ProtoMember(19)] public NestRecycleList<DamageReplayKernelMovePoint> DamageReplayKernelMovePoints { get; } = [];
}

[ProtoContract]
public sealed class DamageReplayModuleInfo : PooledRecord
{
    [ProtoMember(1)] public int ModuleId { get; set; }
    [ProtoMember(2)] public EModuleState ModuleState { get; set; }
}

[ProtoContract]
public sealed class DamageReplayShellPoint : PooledRecord
{
    [ProtoMember(1)] public Vector3? Start { get; set; }
    [ProtoMember(2)] public Vector3? End { get; set; }
}

/// <summary>Type of the path segments that follow, and the distance that the shell's core has travelled when they begin.</summary>
[ProtoContract]
public sealed class DamageReplayKernelPoint : PooledRecord
{
    [ProtoMember(1)] public int ShellPointIndex { get; set; }
    [ProtoMember(2)] public float Distance { get; set; }
    [ProtoMember(3)] public EDamageReplayShellPointType ShellPointType { get; set; }
}

[ProtoContract]
public sealed class DamageReplayKernelModule : PooledRecord
{
    [ProtoMember(1)] public int ModuleIndex { get; set; }
    [ProtoMember(2)] public float Distance { get; set; }
}

/// <summary>A step of the shell's core through the vehicle, with the distance that the core has travelled at its end.</summary>
[ProtoContract]
public sealed class DamageReplayKernelMovePoint : PooledRecord
{
    [ProtoMember(1)] public Vector3? Start { get; set; }
    [ProtoMember(2)] public Vector3? End { get; set; }
    [ProtoMember(3)] public float Distance { get; set; }
}

[ProtoContract]
public sealed class CmdHostPlayerDamageReplay : PooledRecord
{
    [ProtoMember(1)] public DamageReplay? DamageReplay { get; set; }
}

[ProtoContract]
public sealed class RspHostPlayerDamageReplay : PooledRecord
{
    [ProtoMember(1)] public DamageReplay? DamageReplay { get; set; }
}

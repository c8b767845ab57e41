using ProtoBuf;

namespace Network.Replay;

/// <summary>Damage inside a vehicle. Points are in the victim's local space, so that they do not depend on where it stands.</summary>
[ProtoContract]
public sealed class ReplayDamageReplay : WireRecord
{
    [ProtoMember(1)] public int AttackerEntityId { get; set; }
    [ProtoMember(2)] public int AttackerFireIndex { get; set; }
    [ProtoMember(3)] public int VictimEntityId { get; set; }
    /// <summary>ID of the projectile; -1001 for damage by fire.</summary>
    [ProtoMember(4)] public long BulletUid { get; set; }
    /// <summary>Value of the game's enum <c>ModuleKnockdownType</c>.</summary>
    [ProtoMember(5)] public int KnockdownType { get; set; }
    [ProtoMember(6)] public bool IsLocalPlayerKnockDown { get; set; }
    [ProtoMember(7)] public Battle.Vector3? BulletDir { get; set; }
    [ProtoMember(8)] public Battle.Vector3? HitPoint { get; set; }
    [ProtoMember(9)] public List<ReplayDamageReplayShellPoint> ShellPoints { get; } = [];
    [ProtoMember(10)] public List<ReplayDamageReplayModuleState> ModuleStates { get; } = [];
    [ProtoMember(11)] public int[]? DamagedModuleIndices { get; set; }
    [ProtoMember(12)] public float KernelDistance { get; set; }
    [ProtoMember(13)] public List<ReplayDamageReplayKernelPoint> KernelPoints { get; } = [];
    [ProtoMember(14)] public List<ReplayDamageReplayKernelModule> KernelModules { get; } = [];
    [ProtoMember(15)] public List<ReplayDamageReplayKernelMovePoint> KernelMovePoints { get; } = [];
    [ProtoMember(16)] public float OverpressureDistance { get; set; }
    [ProtoMember(17)] public Battle.Vector3? OverpressurePoint { get; set; }
    [ProtoMember(18)] public float OverpressureRadius { get; set; }
    [ProtoMember(19)] public bool IsFullPenetration { get; set; }
}

[ProtoContract]
public sealed class ReplayDamageReplayShellPoint : WireRecord
{
    [ProtoMember(1)] public Battle.Vector3? Start { get; set; }
    [ProtoMember(2)] public Battle.Vector3? End { get; set; }
}

/// <summary>Type of the path segments that follow, and the distance that the shell's core has travelled when they begin.</summary>
[ProtoContract]
public sealed class ReplayDamageReplayKernelPoint : WireRecord
{
    [ProtoMember(1)] public int ShellPointIndex { get; set; }
    [ProtoMember(2)] public float Distance { get; set; }
    /// <summary>Value of the game's enum <c>EShellPointType</c>.</summary>
    [ProtoMember(3)] public int ShellPointType { get; set; }
}

[ProtoContract]
public sealed class ReplayDamageReplayKernelMovePoint : WireRecord
{
    [ProtoMember(1)] public Battle.Vector3? Start { get; set; }
    [ProtoMember(2)] public Battle.Vector3? End { get; set; }
    [ProtoMember(3)] public float Distance { get; set; }
}

[ProtoContract]
public sealed class ReplayDamageReplayModuleState : WireRecord
{
    [ProtoMember(1)] public int ModuleIndex { get; set; }
    [ProtoMember(2)] public int State { get; set; }
}

[ProtoContract]
public sealed class ReplayDamageReplayKernelModule : WireRecord
{
    [ProtoMember(1)] public int ModuleOrdinal { get; set; }
    [ProtoMember(2)] public float Distance { get; set; }
}

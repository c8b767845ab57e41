using ProtoBuf;

namespace Network.Replay;

/// <summary>The state of the battle at one time, from which playback can start.</summary>
[ProtoContract]
public sealed class ReplayKeyframe : WireRecord
{
    /// <summary>Living vehicles, then the wrecks that stay.</summary>
    [ProtoMember(1)] public List<ReplayKeyframeVehicle> Vehicles { get; } = [];
    /// <summary>Null until the mode has reported a score.</summary>
    [ProtoMember(2)] public ReplayModeScore? ModeScore { get; set; }
    [ProtoMember(3)] public List<ReplayCaptureZoneState> CaptureZones { get; } = [];
    [ProtoMember(4)] public ReplayCameraControlFrame? CameraState { get; set; }
}

[ProtoContract]
public sealed class ReplayKeyframeVehicle : WireRecord
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public ReplayVehicleKind Kind { get; set; }
    [ProtoMember(3)] public Battle.Vector3? Position { get; set; }
    [ProtoMember(4)] public Battle.Quaternion? Rotation { get; set; }
    [ProtoMember(5)] public Battle.Vector3? Velocity { get; set; }
    [ProtoMember(6)] public Battle.Vector3? AngularVelocity { get; set; }
    [ProtoMember(7)] public int CurrentHitPoint { get; set; }
    /// <summary>Selected ammunition of the main gun.</summary>
    [ProtoMember(8)] public int CurrentBulletIndex { get; set; }
    /// <summary>Damaged modules only.</summary>
    [ProtoMember(9)] public List<ReplayKeyframeModule> Modules { get; } = [];
    [ProtoMember(10)] public List<ReplayKeyframeBuff> Buffs { get; } = [];
    [ProtoMember(11)] public ReplayVehicleSpawned? Spawn { get; set; }
    [ProtoMember(12)] public bool SuspensionActive { get; set; }
    [ProtoMember(13)] public int[]? AttachedTrailerIds { get; set; }
    [ProtoMember(14)] public bool EngineRunning { get; set; }
    /// <summary>Position of the flaps, as a value of the game's enum <c>FlapType</c>.</summary>
    [ProtoMember(15)] public int FlapType { get; set; }
    [ProtoMember(16)] public bool GearDown { get; set; }
    [ProtoMember(17)] public bool IsDestroyed { get; set; }
    [ProtoMember(18)] public bool KeepWreckage { get; set; }
    [ProtoMember(19)] public List<ReplayWeaponState> WeaponStates { get; } = [];
    /// <summary>The kind of loss, as in <see cref="ReplayVehicleRemoved"/>.</summary>
    [ProtoMember(20)] public int Death { get; set; }
}

[ProtoContract]
public sealed class ReplayKeyframeModule : WireRecord
{
    [ProtoMember(1)] public int ModuleIndex { get; set; }
    [ProtoMember(2)] public int State { get; set; }
    [ProtoMember(3)] public float HpRatio { get; set; }
}

[ProtoContract]
public sealed class ReplayKeyframeBuff : WireRecord
{
    [ProtoMember(1)] public int BuffTypeId { get; set; }
    [ProtoMember(2)] public int InstanceId { get; set; }
    /// <summary>0 if the buff has no time limit.</summary>
    [ProtoMember(3)] public uint RemainingMs { get; set; }
}

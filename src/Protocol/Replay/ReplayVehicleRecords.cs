using ProtoBuf;

namespace Network.Replay;

public enum ReplayVehicleKind
{
    ReplayVehicleKindUnspecified = 0,
    /// <summary>Ground vehicles and ships.</summary>
    ReplayVehicleKindTank = 1,
    ReplayVehicleKindFlight = 2
}

/// <summary>Describes a vehicle, so that playback can build it.</summary>
[ProtoContract]
public sealed class ReplayVehicleSpawned : WireRecord
{
    [ProtoMember(1)] public int EntityId { get; set; }
    /// <summary>Name of the vehicle's definition, not a GUID.</summary>
    [ProtoMember(2)] public string VehicleGuid { get; set; } = "";
    [ProtoMember(3)] public ReplayVehicleKind Kind { get; set; }
    [ProtoMember(4)] public int Team { get; set; }
    /// <summary>Whether this is the vehicle of the recording player.</summary>
    [ProtoMember(5)] public bool IsPlayer { get; set; }
    [ProtoMember(6)] public string PlayerName { get; set; } = "";
    [ProtoMember(7)] public List<string> EquipmentGuids { get; } = [];
    [ProtoMember(8)] public bool IsKeepWreckage { get; set; }
    [ProtoMember(9)] public bool IsSpawnOnAirport { get; set; }
    /// <summary>JSON in UTF-8.</summary>
    [ProtoMember(10)] public byte[]? CamoData { get; set; }
    [ProtoMember(11)] public string CommanderCrewGuid { get; set; } = "";
    /// <summary>For each group of the commander's skills the index of the chosen one, or -1.</summary>
    [ProtoMember(12)] public int[]? CommanderSkillIndices { get; set; }
    /// <summary>Position among the designs in the file, from 1 on; 0 if players have not built the vehicle, and in older files.</summary>
    [ProtoMember(13)] public int DesignNumber { get; set; }
    /// <summary>Distinguishes vehicles of the same name. Empty in older files.</summary>
    [ProtoMember(14)] public string LoadGuid { get; set; } = "";
    [ProtoMember(15)] public List<Battle.VehicleDecalSlotState> DecalSlots { get; } = [];
    [ProtoMember(16)] public Battle.VehicleGunMarkState? GunMark { get; set; }
    /// <summary>Folder name of the vehicle's skin, which only players who have it can see. Empty for its own paint.</summary>
    [ProtoMember(17)] public string Skin { get; set; } = "";
    /// <summary>Distinguishes skin folders of the same name. Empty in older files, and for folders without a GUID.</summary>
    [ProtoMember(18)] public string SkinGuid { get; set; } = "";
}

[ProtoContract]
public sealed class ReplayVehicleRemoved : WireRecord
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public bool KeepWreckage { get; set; }
    /// <summary>Whether the vehicle was destroyed in battle, and not just removed.</summary>
    [ProtoMember(3)] public bool IsDestroyed { get; set; }
    /// <summary>
    /// Value of the game's enum <c>EDeadActionType</c> plus one; 0 if the vehicle was just removed. Also 0 in older files: there
    /// <see cref="KeepWreckage"/> only says that the wreck was allowed to stay.
    /// </summary>
    [ProtoMember(4)] public int Death { get; set; }
}

[ProtoContract]
public sealed class ReplayAmmoSwitched : WireRecord
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public int BulletIndex { get; set; }
}

[ProtoContract]
public sealed class ReplaySuspensionState : WireRecord
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public bool IsActive { get; set; }
}

[ProtoContract]
public sealed class ReplayTrailerEvent : WireRecord
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public bool IsAttached { get; set; }
    /// <summary>Indices in the vehicle's list of trailers.</summary>
    [ProtoMember(3)] public int[]? TrailerIds { get; set; }
}

[ProtoContract]
public sealed class ReplayPlaneKeyEvent : WireRecord
{
    [ProtoMember(1)] public int EntityId { get; set; }
    /// <summary>Value of the game's enum <c>FlightSimulation.KeyEvent</c>.</summary>
    [ProtoMember(2)] public int KeyEvent { get; set; }
}

[ProtoContract]
public sealed class ReplayBuffApplied : WireRecord
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public int BuffTypeId { get; set; }
    /// <summary>Unique among the buffs of one vehicle.</summary>
    [ProtoMember(3)] public int InstanceId { get; set; }
    /// <summary>0 if the buff has no time limit.</summary>
    [ProtoMember(4)] public uint ExpireAtMs { get; set; }
}

[ProtoContract]
public sealed class ReplayBuffRemoved : WireRecord
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public int BuffTypeId { get; set; }
    [ProtoMember(3)] public int InstanceId { get; set; }
    [ProtoMember(4)] public bool IsInterrupt { get; set; }
}

[ProtoContract]
public sealed class ReplaySkillActivated : WireRecord
{
    [ProtoMember(1)] public int EntityId { get; set; }
    [ProtoMember(2)] public Battle.Vector3? AimPosition { get; set; }
    [ProtoMember(3)] public int SkillTypeId { get; set; }
}

/*
 * Holds a vehicle design as a flat list of parts that form a tree: each part has its own RuleGuid
 * and names the part it hangs on by ParentRuleGuid. Settings for the whole vehicle sit beside that
 * list, and extra infos give items a name by ItemGuid. The records only hold data, so nothing here
 * checks that a parent exists or that the tree is free of cycles.
 */
using ProtoBuf;

namespace Network.Lobby;

/// <summary>
/// VehicleMiscInfo carries these values too, so a changed number alters room and match messages as
/// well as designs.
/// </summary>
public enum ESpawnPointType
{
    ESpawnPointTypeUnspecified = 0,
    ESpawnPointTypeOnGround = 1,
    ESpawnPointTypeOnWater = 2,
    ESpawnPointTypeInAirport = 3,
    ESpawnPointTypeInAir = 4
}

/// <summary>A vehicle design, as part of online rooms, shared content, packages and replays.</summary>
[ProtoContract]
public sealed class RoomUserDefined : WireRecord
{
    [ProtoMember(1)] public List<RoomUserDefinedRule> Rules { get; } = [];
    [ProtoMember(2)] public bool IsApplyParentScale { get; set; }
    /// <summary>
    /// Rank, HP and nation each pair a flag with a value. An int alone cannot tell an override of 0
    /// from no override, as both read 0, so set the flag together with the value.
    /// </summary>
    [ProtoMember(3)] public bool IsRankOverride { get; set; }
    [ProtoMember(4)] public int OverrideRank { get; set; }
    [ProtoMember(5)] public bool IsHpOverride { get; set; }
    [ProtoMember(6)] public int OverrideHp { get; set; }
    [ProtoMember(7)] public bool IsNationOverride { get; set; }
    [ProtoMember(8)] public int OverrideNation { get; set; }
    [ProtoMember(9)] public string DefinedName { get; set; } = "";
    [ProtoMember(10)] public List<RoomItemExtraInfo> ExtraInfos { get; } = [];
    /// <summary>Packed binary data of the design's parts.</summary>
    [ProtoMember(11)] public byte[]? CustomBuffers { get; set; }
    [ProtoMember(12)] public bool IsModuleDisabled { get; set; }
    /// <summary>Identifies the design. In a room, clients use this GUID to find the design of each of the room's vehicles.</summary>
    [ProtoMember(13)] public string Guid { get; set; } = "";
    [ProtoMember(14)] public string Description { get; set; } = "";
    [ProtoMember(15)] public ESpawnPointType PreferSpawnPointType { get; set; }
}

/// <summary>One part of a design.</summary>
[ProtoContract]
public sealed class RoomUserDefinedRule : WireRecord
{
    [ProtoMember(1)] public string RuleGuid { get; set; } = "";
    [ProtoMember(2)] public string ItemGuid { get; set; } = "";
    [ProtoMember(3)] public bool IsMain { get; set; }
    [ProtoMember(4)] public string ParentRuleGuid { get; set; } = "";
    [ProtoMember(5)] public int TargetSlotIndex { get; set; }
    /// <summary>
    /// Null if absent, which differs from a scale of zero on each axis.
    /// </summary>
    [ProtoMember(6)] public Battle.Vector3? ScaleSize { get; set; }
    [ProtoMember(7)] public Battle.Vector3? DeltaPos { get; set; }
    [ProtoMember(8)] public Battle.Vector3? LocalEulerAngles { get; set; }
    [ProtoMember(9)] public string CustomPropertiesJson { get; set; } = "";
}

[ProtoContract]
public sealed class RoomItemExtraInfo : WireRecord
{
    [ProtoMember(1)] public string ItemGuid { get; set; } = "";
    [ProtoMember(2)] public string ItemName { get; set; } = "";
}

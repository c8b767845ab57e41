/*
 * Holds a map design as flat lists that are tied together by GUID strings rather than by nesting.
 * Objects sit in Rules, each with an item GUID and a rule GUID; folders name their members by rule
 * GUID, and extra infos describe items by item GUID. Nothing here checks these links, so code that
 * removes an object or changes its GUID has to update the folders itself.
 */
using ProtoBuf;

namespace Network.Lobby;

/// <summary>A map design, as part of online rooms, shared content and replays.</summary>
[ProtoContract]
public sealed class RoomMapUserDefined : WireRecord
{
    [ProtoMember(1)] public string DefinedName { get; set; } = "";
    /// <summary>Value of the game's enum <c>MapData.Season</c>.</summary>
    [ProtoMember(2)] public int Season { get; set; }
    [ProtoMember(3)] public List<RoomMapUserDefinedRule> Rules { get; } = [];
    [ProtoMember(4)] public List<RoomMapItemExtraInfo> ExtraInfos { get; } = [];
    [ProtoMember(5)] public List<RoomMapFolder> Folders { get; } = [];
    /// <summary>
    /// Number 6 is skipped. Numbers, not names, identify fields in serialized data, so closing the
    /// gap would make stored replays read into the wrong properties.
    /// </summary>
    [ProtoMember(7)] public RoomMapSceneInfo? SceneInfo { get; set; }
    /// <summary>Empty if the design has no GUID.</summary>
    [ProtoMember(8)] public string Guid { get; set; } = "";
    [ProtoMember(9)] public string Description { get; set; } = "";
}

/// <summary>An object on the map.</summary>
[ProtoContract]
public sealed class RoomMapUserDefinedRule : WireRecord
{
    [ProtoMember(1)] public string ItemGuid { get; set; } = "";
    [ProtoMember(2)] public string ItemJson { get; set; } = "";
    [ProtoMember(3)] public string RuleGuid { get; set; } = "";
}

[ProtoContract]
public sealed class RoomMapItemExtraInfo : WireRecord
{
    [ProtoMember(1)] public string ItemGuid { get; set; } = "";
    [ProtoMember(2)] public string ItemName { get; set; } = "";
    /// <summary>
    /// Null means that no bounds were given, which a zero vector could not express.
    /// </summary>
    [ProtoMember(3)] public Battle.Vector3? BoundsSize { get; set; }
    [ProtoMember(4)] public Battle.Vector3? BoundsCenter { get; set; }
    [ProtoMember(5)] public string JsonType { get; set; } = "";
}

[ProtoContract]
public sealed class RoomMapFolder : WireRecord
{
    [ProtoMember(1)] public string FolderGuid { get; set; } = "";
    [ProtoMember(2)] public string FolderName { get; set; } = "";
    [ProtoMember(3)] public List<string> MemberRuleGuids { get; } = [];
}

[ProtoContract]
public sealed class RoomMapSceneInfo : WireRecord
{
    /// <summary>Position from which cameras first show the map.</summary>
    [ProtoMember(1)] public Battle.Vector3? SceneCameraPos { get; set; }
    [ProtoMember(2)] public Battle.Quaternion? SceneCameraRot { get; set; }
    [ProtoMember(3)] public bool IsOceanEnabled { get; set; }
    /// <summary>
    /// 0 is also the value when unset, so only IsOceanEnabled tells whether there is an ocean.
    /// </summary>
    [ProtoMember(4)] public float OceanHeight { get; set; }
    /// <summary>Values of the game's enum <c>EMapSupportVehicleType</c>.</summary>
    [ProtoMember(5)] public int[]? MapSupportVehicleTypes { get; set; }
}

using ProtoBuf;

namespace Network.Lobby;

/// <summary>A room with all that a battle in it needs.</summary>
[ProtoContract]
public sealed class OneRoom : WireRecord
{
    [ProtoMember(1)] public RoomMiscInfo? RoomInfo { get; set; }
    [ProtoMember(2)] public MapMiscInfo? MapInfo { get; set; }
    [ProtoMember(3)] public List<VehicleMiscInfo> VehicleInfos { get; } = [];
    [ProtoMember(4)] public GameModeInfo? GameModeInfo { get; set; }
    [ProtoMember(5)] public BattleModeSetting? BattleModeSetting { get; set; }
    /// <summary>Designs that come with the room.</summary>
    [ProtoMember(6)] public RoomUserDefinedData? OptUserDefinedData { get; set; }
}

[ProtoContract]
public sealed class RoomMiscInfo : WireRecord
{
    /// <summary>The name of rooms that the match queue opens.</summary>
    public const string AutoMatched = "Auto-Matched";

    [ProtoMember(1)] public string RoomName { get; set; } = "";
    [ProtoMember(2)] public string RoomDescription { get; set; } = "";
}

public enum EVehicleType
{
    EVehicleTypeUnspecified = 0,
    EVehicleTypeGround = 1,
    EVehicleTypeFlight = 2
}

/// <summary>A vehicle that a room allows, or that a player brings to a match.</summary>
[ProtoContract]
public sealed class VehicleMiscInfo : WireRecord
{
    private string? _diyShareCode;

    [ProtoMember(1)] public string Guid { get; set; } = "";
    [ProtoMember(2)] public uint Version { get; set; }
    /// <summary>Name for players who do not have the vehicle.</summary>
    [ProtoMember(3)] public string DefaultDisplayName { get; set; } = "";
    /// <summary>Whether this is a player's own design, which comes with the room.</summary>
    [ProtoMember(4)] public bool IsDiy { get; set; }
    [ProtoMember(5)] public string DiyShareCode { get => _diyShareCode ?? ""; set => _diyShareCode = value; }
    [ProtoMember(6)] public int Rank { get; set; }
    [ProtoMember(7)] public EVehicleType VehicleType { get; set; }
    [ProtoMember(8)] public ESpawnPointType PreferSpawnPointType { get; set; }

    public bool ShouldSerializeDiyShareCode() => _diyShareCode != null;
    public void ResetDiyShareCode() => _diyShareCode = null;
}

[ProtoContract]
public sealed class MapMiscInfo : WireRecord
{
    private string? _diyShareCode;

    [ProtoMember(1)] public string Guid { get; set; } = "";
    [ProtoMember(2)] public uint Version { get; set; }
    [ProtoMember(3)] public string DefaultDisplayName { get; set; } = "";
    /// <summary>Whether this is a player's own design, which comes with the room.</summary>
    [ProtoMember(4)] public bool IsDiy { get; set; }
    [ProtoMember(5)] public string DiyShareCode { get => _diyShareCode ?? ""; set => _diyShareCode = value; }

    public bool ShouldSerializeDiyShareCode() => _diyShareCode != null;
    public void ResetDiyShareCode() => _diyShareCode = null;
}

[ProtoContract]
public sealed class RoomUserDefinedData : WireRecord
{
    [ProtoMember(1)] public List<BinaryData> UserDefineLists { get; } = [];
    [ProtoMember(2)] public BinaryData? MapUserDefined { get; set; }
}

/// <summary>Data that is sent in pieces.</summary>
[ProtoContract]
public sealed class BinaryData : WireRecord
{
    /// <summary>Hashes of the data's pieces, in order.</summary>
    [ProtoMember(1)] public uint[]? HashLists { get; set; }
}

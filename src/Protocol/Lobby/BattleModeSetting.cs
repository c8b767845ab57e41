using Network.Common;
using ProtoBuf;

namespace Network.Lobby;

public enum EBattleMode
{
    EBattleModeUnspecified = 0,
    EBattleModeTotalWar = 1,
    EBattleModeStandardWar = 2,
    EBattleModeCaptureZone = 3,
    EBattleModeParty = 4,
    EBattleModeReplay = 5
}

/// <summary>The mode of a room, with the general settings and those of that mode.</summary>
[ProtoContract]
public sealed class BattleModeSetting : WireRecord
{
    [ProtoMember(1)] public EBattleMode BattleMode { get; set; }
    [ProtoMember(2)] public BaseGameBattleSetting? BaseGameBattleSetting { get; set; }
    [ProtoMember(3)] public TotalWarGameBattleSetting? OptTotalWarSetting { get; set; }
    [ProtoMember(4)] public CaptureZoneGameBattleSetting? OptCaptureZoneGameBattleSetting { get; set; }
    [ProtoMember(5)] public StandardWarGameBattleSetting? OptStandardWarGameBattleSetting { get; set; }
    [ProtoMember(6)] public PartyGameBattleSetting? OptPartyGameBattleSetting { get; set; }
    [ProtoMember(7)] public ReplayGameBattleSetting? OptReplayGameBattleSetting { get; set; }
}

[ProtoContract]
public sealed class BaseGameBattleSetting : WireRecord
{
    [ProtoMember(1)] public uint BotNumber { get; set; }
    /// <summary>Seconds without aircraft after the loss of one.</summary>
    [ProtoMember(2)] public float AviationCd { get; set; }
    /// <summary>Kills needed for an aircraft, unless the room has only aircraft.</summary>
    [ProtoMember(3)] public uint KillForAviation { get; set; }
}

[ProtoContract]
public sealed class TotalWarGameBattleSetting : WireRecord
{
    /// <summary>Whether all players fight together against bots.</summary>
    [ProtoMember(1)] public bool IsPve { get; set; }
    [ProtoMember(2)] public bool IsEndless { get; set; }
}

[ProtoContract]
public sealed class StandardWarGameBattleSetting : WireRecord;

[ProtoContract]
public sealed class PartyGameBattleSetting : WireRecord
{
    [ProtoMember(1)] public bool CanFire { get; set; }
}

[ProtoContract]
public sealed class CaptureZoneGameBattleSetting : WireRecord
{
    [ProtoMember(1)] public Battle.CaptureZoneConfig? ZoneConfig { get; set; }
    /// <summary>Seconds from a loss to the next vehicle.</summary>
    [ProtoMember(2)] public float VehicleCoolDownTime { get; set; }
}

/// <summary>A room in which a reviewer watches a battle that is over.</summary>
[ProtoContract]
public sealed class ReplayGameBattleSetting : WireRecord
{
    [ProtoMember(1)] public ReplayFileIdentifier? ReplayFile { get; set; }
    [ProtoMember(2)] public uint BeReportedId { get; set; }
    [ProtoMember(3)] public string BeReportedNickName { get; set; } = "";
}

/*
 * Carries a room's combat rules as a protobuf-net record, with no logic or checks of its own.
 * Members are matched by their ProtoMember numbers and enums travel as numbers, so renumbering
 * either changes what the other side reads.
 */
using ProtoBuf;

namespace Network.Lobby;

public enum EDamageMode
{
    EDamageModeModuleBase = 0,
    EDamageModeHybrid = 1,
    EDamageModeHp = 2
}

public enum EShellStrength
{
    EShellStrengthLow = 0,
    EShellStrengthStandard = 1,
    EShellStrengthHigh = 2
}

public enum EGameDifficult
{
    EGameDifficultArcade = 0,
    EGameDifficultRealistic = 1
}

/// <summary>The rules of combat in a room.</summary>
[ProtoContract]
public sealed class GameModeInfo : WireRecord
{
    [ProtoMember(1)] public EDamageMode DamageMode { get; set; }
    [ProtoMember(2)] public EShellStrength ShellStrength { get; set; }
    [ProtoMember(3)] public float RepairTimeCoff { get; set; }
    [ProtoMember(4)] public bool IsAllowAutoAim { get; set; }
    [ProtoMember(5)] public bool IsMoonGravity { get; set; }
    [ProtoMember(6)] public bool IsDisplayPenetration { get; set; }
    [ProtoMember(7)] public bool DispersionMode { get; set; }
    /// <summary>
    /// Shares its enum with ZoomRatio but is set separately, so one can be arcade while the other
    /// is realistic.
    /// </summary>
    [ProtoMember(8)] public EGameDifficult RangeFinder { get; set; }
    [ProtoMember(9)] public EGameDifficult ZoomRatio { get; set; }
    [ProtoMember(10)] public bool BotSmoke { get; set; }
}

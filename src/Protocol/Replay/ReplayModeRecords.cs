/*
 * Carries a battle's score, capture zones and outcome; a ReplayKeyframe repeats score and zones,
 * so that playback can start midway, but not the outcome.
 */
using ProtoBuf;

namespace Network.Replay;

[ProtoContract]
public sealed class ReplayTeamScore : WireRecord
{
    [ProtoMember(1)] public int Team { get; set; }
    [ProtoMember(2)] public int Score { get; set; }
}

[ProtoContract]
public sealed class ReplayModeScore : WireRecord
{
    /// <summary>The team of the recording player, then its enemy.</summary>
    [ProtoMember(1)] public List<ReplayTeamScore> Scores { get; } = [];
}

[ProtoContract]
public sealed class ReplayCaptureZoneState : WireRecord
{
    [ProtoMember(1)] public int ZoneIndex { get; set; }
    /// <summary>
    /// Zero is not written, so a reader cannot tell team 0 from a missing value.
    /// </summary>
    [ProtoMember(2)] public int OwnerTeam { get; set; }
    [ProtoMember(3)] public float Progress { get; set; }
    /// <summary>
    /// Starts empty because an empty name is left out of the bytes and would otherwise read as
    /// null.
    /// </summary>
    [ProtoMember(4)] public string ZoneName { get; set; } = "";
    [ProtoMember(5)] public Battle.Vector3? Position { get; set; }
    [ProtoMember(6)] public float Radius { get; set; }
    /// <summary>Value of the enum <c>ECaptureStage</c>.</summary>
    [ProtoMember(7)] public int Stage { get; set; }
}

[ProtoContract]
public sealed class ReplayBattleEnd : WireRecord
{
    [ProtoMember(1)] public bool IsLocalPlayerWin { get; set; }
    [ProtoMember(2)] public int WinnerTeam { get; set; }
}

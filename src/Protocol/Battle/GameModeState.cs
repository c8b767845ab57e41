/*
 * Holds the score of a battle and the state of its mode as protobuf-net contracts. GameModeState
 * combines a base part, which contains the team scores, with optional parts for single modes. The
 * same GameModeScore also travels in RspBroadcastModeScore, next to the kills and damage of the
 * players. Updates run from BaseGameModeState.Set to GameModeScore.Set, which overwrites the
 * existing object.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

/// <summary>The score of a battle, and the additional state of its mode.</summary>
[ProtoContract]
public sealed class GameModeState : WireRecord
{
    [ProtoMember(1)] public BaseGameModeState? BaseGameModeState { get; set; }
    /// <summary>
    /// A null part is not written, while a part that exists is written even if its LeftTime is 0. A
    /// reader can thus tell the two apart.
    /// </summary>
    [ProtoMember(2)] public TotalWarGameModeState? OptTotalWarGameModeState { get; set; }
    [ProtoMember(3)] public StandardWarGameModeState? OptStandardWarGameModeState { get; set; }
    [ProtoMember(4)] public CaptureZoneGameModeState? OptCaptureZoneGameModeState { get; set; }
}

[ProtoContract]
public sealed class BaseGameModeState : WireRecord
{
    [ProtoMember(1)] public GameModeScore? Score { get; set; }

    /// <summary>
    /// Both states need a Score, as a null on either side throws. Only values are copied, so each
    /// state keeps its own score object.
    /// </summary>
    public void Set(BaseGameModeState other) => Score!.Set(other.Score!);
}

[ProtoContract]
public sealed class GameModeScore : PooledRecord
{
    [ProtoMember(1)] public float RedTeamScore { get; set; }
    [ProtoMember(2)] public float BlueTeamScore { get; set; }
    /// <summary>Score with which the team wins; 0 if no score ends the battle.</summary>
    [ProtoMember(3)] public float RedTeamTotalScore { get; set; }
    [ProtoMember(4)] public float BlueTeamTotalScore { get; set; }

    /// <summary>
    /// Copies the limits too, so a 0 in the other score removes a limit that was set here.
    /// </summary>
    public void Set(GameModeScore other)
    {
        RedTeamScore = other.RedTeamScore;
        BlueTeamScore = other.BlueTeamScore;
        RedTeamTotalScore = other.RedTeamTotalScore;
        BlueTeamTotalScore = other.BlueTeamTotalScore;
    }
}

[ProtoContract]
public sealed class RspBroadcastModeScore : PooledRecord
{
    [ProtoMember(1)] public GameModeScore? Score { get; set; }
    [ProtoMember(2)] public NestRecycleList<PlayerScore> PlayerScores { get; } = [];
}

/// <summary>Kills and damage of a player or bot. The server counts them, so that all games show the same.</summary>
[ProtoContract]
public sealed class PlayerScore : PooledRecord
{
    [ProtoMember(1)] public uint PlayerId { get; set; }
    [ProtoMember(2)] public int Kills { get; set; }
    [ProtoMember(3)] public int Damage { get; set; }
}

[ProtoContract]
public sealed class TotalWarGameModeState : WireRecord
{
    [ProtoMember(1)] public double LeftTime { get; set; }
}

[ProtoContract]
public sealed class StandardWarGameModeState : WireRecord
{
    [ProtoMember(1)] public double LeftTime { get; set; }
}

[ProtoContract]
public sealed class CaptureZoneGameModeState : WireRecord
{
    [ProtoMember(1)] public List<CaptureZoneState> CaptureZoneStates { get; } = [];
}

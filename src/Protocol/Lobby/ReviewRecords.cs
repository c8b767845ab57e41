/*
 * Carries a reviewer's work on reported players as pairs of Cmd and Rsp records. The reviewer
 * lists the players, watches one, then passes a verdict. BeReportedId names the player in both the
 * watch and the verdict command.
 */
using GServerSharedLibs.Message.Recycle;
using Network.Common;
using ProtoBuf;

namespace Network.Lobby;

/// <summary>The verdict of a reviewer.</summary>
public enum EReportOp
{
    /// <summary>
    /// Also what an unset ReportOp holds, so a missing verdict differs from each real one.
    /// </summary>
    EReportOpUnspecified = 0,
    EReportOpBan = 1,
    EReportOpIgnore = 2,
    EReportOpAgree = 3,
    EReportOpDisagree = 4
}

[ProtoContract]
public sealed class CmdListBeReportedUser : WireRecord, INonRecyclableMessage;

[ProtoContract]
public sealed class RspListBeReportedUser : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public List<IndexBeReporter> IndexBeReporters { get; } = [];
}

[ProtoContract]
public sealed class CmdWatchBeReportedUser : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint BeReportedId { get; set; }
}

[ProtoContract]
public sealed class RspWatchBeReportedUser : WireRecord, INonRecyclableMessage
{
    /// <summary>
    /// Reports only the outcome; RspConnectBattleServer is what sends the reviewer to the battle.
    /// </summary>
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
}

[ProtoContract]
public sealed class CmdOperateBeReportedUser : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint BeReportedId { get; set; }
    [ProtoMember(2)] public EReportOp ReportOp { get; set; }
}

[ProtoContract]
public sealed class RspOperateBeReportedUser : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
}

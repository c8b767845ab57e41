using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Common;

/// <summary>Who has reported a player, and why.</summary>
[ProtoContract]
public sealed class Reporter : WireRecord
{
    [ProtoMember(1)] public AccountInfo? AccountInfo { get; set; }
    [ProtoMember(2)] public string Reason { get; set; } = "";
}

/// <summary>A player whom others have reported.</summary>
[ProtoContract]
public sealed class BeReported : WireRecord
{
    [ProtoMember(1)] public int Id { get; set; }
    [ProtoMember(2)] public AccountInfo? AccountInfo { get; set; }
    [ProtoMember(3)] public List<Reporter> Reporters { get; } = [];
}

/// <summary>A row in the list of reports that wait for a verdict.</summary>
[ProtoContract]
public sealed class IndexBeReporter : WireRecord
{
    [ProtoMember(1)] public uint Id { get; set; }
    [ProtoMember(2)] public string NickName { get; set; } = "";
    [ProtoMember(3)] public List<string> Reasons { get; } = [];
    [ProtoMember(4)] public int AgreePlayerNumber { get; set; }
    [ProtoMember(5)] public int DisagreePlayerNumber { get; set; }
}

/// <summary>Identifies the recording of a battle.</summary>
[ProtoContract]
public sealed class ReplayFileIdentifier : WireRecord
{
    /// <summary>GUID of the battle server that stores the recording.</summary>
    [ProtoMember(1)] public string ContainerGuid { get; set; } = "";
    [ProtoMember(2)] public string FileName { get; set; } = "";
    [ProtoMember(3)] public int BattleVersion { get; set; }
}

[ProtoContract]
public sealed class ReplayFileShare : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public Lobby.OneRoom? OneRoom { get; set; }
    [ProtoMember(2)] public ReplayFileIdentifier? FileIdentifier { get; set; }
}

/// <summary>One message of a battle that a server has recorded.</summary>
[ProtoContract]
public sealed class ReplayRecordMessage : PooledRecord
{
    [ProtoMember(1)] public byte[]? Body { get; set; }
    [ProtoMember(2)] public double NetworkTime { get; set; }
}

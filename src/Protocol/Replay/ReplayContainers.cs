using ProtoBuf;

namespace Network.Replay;

/// <summary>A recorded message. Times are milliseconds since the recording began, and never decrease along a file.</summary>
[ProtoContract]
public sealed class ReplayEnvelope : WireRecord
{
    [ProtoMember(1)] public uint TimeMs { get; set; }
    /// <summary>A <see cref="ReplayMsgType"/>.</summary>
    [ProtoMember(2)] public uint MsgType { get; set; }
    [ProtoMember(3)] public byte[]? Body { get; set; }
}

/// <summary>Describes the battle that a replay file contains.</summary>
[ProtoContract]
public sealed class ReplayHeader : WireRecord
{
    [ProtoMember(1)] public int FormatVersion { get; set; }
    [ProtoMember(2)] public string GameVersion { get; set; } = "";
    [ProtoMember(3)] public string MapGuid { get; set; } = "";
    [ProtoMember(4)] public string MapName { get; set; } = "";
    [ProtoMember(5)] public string GameModeId { get; set; } = "";
    [ProtoMember(6)] public long RecordStartUtcMs { get; set; }
    /// <summary>The file is named after it at first. Lists show it, or its translation, unless the player has renamed the file.</summary>
    [ProtoMember(7)] public string Title { get; set; } = "";
    [ProtoMember(8)] public string LocalPlayerName { get; set; } = "";
    [ProtoMember(9)] public int LocalPlayerTeam { get; set; }
    [ProtoMember(10)] public int DamageMode { get; set; }
    [ProtoMember(11)] public int PoseIntervalMs { get; set; }
    /// <summary>
    /// Version of the map if it was an installed one, since it may have changed by the time the replay is watched. Empty in older files.
    /// </summary>
    [ProtoMember(12)] public string MapVersion { get; set; } = "";
    /// <summary>1 for the earth's gravity, 2 for the moon's; 0 in older files, where it is unknown.</summary>
    [ProtoMember(13)] public int Gravity { get; set; }
}

[ProtoContract]
public sealed class ReplayChunkHeader : WireRecord
{
    [ProtoMember(1)] public uint StartMs { get; set; }
    [ProtoMember(2)] public uint EndMs { get; set; }
    [ProtoMember(3)] public uint MsgCount { get; set; }
    /// <summary>The stored length, after compression.</summary>
    [ProtoMember(4)] public uint ByteLen { get; set; }
    [ProtoMember(5)] public bool Compressed { get; set; }
}

[ProtoContract]
public sealed class ReplayChunkIndexEntry : WireRecord
{
    [ProtoMember(1)] public ulong FileOffset { get; set; }
    [ProtoMember(2)] public uint StartMs { get; set; }
    [ProtoMember(3)] public uint EndMs { get; set; }
    /// <summary>Whether the chunk's first record is a keyframe.</summary>
    [ProtoMember(4)] public bool HasKeyframe { get; set; }
}

[ProtoContract]
public sealed class ReplayChunkIndex : WireRecord
{
    [ProtoMember(1)] public List<ReplayChunkIndexEntry> Chunks { get; } = [];
    [ProtoMember(2)] public uint[]? KeyframeTimesMs { get; set; }
}

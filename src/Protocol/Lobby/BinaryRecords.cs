using GServerSharedLibs.Message.Recycle;
using Network.Common;
using ProtoBuf;

namespace Network.Lobby;

/// <summary>A piece of a design or map on its way to a room.</summary>
[ProtoContract]
public sealed class CmdUploadBinary : WireRecord, INonRecyclableMessage
{
    /// <summary>The xxHash32 of the piece, by which rooms refer to it.</summary>
    [ProtoMember(1)] public uint Hash { get; set; }
    [ProtoMember(2)] public byte[]? Buffer { get; set; }
}

[ProtoContract]
public sealed class RspUploadBinary : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public uint Hash { get; set; }
}

[ProtoContract]
public sealed class CmdQueryBinary : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint Hash { get; set; }
}

[ProtoContract]
public sealed class RspQueryBinary : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public uint Hash { get; set; }
    [ProtoMember(3)] public byte[]? Buffer { get; set; }
}

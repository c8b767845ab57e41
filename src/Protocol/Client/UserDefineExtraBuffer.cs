using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Client;

/// <summary>What the parts of a design keep as bytes, by their rules.</summary>
[ProtoContract]
public sealed class UserDefineExtraBuffer : PooledRecord
{
    [ProtoMember(1)] public Dictionary<string, byte[]> RuleGuidBufferMaps { get; } = [];
}

using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Client;

/// <summary>Binary data of a design's parts, by the GUID of each part's record.</summary>
[ProtoContract]
public sealed class UserDefineExtraBuffer : PooledRecord
{
    [ProtoMember(1)] public Dictionary<string, byte[]> RuleGuidBufferMaps { get; } = [];
}

/*
 * Carries two floats, X and Y, as one poolable protobuf-net message.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

/// <summary>Texture coordinates.</summary>
[ProtoContract]
public sealed class Vector2 : PooledRecord
{
    [ProtoMember(1)] public float X { get; set; }
    [ProtoMember(2)] public float Y { get; set; }
}

using GServerSharedLibs.Interface;
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace WorkshopNetwork.Common;

/// <summary>The envelope of a message on the link to the workshop.</summary>
[ProtoContract]
public sealed class WorkshopMessage : PooledRecord, IMessagePayload
{
    [ProtoMember(1)] public byte[]? Body { get; set; }
    /// <summary>A <see cref="MessageID.MessageID"/>.</summary>
    [ProtoMember(2)] public uint MessageType { get; set; }
    /// <summary>The xxHash32 of the body.</summary>
    [ProtoMember(3)] public ulong Nonce { get; set; }

    /// <summary>Number of valid bytes in the body, which may be a longer, shared buffer. -1 if all bytes are valid.</summary>
    public int BodyLength { get; set; } = -1;

    public override void OnRecycled(bool isNested)
    {
        base.OnRecycled(isNested);
        BodyLength = -1;
    }
}

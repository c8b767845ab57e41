using GServerSharedLibs.Message.Recycle;

namespace GServerSharedLibs.Interface;

/// <summary>An envelope: the bytes of one record, its type, and a hash that reveals damage.</summary>
public interface IMessagePayload : IRecyclableMessage
{
    /// <summary>May be longer than its content, see <see cref="BodyLength"/>.</summary>
    byte[]? Body { get; set; }

    /// <summary>Valid bytes at the start of <see cref="Body"/>; -1 for all of it.</summary>
    int BodyLength { get; set; }
    uint MessageType { get; set; }
    ulong Nonce { get; set; }
}

using GServerSharedLibs.Message.Recycle;

namespace GServerSharedLibs.Interface;

/// <summary>An envelope: the bytes of one record, its type, and a hash that reveals damage.</summary>
public interface IMessagePayload : IRecyclableMessage
{
    /// <summary>May be longer than its content, see <see cref="BodyLength"/>.</summary>
    byte[]? Body { get; set; }

    /// <summary>Number of valid bytes at the start of <see cref="Body"/>; -1 if all are valid.</summary>
    int BodyLength { get; set; }
    uint MessageType { get; set; }
    ulong Nonce { get; set; }
}

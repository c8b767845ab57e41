using GServerSharedLibs.Message.Recycle;

namespace GServerSharedLibs.Interface;

/// <summary>An envelope: the bytes of one record, which record it is, and a hash by which damage shows.</summary>
public interface IMessagePayload : IRecyclableMessage
{
    /// <summary>May be longer than what it holds, see <see cref="BodyLength"/>.</summary>
    byte[]? Body { get; set; }

    /// <summary>Valid bytes at the start of <see cref="Body"/>; -1 for all of it.</summary>
    int BodyLength { get; set; }
    uint MessageType { get; set; }
    ulong Nonce { get; set; }
}

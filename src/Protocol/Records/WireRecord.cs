using ProtoBuf;

namespace Vantrel.Protocol;

/// <summary>
/// Base of messages and their parts. Unknown fields from a newer sender are kept and written again: a server or a replay may pass them on to
/// a client that understands them. <see cref="Wire.ReadKnownFields"/> drops them.
/// </summary>
public abstract class WireRecord : IExtensible
{
    private IExtension? _unknown;

    /// <summary>Resets the record for its next use.</summary>
    /// <param name="isNested">True to reset the records inside it as well; otherwise they still belong to the sender.</param>
    public virtual void OnRecycled(bool isNested) => _unknown = null;

    IExtension IExtensible.GetExtensionObject(bool createIfMissing) => Extensible.GetExtensionObject(ref _unknown, createIfMissing);
}

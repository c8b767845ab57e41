using ProtoBuf;

namespace Vantrel.Protocol;

/// <summary>
/// A message, or a part of one. What a newer sender put into it beyond the known fields is kept, and written again with
/// them: a server or a replay may pass it on to somebody who understands it. Only of players' messages it is left out, see
/// <see cref="Wire.ReadKnownFields"/>.
/// </summary>
public abstract class WireRecord : IExtensible
{
    private IExtension? _unknown;

    /// <summary>Makes the record as good as new for its next use. Derived records put back their own fields too.</summary>
    /// <param name="isNested">Its inner records go with it; otherwise they still belong to the sender and stay.</param>
    public virtual void OnRecycled(bool isNested) => _unknown = null;

    IExtension IExtensible.GetExtensionObject(bool createIfMissing) => Extensible.GetExtensionObject(ref _unknown, createIfMissing);
}

using ProtoBuf;

namespace Vantrel.Protocol;

/// <summary>
/// Reads and writes records in the Protocol Buffers encoding, without an envelope: messages, replays, blobs and caches. Their classes have the
/// attribute <see cref="ProtoContractAttribute"/> and derive from <see cref="WireRecord"/>.
/// </summary>
public static class Wire
{
    /// <summary>Maximum length of a record in bytes, more than any message or blob has. Longer ones are refused.</summary>
    public const int MaxRecordLength = 64 << 20;

    /// <summary>Memory budget of a message beside its texts and bytes: room for half a million small records.</summary>
    private const long MaxMemory = 64 << 20;

    public static byte[] Write<T>(T record) where T : WireRecord
    {
        var stream = new MemoryStream();
        Write(record, stream);
        return stream.ToArray();
    }

    /// <summary>Writes the record by its own type, even if the caller only knows a base of it.</summary>
    public static void Write<T>(T record, Stream to) where T : WireRecord
    {
        if (record.GetType() == typeof(T))
            WireModel.Model.Serialize(to, record);
        else
            WireModel.Model.Serialize(to, (object)record);
    }

    /// <summary>Reads a new record. Throws <see cref="BadDataException"/> if the bytes are invalid.</summary>
    /// <param name="mostMemory">Memory budget in bytes. Callers who know how many records to expect can set their own.</param>
    public static T Read<T>(ReadOnlySpan<byte> bytes, long mostMemory = MaxMemory) where T : WireRecord, new()
    {
        var record = new T();
        Merge(bytes, record, ref mostMemory);
        return record;
    }

    /// <summary>
    /// Reads a stranger's record without its unknown fields. Nothing would check these, and thousands of them take the library seconds.
    /// </summary>
    public static T ReadKnownFields<T>(ReadOnlySpan<byte> bytes, long mostMemory = MaxMemory) where T : WireRecord, new() => ReadKnownFields<T>(bytes, ref mostMemory);

    /// <summary>Reads one of several strangers' records that share a memory budget.</summary>
    public static T ReadKnownFields<T>(ReadOnlySpan<byte> bytes, ref long memoryBudget) where T : WireRecord, new()
    {
        var record = new T();
        Merge(bytes, record, ref memoryBudget, isKnownOnly: true);
        return record;
    }

    /// <summary>Reads into an existing record: numbers and texts in the bytes replace its own, lists grow.</summary>
    public static void Merge<T>(ReadOnlySpan<byte> bytes, T into) where T : WireRecord
    {
        long room = MaxMemory;
        Merge(bytes, into, ref room);
    }

    private static void Merge<T>(ReadOnlySpan<byte> bytes, T into, ref long room, bool isKnownOnly = false) where T : WireRecord
    {
        if (bytes.Length > MaxRecordLength)
            throw new BadDataException($"a {typeof(T).Name} of {bytes.Length >> 20} MB is too long");

        RecordSchema shape = RecordSchema.Of(typeof(T));
        if (!shape.TryValidate(bytes, ref room))
            throw new BadDataException(room < 0 ? $"a {typeof(T).Name} with that many parts is too large" : $"it is no {typeof(T).Name}: a part of it is longer than the rest, comes twice, or is nested without end");

        try
        {
            WireModel.Model.Deserialize(isKnownOnly ? shape.WithoutUnknown(bytes) : bytes, into);
        }
        catch (Exception e) when (e is ProtoException or EndOfStreamException or OverflowException or InvalidOperationException)
        {
            // The library throws an InvalidOperationException for much of what it cannot read.
            throw new BadDataException($"it is no {typeof(T).Name}: {e.Message}", e);
        }
    }

    /// <summary>
    /// Prepares the serialization of all records in the namespace of the given one. The first use of each costs milliseconds, so do it in the
    /// background.
    /// </summary>
    public static void Warm(Type neighbour)
    {
        foreach (Type type in neighbour.Assembly.GetTypes())
        {
            // Do not use Add, which fails if another thread has just begun to use the record.
            if (type.IsSubclassOf(typeof(WireRecord)) && !type.IsAbstract && type.Namespace == neighbour.Namespace)
                WireModel.Model[type].CompileInPlace();
        }
    }
}

using ProtoBuf;

namespace Vantrel.Protocol;

/// <summary>
/// Messages, replays, blobs and caches: records in the Protocol Buffers encoding, without anything around them. Their
/// classes carry <see cref="ProtoContractAttribute"/> and derive from <see cref="WireRecord"/>.
/// </summary>
public static class Wire
{
    /// <summary>Larger than any message or blob. What is longer is refused before anything is made of it.</summary>
    public const int MaxRecordLength = 64 << 20;

    /// <summary>What a message may take in memory beside its texts and bytes: room for half a million small records.</summary>
    private const long MaxMemory = 64 << 20;

    public static byte[] Write<T>(T record) where T : WireRecord
    {
        var stream = new MemoryStream();
        Write(record, stream);
        return stream.ToArray();
    }

    /// <summary>Writes what the record is, also if the caller only knows a base of it.</summary>
    public static void Write<T>(T record, Stream to) where T : WireRecord
    {
        if (record.GetType() == typeof(T))
            WireModel.Model.Serialize(to, record);
        else
            WireModel.Model.Serialize(to, (object)record);
    }

    /// <summary>A new record. Throws <see cref="BadDataException"/> if the bytes are none.</summary>
    /// <param name="mostMemory">For those who know better how many records there can be.</param>
    public static T Read<T>(ReadOnlySpan<byte> bytes, long mostMemory = MaxMemory) where T : WireRecord, new() => Read<T>(bytes, ref mostMemory);

    /// <summary>One of several messages that are kept together. It takes its memory from their common room.</summary>
    public static T Read<T>(ReadOnlySpan<byte> bytes, ref long memoryBudget) where T : WireRecord, new()
    {
        var record = new T();
        Merge(bytes, record, ref memoryBudget);
        return record;
    }

    /// <summary>A stranger's record, without what it has beyond the known fields: nobody could say how long that may be.</summary>
    public static T ReadKnownFields<T>(ReadOnlySpan<byte> bytes) where T : WireRecord, new()
    {
        var record = new T();
        long room = MaxMemory;
        Merge(bytes, record, ref room, isKnownOnly: true);
        return record;
    }

    /// <summary>Reads into a record that exists: fields in the bytes replace its own, lists grow.</summary>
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
            throw new BadDataException(room < 0 ? $"a {typeof(T).Name} with that many parts is too large" : $"it is no {typeof(T).Name}: a part of it is longer than the rest, or nested without end");

        try
        {
            WireModel.Model.Deserialize(isKnownOnly ? shape.WithoutUnknown(bytes) : bytes, into);
        }
        catch (Exception e) when (e is ProtoException or EndOfStreamException or OverflowException or InvalidOperationException)
        {
            // The library calls much of what it cannot read an invalid operation.
            throw new BadDataException($"it is no {typeof(T).Name}: {e.Message}", e);
        }
    }

    /// <summary>Prepares the records that lie beside this one: the first use of each costs milliseconds, so do it in the background.</summary>
    public static void Warm(Type neighbour)
    {
        foreach (Type type in neighbour.Assembly.GetTypes())
        {
            // Not by Add, which fails if another thread has just begun to use the record.
            if (type.IsSubclassOf(typeof(WireRecord)) && !type.IsAbstract && type.Namespace == neighbour.Namespace)
                WireModel.Model[type].CompileInPlace();
        }
    }
}

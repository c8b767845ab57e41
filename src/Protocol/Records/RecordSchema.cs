using System.Collections.Concurrent;
using System.Reflection;
using ProtoBuf;

namespace Vantrel.Protocol;

/// <summary>
/// Describes the fields of a record, to validate a whole message before the library reads it: its structure (protobuf wire format) and the
/// memory that it will take. The library believes the length of a text even if the record ends within it, so that 9 bytes can make it allocate a
/// gigabyte. And an empty record takes two bytes in a message, but a hundred in memory.
/// </summary>
internal sealed class RecordSchema(Type type)
{
    /// <summary>Approximate bytes in memory: an item's slot in a list, an empty list, and a text or array without its content.</summary>
    private const int Slot = 16, EmptyList = 32, EmptyText = 24;

    /// <summary>
    /// The library copies all unknown fields of a record each time it adds another one. This many copied bytes cost one byte of the memory
    /// budget.
    /// </summary>
    private const int BytesMovedPerByteTaken = 16;

    private static readonly ConcurrentDictionary<Type, RecordSchema> All = new();
    private static readonly Field Unknown = new(null, 64, 0) { CanRepeat = true };

    /// <summary>The record's fields by their numbers. Determined at the first use, since records may contain others of their own type.</summary>
    private Field[]? _fields;
    private int _memory;

    /// <param name="Record">Schema of the field's record, if it holds one.</param>
    /// <param name="Memory">Bytes in memory, without that record and the received bytes.</param>
    /// <param name="MemoryPerByte">Further bytes in memory for each received one, as the numbers of a list are packed in a message.</param>
    private readonly record struct Field(RecordSchema? Record, int Memory, int MemoryPerByte)
    {
        /// <summary>Whether a record may contain the field several times. True for lists, but not for arrays, whose numbers are packed.</summary>
        public bool CanRepeat { get; init; }
    }

    public static RecordSchema Of(Type type) => All.GetOrAdd(type, static type => new RecordSchema(type));

    /// <summary>Whether the structure of the message is valid, and the whole message fits into the memory budget.</summary>
    /// <param name="memoryBudget">Bytes of memory that the message may take beside its own length. Negative afterwards if that is not enough.</param>
    public bool TryValidate(ReadOnlySpan<byte> message, ref long memoryBudget) => TryValidate(message, depth: 0, ref memoryBudget);

    /// <summary>Removes the fields that the record does not have.</summary>
    /// <param name="message">A message that has passed <see cref="TryValidate(ReadOnlySpan{byte}, ref long)"/>.</param>
    public ReadOnlySpan<byte> WithoutUnknown(ReadOnlySpan<byte> message)
    {
        byte[] known = new byte[message.Length];
        return known.AsSpan(0, CopyKnown(message, known));
    }

    private int CopyKnown(ReadOnlySpan<byte> message, Span<byte> to)
    {
        int copied = 0;
        while (TryReadHead(message, out ulong key, out int head, out ulong length))
        {
            ReadOnlySpan<byte> content = message.Slice(head, (int)length);
            Field field = FieldOf(key);
            if (field != Unknown)
            {
                message[..head].CopyTo(to[copied..]);
                copied += head;
                if (field.Record is { } record)
                {
                    int left = record.CopyKnown(content, to[copied..]);
                    Shorten(to[..copied], left);
                    copied += left;
                }
                else
                {
                    content.CopyTo(to[copied..]);
                    copied += content.Length;
                }
            }

            message = message[(head + content.Length)..];
        }

        return copied;
    }

    /// <summary>
    /// Replaces the length at the end of a field's header, written with as many bytes as before. Of these, only the last is below 0x80.
    /// </summary>
    private static void Shorten(Span<byte> head, int length)
    {
        int first = head.Length - 1;
        while (head[first - 1] > 0x7F)
            first--;
        for (int i = first; i < head.Length; i++, length >>= 7)
            head[i] = (byte)(length & 0x7F | (i < head.Length - 1 ? 0x80 : 0));
    }

    private bool TryValidate(ReadOnlySpan<byte> rest, int depth, ref long memoryBudget)
    {
        if (depth > WireModel.Model.MaxDepth)
            return false;

        _fields ??= FindFields();
        memoryBudget -= _memory;
        long unknown = 0;
        ulong seen = 0;   // one bit for each field: no record has numbers above 63
        while (!rest.IsEmpty)
        {
            if (!TryReadHead(rest, out ulong key, out int head, out ulong length) || length > (ulong)(rest.Length - head))
                return false;

            Field field = FieldOf(key);

            // To bytes that come again, the library appends by copying all earlier ones: a crafted record of a few MB would take hours.
            ulong bit = field.CanRepeat ? 0 : 1UL << (int)(key >> 3);
            if ((seen & bit) != 0)
                return false;

            seen |= bit;
            memoryBudget -= field.Memory + (long)length * field.MemoryPerByte;
            if (field == Unknown)
                memoryBudget -= (unknown += head + (long)length) / BytesMovedPerByteTaken;
            if (memoryBudget < 0 || field.Record is { } record && ((WireType)(key & 7) != WireType.String || !record.TryValidate(rest.Slice(head, (int)length), depth + 1, ref memoryBudget)))
                return false;

            rest = rest[(head + (int)length)..];
        }

        return memoryBudget >= 0;
    }

    /// <summary>Reads the header of a field. For a varint, the header includes the number itself, and the length is 0.</summary>
    private static bool TryReadHead(ReadOnlySpan<byte> message, out ulong key, out int head, out ulong length)
    {
        ReadOnlySpan<byte> rest = message;
        bool isRead = TryReadNumber(ref rest, out key);
        length = 0;
        switch ((WireType)(key & 7))
        {
            case WireType.Varint:
                isRead = isRead && TryReadNumber(ref rest, out _);
                break;
            case WireType.String:
                isRead = isRead && TryReadNumber(ref rest, out length);
                break;
            case WireType.Fixed32:
                length = sizeof(uint);
                break;
            case WireType.Fixed64:
                length = sizeof(ulong);
                break;
            default:
                // Refuse everything else, including groups: an older way to nest, which no record uses.
                isRead = false;
                break;
        }

        head = message.Length - rest.Length;
        return isRead;
    }

    private Field FieldOf(ulong key) => key >> 3 is var number && number < (ulong)_fields!.Length ? _fields[number] : Unknown;

    private static bool TryReadNumber(ref ReadOnlySpan<byte> rest, out ulong number)
    {
        const int longest = 10;
        number = 0;
        for (int i = 0; i < rest.Length && i < longest; i++)
        {
            number |= (ulong)(rest[i] & 0x7F) << (7 * i);
            if (rest[i] > 0x7F)
                continue;

            rest = rest[(i + 1)..];
            return true;
        }

        return false;
    }

    private Field[] FindFields()
    {
        // An entry of a dictionary is a record with the key as field 1 and the value as field 2.
        // Do not ask the library's own model: another thread may just be adding this record to it.
        (int Number, Type Type)[] known = type.IsGenericType
            ? [.. type.GetGenericArguments().Select(static (held, i) => (i + 1, held))]
            :
            [
                .. from property in type.GetProperties(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly)
                   let field = property.GetCustomAttribute<ProtoMemberAttribute>()
                   where field is not null
                   select (field.Tag, property.PropertyType)
            ];
        var fields = new Field[known.Select(static field => field.Number).DefaultIfEmpty().Max() + 1];
        Array.Fill(fields, Unknown);
        int memory = EmptyText;
        foreach ((int number, Type held) in known)
        {
            fields[number] = FieldOf(held) with { CanRepeat = held.IsGenericType };
            memory += held.IsGenericType ? EmptyList + sizeof(long) : sizeof(long);
        }

        _memory = memory;
        return fields;
    }

    private static Field FieldOf(Type held)
    {
        bool isList = held.IsGenericType || held.IsArray && held != typeof(byte[]);
        Type item = held.IsArray && isList ? held.GetElementType()! : held.GetGenericArguments() is [var only] ? only : held;
        if (item.IsSubclassOf(typeof(WireRecord)) || item.IsGenericType && item.GetGenericTypeDefinition() == typeof(Dictionary<,>))
            return new Field(Of(item), Slot, 0);
        if (!item.IsValueType)
            return new Field(null, Slot + EmptyText, 0);
        return isList ? new Field(null, Slot, sizeof(long)) : default;
    }
}

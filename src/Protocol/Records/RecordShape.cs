using System.Collections.Concurrent;
using System.Reflection;
using ProtoBuf;

namespace Vantrel.Protocol;

/// <summary>
/// What the fields of a record hold. With it, <see cref="Wire"/> looks over a whole message before the library reads it. Where a record ends
/// within the length of a text, the library believes that length, and 9 bytes make it take a gigabyte. And an empty record has two bytes in a
/// message, but a hundred in memory.
/// </summary>
internal sealed class RecordShape(Type type)
{
    /// <summary>In bytes, about: a list's place for one of its items, an empty list, a text or an array without its content.</summary>
    private const int Slot = 16, EmptyList = 32, EmptyText = 24;

    /// <summary>The library moves all unknown fields of a record with each further one.</summary>
    private const int BytesMovedPerByteTaken = 16;

    private static readonly ConcurrentDictionary<Type, RecordShape> All = new();
    private static readonly Field Unknown = new(null, 64, 0);

    private Field[]? _fields;
    private int _memory;

    /// <param name="Record">What it holds, if that is a record.</param>
    /// <param name="Memory">What it takes, without the record and the bytes that came for it.</param>
    /// <param name="MemoryPerByte">Numbers of a list stand close together in a message.</param>
    private readonly record struct Field(RecordShape? Record, int Memory, int MemoryPerByte);

    public static RecordShape Of(Type type) => All.GetOrAdd(type, static type => new RecordShape(type));

    /// <summary>Whether each part of the message ends within the one around it.</summary>
    /// <param name="room">How many bytes of memory it may take beside its own length. Below 0 afterwards if that is not enough.</param>
    public bool Fits(ReadOnlySpan<byte> message, ref long room) => Fits(message, depth: 0, ref room);

    private bool Fits(ReadOnlySpan<byte> rest, int depth, ref long room)
    {
        if (depth > WireModel.Model.MaxDepth)
            return false;

        // By the fields' numbers. Found at the first use, as records may hold others of their own kind.
        Field[] fields = _fields ??= FindFields();
        room -= _memory;
        long unknown = 0;
        while (!rest.IsEmpty)
        {
            int left = rest.Length;
            if (!TryReadNumber(ref rest, out ulong key))
                return false;

            ulong length = 0;
            switch ((WireType)(key & 7))
            {
                case WireType.Varint when TryReadNumber(ref rest, out _):
                case WireType.String when TryReadNumber(ref rest, out length):
                    break;
                case WireType.Fixed32:
                    length = sizeof(uint);
                    break;
                case WireType.Fixed64:
                    length = sizeof(ulong);
                    break;
                default:
                    // Also groups, an older way to nest, which no record uses.
                    return false;
            }

            if (length > (ulong)rest.Length)
                return false;

            ulong number = key >> 3;
            Field field = number < (ulong)fields.Length ? fields[number] : Unknown;
            room -= field.Memory + (long)length * field.MemoryPerByte;
            if (field == Unknown)
                room -= (unknown += left - rest.Length + (long)length) / BytesMovedPerByteTaken;
            if (room < 0 || field.Record is { } record && !record.Fits(rest[..(int)length], depth + 1, ref room))
                return false;

            rest = rest[(int)length..];
        }

        return room >= 0;
    }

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
        // The library's own model is no place to ask for others: another thread may just be adding this record to it.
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
            fields[number] = FieldOf(held);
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

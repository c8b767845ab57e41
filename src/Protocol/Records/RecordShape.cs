using System.Collections.Concurrent;
using System.Reflection;
using ProtoBuf;

namespace Vantrel.Protocol;

/// <summary>
/// Which fields of a record hold others. With it, <see cref="Wire"/> looks over all lengths before the library reads a message. Where a record
/// ends within the length of a text, the library believes that length, and 9 bytes make it take a gigabyte.
/// </summary>
internal sealed class RecordShape(Type type)
{
    private static readonly ConcurrentDictionary<Type, RecordShape> All = new();

    private RecordShape?[]? _inner;

    /// <summary>By the fields' numbers. Found at the first use, as records may hold others of their own kind.</summary>
    private RecordShape?[] Inner => _inner ??= FindInner();

    public static RecordShape Of(Type type) => All.GetOrAdd(type, static type => new RecordShape(type));

    /// <summary>Whether each part of the message ends within the one around it.</summary>
    public bool Fits(ReadOnlySpan<byte> message) => Fits(message, depth: 0);

    private bool Fits(ReadOnlySpan<byte> rest, int depth)
    {
        if (depth > WireModel.Model.MaxDepth)
            return false;

        RecordShape?[] inner = Inner;
        while (!rest.IsEmpty)
        {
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

            ulong field = key >> 3;
            if (field < (ulong)inner.Length && inner[field] is { } record && !record.Fits(rest[..(int)length], depth + 1))
                return false;

            rest = rest[(int)length..];
        }

        return true;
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

    private RecordShape?[] FindInner()
    {
        // An entry of a dictionary is a record with the key as field 1 and the value as field 2.
        if (type.IsGenericType)
            return [null, .. type.GetGenericArguments().Select(OfRecord)];

        // The library's own model is no place to ask: another thread may just be adding this record to it.
        (int Number, Type Type)[] fields =
        [
            .. from property in type.GetProperties(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly)
               let field = property.GetCustomAttribute<ProtoMemberAttribute>()
               where field is not null
               select (field.Tag, property.PropertyType)
        ];
        var inner = new RecordShape?[fields.Select(static field => field.Number).DefaultIfEmpty().Max() + 1];
        foreach ((int number, Type held) in fields)
            inner[number] = OfRecord(held.GetGenericArguments() is [var item] ? item : held);
        return inner;
    }

    private static RecordShape? OfRecord(Type type) => type.IsSubclassOf(typeof(WireRecord)) || type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Dictionary<,>) ? Of(type) : null;
}

using System.Buffers.Binary;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>
/// The two chunks of a GLB file: JSON that describes, and the bytes it describes. Checks every count and offset before it allocates or
/// reads.
/// </summary>
public sealed class GlbFile
{
    internal const uint Magic = 0x46546C67, JsonChunk = 0x4E4F534A, BinaryChunk = 0x004E4942;

    /// <summary>Estimated memory of one JSON object in bytes, even of an empty one.</summary>
    private const int BytesPerJsonObject = 1000;

    /// <summary>
    /// Guard against decompression bombs: many accessors may refer to the same few bytes. Together they must not unpack to more than this.
    /// </summary>
    private long _memoryBudget = 1L << 30;

    public GlbFile(ReadOnlyMemory<byte> content)
    {
        ReadOnlySpan<byte> header = content.Span;
        if (header.Length < 12 || BinaryPrimitives.ReadUInt32LittleEndian(header) != Magic)
            throw new BadDataException("it is no GLB file");
        if (BinaryPrimitives.ReadUInt32LittleEndian(header[4..]) is var version and not 2)
            throw new BadDataException($"it has GLB version {version}, this game reads version 2");

        int at = 12;
        Json = NextChunk(content, ref at, JsonChunk);
        Binary = at < content.Length ? NextChunk(content, ref at, BinaryChunk) : default;
        ReserveMemory(CountInJson(content.Span, "{"u8) * BytesPerJsonObject);
        try
        {
            Description = JsonSerializer.Deserialize(Json.Span, GltfJson.Default.Gltf) ?? throw new BadDataException("its description is empty");
        }
        catch (JsonException e)
        {
            throw new BadDataException($"its description cannot be read: {e.Message}", e);
        }
    }

    /// <summary>The description as JSON text, for readers that need more of it than meshes and clips.</summary>
    public ReadOnlyMemory<byte> Json { get; }

    internal Gltf Description { get; }

    private ReadOnlyMemory<byte> Binary { get; }

    /// <summary>Counts these characters in the JSON of a file, be it valid or not. Each object has one "{", each further value a comma.</summary>
    internal static long CountInJson(ReadOnlySpan<byte> content, ReadOnlySpan<byte> characters)
    {
        long found = 0;
        for (long at = 12, length; at + 8 <= content.Length; at += 8 + length)
        {
            ReadOnlySpan<byte> chunk = content[(int)at..];
            length = BinaryPrimitives.ReadUInt32LittleEndian(chunk);
            if (BinaryPrimitives.ReadUInt32LittleEndian(chunk[4..]) != BinaryChunk)
                found += chunk[8..(int)Math.Min(8 + length, chunk.Length)].CountAny(characters);
        }

        return found;
    }

    /// <summary>The bytes of a buffer view, for instance an encoded image.</summary>
    public ReadOnlyMemory<byte> View(int number)
    {
        GltfBufferView view = Item(Description.BufferViews, number, "buffer view");
        if (view.Buffer != 0 || view.ByteOffset < 0 || view.ByteLength < 0 || view.ByteOffset > Binary.Length - view.ByteLength)
            throw new BadDataException($"buffer view {number} lies outside of the file");
        return Binary.Slice((int)view.ByteOffset, (int)view.ByteLength);
    }

    internal static T Item<T>(T?[]? items, int number, string what) where T : class =>
        items is not null && (uint)number < (uint)items.Length && items[number] is { } item
            ? item
            : throw new BadDataException($"there is no {what} {number}");

    /// <summary>
    /// Reads values made of floats only: vectors, quaternions, matrices. Missing last components keep those of <paramref name="fallback"/>.
    /// </summary>
    internal T[] Values<T>(int accessor, T fallback = default) where T : unmanaged
    {
        GltfAccessor source = Item(Description.Accessors, accessor, "accessor");
        T[] values = Allocate<T>(source);
        int parts = Unsafe.SizeOf<T>() / sizeof(float), given = PartsOf(source);
        if (given > parts)
            throw new BadDataException($"accessor {accessor} has {source.Type} values, too many components");
        if (given < parts)
            Array.Fill(values, fallback);

        Span<float> floats = MemoryMarshal.Cast<T, float>(values.AsSpan());
        if (source.BufferView is { } view)
            CopyFloats(source, ElementsOf(view, source.ByteOffset ?? 0, source.Count, given, source.ComponentType), given, floats, parts);
        if (source.Sparse is { } sparse)
        {
            GltfSparsePart replaced = sparse.Values ?? throw new BadDataException($"accessor {accessor} replaces values by nothing");
            int[] indices = ReadSparseIndices(sparse, source.Count);
            float[] fresh = new float[indices.Length * given];
            CopyFloats(source, ElementsOf(replaced.BufferView, replaced.ByteOffset, indices.Length, given, source.ComponentType), given, fresh, given);
            for (int i = 0; i < indices.Length; i++)
                fresh.AsSpan(i * given, given).CopyTo(floats[(indices[i] * parts)..]);
        }

        // Refuse NaN and infinity: a single one would spread through bounds, physics and shadows.
        return AreNumbers(floats) ? values : throw new BadDataException($"accessor {accessor} holds values that are no numbers");
    }

    internal int[] Integers(int accessor, int parts)
    {
        GltfAccessor source = Item(Description.Accessors, accessor, "accessor");
        if (PartsOf(source) != parts || source.BufferView is not { } view || source.Sparse is not null)
            throw new BadDataException($"accessor {accessor} holds no plain whole numbers");

        ReserveMemory((long)source.Count * parts * sizeof(int));
        return Integers(ElementsOf(view, source.ByteOffset ?? 0, source.Count, parts, source.ComponentType), source.ComponentType, parts);
    }

    /// <summary>Charges the memory budget. Call it before allocating anything whose size the file chooses.</summary>
    internal void ReserveMemory(long bytes)
    {
        _memoryBudget -= bytes;
        if (bytes < 0 || _memoryBudget < 0)
            throw new BadDataException("it describes more than a model can hold");
    }

    private static ReadOnlyMemory<byte> NextChunk(ReadOnlyMemory<byte> content, ref int at, uint kind)
    {
        ReadOnlySpan<byte> rest = content.Span[at..];
        if (rest.Length < 8 || BinaryPrimitives.ReadUInt32LittleEndian(rest[4..]) != kind)
            throw new BadDataException("its parts are not those of a GLB file");
        uint length = BinaryPrimitives.ReadUInt32LittleEndian(rest);
        if (length > rest.Length - 8)
            throw new BadDataException("it ends too early");

        int start = at + 8;
        at = start + (int)length;
        return content.Slice(start, (int)length);
    }

    private static int PartsOf(GltfAccessor accessor) => accessor.Type switch
    {
        "SCALAR" => 1,
        "VEC2" => 2,
        "VEC3" => 3,
        "VEC4" => 4,
        "MAT4" => 16,
        _ => throw new BadDataException($"values of the type '{accessor.Type}' are unknown")
    };

    private static int SizeOf(GltfComponent component) => component switch
    {
        GltfComponent.Byte or GltfComponent.UnsignedByte => 1,
        GltfComponent.Short or GltfComponent.UnsignedShort => 2,
        GltfComponent.UnsignedInt or GltfComponent.Float => 4,
        _ => throw new BadDataException($"components of the type {(int)component} are unknown")
    };

    /// <summary>Whether all values are finite: only infinity and NaN times 0 are not 0.</summary>
    private static bool AreNumbers(ReadOnlySpan<float> values)
    {
        Vector<float> sum = default;
        ReadOnlySpan<Vector<float>> blocks = MemoryMarshal.Cast<float, Vector<float>>(values);
        foreach (Vector<float> block in blocks)
            sum += block * 0;

        float rest = Vector.Sum(sum);
        foreach (float value in values[(blocks.Length * Vector<float>.Count)..])
            rest += value * 0;
        return rest == 0;
    }

    private static void CopyFloats(GltfAccessor source, Elements from, int given, Span<float> to, int parts)
    {
        if (source.ComponentType == GltfComponent.Float && from.Stride == given * sizeof(float) && given == parts)
        {
            MemoryMarshal.Cast<byte, float>(from.Bytes)[..(from.Count * parts)].CopyTo(to);
            return;
        }

        bool isShare = source.Normalized ?? false;
        for (int i = 0; i < from.Count; i++)
        {
            ReadOnlySpan<byte> element = from.Bytes[(i * from.Stride)..];
            for (int part = 0; part < given; part++)
                to[i * parts + part] = Component(element, part, source.ComponentType, isShare);
        }
    }

    /// <summary>A normalised integer stands for a fraction between -1 or 0 and 1.</summary>
    private static float Component(ReadOnlySpan<byte> element, int part, GltfComponent type, bool isShare) => type switch
    {
        GltfComponent.Float => BinaryPrimitives.ReadSingleLittleEndian(element[(part * 4)..]),
        GltfComponent.UnsignedInt => BinaryPrimitives.ReadUInt32LittleEndian(element[(part * 4)..]),
        GltfComponent.UnsignedShort => BinaryPrimitives.ReadUInt16LittleEndian(element[(part * 2)..]) / (isShare ? 65535f : 1),
        GltfComponent.Short when isShare => MathF.Max(BinaryPrimitives.ReadInt16LittleEndian(element[(part * 2)..]) / 32767f, -1),
        GltfComponent.Short => BinaryPrimitives.ReadInt16LittleEndian(element[(part * 2)..]),
        GltfComponent.UnsignedByte => element[part] / (isShare ? 255f : 1),
        _ => isShare ? MathF.Max((sbyte)element[part] / 127f, -1) : (sbyte)element[part]
    };

    private static int[] Integers(Elements from, GltfComponent type, int parts)
    {
        int[] values = new int[from.Count * parts];
        for (int i = 0; i < from.Count; i++)
        {
            ReadOnlySpan<byte> element = from.Bytes[(i * from.Stride)..];
            for (int part = 0; part < parts; part++)
            {
                values[i * parts + part] = type switch
                {
                    GltfComponent.UnsignedInt => BinaryPrimitives.ReadInt32LittleEndian(element[(part * 4)..]),
                    GltfComponent.UnsignedShort => BinaryPrimitives.ReadUInt16LittleEndian(element[(part * 2)..]),
                    GltfComponent.UnsignedByte => element[part],
                    _ => throw new BadDataException($"components of the type {type} cannot count")
                };
            }
        }

        return values;
    }

    private T[] Allocate<T>(GltfAccessor accessor) where T : unmanaged
    {
        ReserveMemory((long)accessor.Count * Unsafe.SizeOf<T>());
        // Most of these arrays live as long as their mesh. Pinned, they are never moved by a garbage collection, which would hold up a battle
        // that reads a new kind of tank.
        return GC.AllocateArray<T>(accessor.Count, pinned: true);
    }

    /// <summary>Indices of the values that a sparse accessor replaces.</summary>
    private int[] ReadSparseIndices(GltfSparse sparse, int count)
    {
        if (sparse.Indices is not { } source || sparse.Count < 0 || sparse.Count > count)
            throw new BadDataException("replaced values are not described");

        int[] indices = Integers(ElementsOf(source.BufferView, source.ByteOffset, sparse.Count, 1, source.ComponentType), source.ComponentType, 1);
        foreach (int index in indices)
        {
            if ((uint)index >= (uint)count)
                throw new BadDataException($"value {index} cannot be replaced, there are {count}");
        }

        return indices;
    }

    private Elements ElementsOf(int view, long offset, int count, int parts, GltfComponent type)
    {
        ReadOnlySpan<byte> bytes = View(view).Span;
        int size = parts * SizeOf(type), stride = Description.BufferViews![view].ByteStride ?? size;
        if (count < 0 || offset < 0 || stride < size || offset > bytes.Length || count > 0 && (long)(count - 1) * stride + size > bytes.Length - offset)
            throw new BadDataException($"{count} values do not fit into buffer view {view}");
        return new Elements(bytes[(int)offset..], stride, count);
    }

    /// <summary>Elements of equal size, <paramref name="stride"/> bytes from one to the next.</summary>
    private readonly ref struct Elements(ReadOnlySpan<byte> bytes, int stride, int count)
    {
        public readonly ReadOnlySpan<byte> Bytes = bytes;
        public readonly int Stride = stride, Count = count;
    }
}

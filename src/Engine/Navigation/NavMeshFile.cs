/*
 * Converts a navigation mesh to bytes and back, with its numbers little-endian on every machine.
 * Write and Read walk the same layout from front to back, each slicing off what it has handled, so
 * a change to a section belongs in both and in Length. Read throws BadDataException when a check
 * fails.
 */
using System.Buffers.Binary;
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>A navigation mesh as a file (<c>*.navmesh</c>): a header with the counts, then corners, indices and areas.</summary>
public static class NavMeshFile
{
    private const int HeaderLength = 12;
    private const uint Magic = 0x564E4756; // "VGNV"

    /// <summary>Limit against damaged files: far more than a map needs.</summary>
    private const int MaxTriangles = 2_000_000;

    public static byte[] Write(NavMeshData data)
    {
        byte[] file = new byte[Length(data.Vertices.Length, data.TriangleCount)];
        BinaryPrimitives.WriteUInt32LittleEndian(file, Magic);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(4), data.Vertices.Length);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(8), data.TriangleCount);
        Span<byte> rest = file.AsSpan(HeaderLength);
        foreach (float value in MemoryMarshal.Cast<Vector3, float>(data.Vertices.AsSpan()))
        {
            BinaryPrimitives.WriteSingleLittleEndian(rest, value);
            rest = rest[4..];
        }

        foreach (int index in data.Indices)
        {
            BinaryPrimitives.WriteInt32LittleEndian(rest, index);
            rest = rest[4..];
        }

        data.Areas.CopyTo(rest);
        return file;
    }

    public static NavMeshData Read(ReadOnlySpan<byte> file)
    {
        if (file.Length < HeaderLength || BinaryPrimitives.ReadUInt32LittleEndian(file) != Magic)
            throw new BadDataException("it holds no navigation mesh");

        int corners = BinaryPrimitives.ReadInt32LittleEndian(file[4..]);
        int triangles = BinaryPrimitives.ReadInt32LittleEndian(file[8..]);
        // Runs before the arrays are allocated, so damaged counts cannot ask for huge ones. The
        // length must match exactly: 4 corners and 2 triangles need 12 + 48 + 26 = 86 bytes.
        if (triangles is < 0 or > MaxTriangles || corners < 0 || corners > triangles * 3L || file.Length != Length(corners, triangles))
            throw new BadDataException($"a navigation mesh of {triangles} triangles with {corners} corners does not fit its {file.Length} bytes");

        var vertices = new Vector3[corners];
        ReadOnlySpan<byte> rest = file[HeaderLength..];
        foreach (ref float value in MemoryMarshal.Cast<Vector3, float>(vertices.AsSpan()))
        {
            value = BinaryPrimitives.ReadSingleLittleEndian(rest);
            if (!float.IsFinite(value))
                throw new BadDataException("a corner of the navigation mesh is nowhere");
            rest = rest[4..];
        }

        int[] indices = new int[triangles * 3];
        foreach (ref int index in indices.AsSpan())
        {
            index = BinaryPrimitives.ReadInt32LittleEndian(rest);
            // The cast turns negative indices into large numbers, so one comparison rejects both
            // ends of the range.
            if ((uint)index >= (uint)corners)
                throw new BadDataException($"the navigation mesh has no corner {index}");
            rest = rest[4..];
        }

        // Exactly one byte for each triangle is left here, because the length matched the counts.
        byte[] areas = rest.ToArray();
        // Areas serve as shift counts on an int mask, where C# keeps only the low five bits: 32
        // would pass for 0.
        if (areas.Any(static area => area > 31))
            throw new BadDataException("the navigation mesh has kinds of ground that do not exist");
        return new NavMeshData(vertices, indices, areas);
    }

    /// <summary>
    /// Three floats for each corner; three ints and an area byte for each triangle.
    /// </summary>
    private static long Length(long corners, long triangles) => HeaderLength + corners * 12 + triangles * 13;
}

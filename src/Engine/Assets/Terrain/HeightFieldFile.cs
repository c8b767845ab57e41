/*
 * Converts a HeightField to bytes and back. Write takes the lowest height and the step from the
 * field itself, so the 16 bits span just its own range. Read checks the mark, the header's ranges
 * and the exact file length before it allocates the arrays. Both rely on the same offsets, sample
 * size and bit order, so a change to the layout must be made in both.
 */
using System.Buffers.Binary;
using System.Collections;

namespace Vantrel.Engine;

/// <summary>
/// A height field as a file (<c>*.heights</c>): cells along X and Z, cell size, lowest height and the height of one step,
/// then 16 bits for each sample, in steps above the lowest. On a map with 300 metres between valley and summit a step is finer than half a
/// centimetre. If there are holes, a bit for each cell follows.
/// </summary>
public static class HeightFieldFile
{
    private const int HeaderLength = 24;
    private const uint Magic = 0x54484756; // "VGHT"
    private const int MaxCells = 8192;

    public static byte[] Write(HeightField field)
    {
        float lowest = field.Heights.Min(), highest = field.Heights.Max();
        // The minimum range keeps the step above zero: in a flat field each sample is then 0 /
        // step = 0, not 0 / 0. With heights from 10 to 75.535 the step is about 0.001, and 12.5 is
        // stored as 2500.
        float step = Math.Max(highest - lowest, 1e-3f) / ushort.MaxValue;
        int end = HeaderLength + field.Heights.Length * 2;
        byte[] file = new byte[end + (field.Holes is { } cells ? BytesFor(cells.Length) : 0)];
        BinaryPrimitives.WriteUInt32LittleEndian(file, Magic);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(4), field.CellsX);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(8), field.CellsZ);
        BinaryPrimitives.WriteSingleLittleEndian(file.AsSpan(12), field.CellSize);
        BinaryPrimitives.WriteSingleLittleEndian(file.AsSpan(16), lowest);
        BinaryPrimitives.WriteSingleLittleEndian(file.AsSpan(20), step);
        for (int i = 0; i < field.Heights.Length; i++)
            BinaryPrimitives.WriteUInt16LittleEndian(file.AsSpan(HeaderLength + i * 2), (ushort)MathF.Round((field.Heights[i] - lowest) / step));
        // BitArray puts the first cell into the lowest bit of a byte, which the shift in Read
        // depends on.
        if (field.Holes is { } holes)
            new BitArray(holes).CopyTo(file, end);
        return file;
    }

    public static HeightField Read(ReadOnlySpan<byte> file)
    {
        if (file.Length < HeaderLength || BinaryPrimitives.ReadUInt32LittleEndian(file) != Magic)
            throw new BadDataException("it holds no heights");

        int cellsX = BinaryPrimitives.ReadInt32LittleEndian(file[4..]), cellsZ = BinaryPrimitives.ReadInt32LittleEndian(file[8..]);
        float cellSize = BinaryPrimitives.ReadSingleLittleEndian(file[12..]);
        float lowest = BinaryPrimitives.ReadSingleLittleEndian(file[16..]), step = BinaryPrimitives.ReadSingleLittleEndian(file[20..]);
        // The negated comparison also rejects NaN, and the sum is not finite if one of its parts
        // is not. This must precede the products below: at 8192 cells a side, the 8193 x 8193
        // samples of two bytes still fit an int.
        if (cellsX is < 1 or > MaxCells || cellsZ is < 1 or > MaxCells || !(cellSize > 0) || !float.IsFinite(cellSize + lowest + step))
            throw new BadDataException($"a ground of {cellsX} x {cellsZ} cells of {cellSize} m cannot be");

        int count = (cellsX + 1) * (cellsZ + 1);
        int end = HeaderLength + count * 2;
        // No flag tells of holes, only the length does. For 2 x 2 cells there are 9 heights, so
        // the file has 24 + 18 = 42 bytes, or 43 with holes. There is at least one cell, so the
        // two lengths always differ.
        bool hasHoles = file.Length == end + BytesFor(cellsX * cellsZ);
        if (file.Length != end && !hasHoles)
            throw new BadDataException($"a ground of {cellsX} x {cellsZ} cells has {count} heights, but the file is {file.Length} bytes long");

        float[] heights = new float[count];
        for (int i = 0; i < count; i++)
            heights[i] = lowest + BinaryPrimitives.ReadUInt16LittleEndian(file[(HeaderLength + i * 2)..]) * step;
        if (!hasHoles)
            return new HeightField(cellsX, cellsZ, cellSize, heights);

        bool[] holes = new bool[cellsX * cellsZ];
        for (int i = 0; i < holes.Length; i++)
            holes[i] = (file[end + i / 8] >> i % 8 & 1) != 0;
        return new HeightField(cellsX, cellsZ, cellSize, heights, holes);
    }

    /// <summary>
    /// Rounds up, so that 9 bits take 2 bytes.
    /// </summary>
    private static int BytesFor(int bits) => (bits + 7) / 8;
}

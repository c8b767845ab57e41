/*
 * Checks typed writes against a buffer's fixed size, then passes them as raw bytes to the
 * subclass.
 */
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

public enum BufferUse { Vertices, Indices, Storage }

/// <summary>GPU memory that shaders and draw calls read.</summary>
public abstract class GpuBuffer(int bytes) : IDisposable
{
    public int Bytes { get; } = bytes;

    /// <summary>
    /// The offset counts bytes, not elements: four floats at offset 16 fill bytes 16 to 31.
    /// </summary>
    public void Write<T>(int offset, ReadOnlySpan<T> data) where T : unmanaged
    {
        ReadOnlySpan<byte> bytes = MemoryMarshal.AsBytes(data);
        if (offset < 0 || offset + bytes.Length > Bytes)
            throw new ArgumentOutOfRangeException(nameof(offset), $"{bytes.Length} bytes at {offset} do not fit into a buffer of {Bytes}.");
        // Empty data never reaches the subclass, though its offset is still checked.
        if (bytes.Length > 0)
            WriteBytes(offset, bytes);
    }

    public abstract void Dispose();
    protected abstract void WriteBytes(int offset, ReadOnlySpan<byte> data);
}

/// <summary>A stretch of a buffer.</summary>
public readonly record struct BufferRange(GpuBuffer Buffer, int Offset, int Bytes);

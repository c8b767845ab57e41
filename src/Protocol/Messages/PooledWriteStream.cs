using System.Buffers;

namespace GServerSharedLibs.Message;

/// <summary>Reusable buffer for serializing messages, one at a time. Keeps its memory unless a message was unusually long.</summary>
public sealed class PooledWriteStream : Stream
{
    public const int RETAIN_LIMIT = 65536;

    private byte[] _buffer = [];
    private int _length;

    public override bool CanRead => false;
    public override bool CanSeek => false;
    public override bool CanWrite => true;
    public override long Length => _length;

    public override long Position
    {
        get => _length;
        set => throw new NotSupportedException();
    }

    /// <summary>The collected bytes. Valid up to <see cref="Length"/>, until the next change.</summary>
    public byte[] GetBuffer() => _buffer;

    public void Reset() => _length = 0;

    /// <summary>Releases the buffer if it is long.</summary>
    public void Clear()
    {
        _length = 0;
        if (_buffer.Length <= RETAIN_LIMIT)
            return;

        ArrayPool<byte>.Shared.Return(_buffer);
        _buffer = [];
    }

    public override void Write(byte[] buffer, int offset, int count) => Write(buffer.AsSpan(offset, count));

    public override void Write(ReadOnlySpan<byte> bytes)
    {
        EnsureCapacity(_length + bytes.Length);
        bytes.CopyTo(_buffer.AsSpan(_length));
        _length += bytes.Length;
    }

    public override void WriteByte(byte value) => Write([value]);

    public override void Flush()
    {
    }

    public override int Read(byte[] buffer, int offset, int count) => throw new NotSupportedException();

    public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();

    public override void SetLength(long value) => throw new NotSupportedException();

    private void EnsureCapacity(int required)
    {
        if (_buffer.Length >= required)
            return;

        byte[] larger = ArrayPool<byte>.Shared.Rent(Math.Max(required, 1024));
        _buffer.AsSpan(0, _length).CopyTo(larger);
        if (_buffer.Length > 0)
            ArrayPool<byte>.Shared.Return(_buffer);
        _buffer = larger;
    }
}

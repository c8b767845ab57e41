namespace Vantrel.Server;

/// <summary>The files of a form are written to the disk as they come. This ends a request once what is still to come would not leave the room that the database needs.</summary>
internal sealed class FormBody(Stream body, long announced, Uploads uploads) : Stream
{
    /// <summary>What is smaller lies in memory, or does no harm: players can sign in on a full disk.</summary>
    private const int Step = 1 << 20;

    private long _read, _nextCheck = Step;

    public override bool CanRead => true;
    public override bool CanSeek => false;
    public override bool CanWrite => false;
    public override long Length => throw new NotSupportedException();
    public override long Position { get => throw new NotSupportedException(); set => throw new NotSupportedException(); }

    public override async ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken token = default)
    {
        int count = await body.ReadAsync(buffer, token);
        _read += count;
        if (_read >= _nextCheck)
        {
            _nextCheck = _read + Step;
            try
            {
                uploads.CheckRoom(uploads.Folder, Math.Max(0, announced - _read));
            }
            catch (BadDataException e)
            {
                throw new BadHttpRequestException(e.Message, StatusCodes.Status507InsufficientStorage, e);
            }
        }

        return count;
    }

    public override Task<int> ReadAsync(byte[] buffer, int offset, int count, CancellationToken token) => ReadAsync(buffer.AsMemory(offset, count), token).AsTask();
    public override int Read(byte[] buffer, int offset, int count) => throw new NotSupportedException();
    public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();
    public override void SetLength(long value) => throw new NotSupportedException();
    public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();

    public override void Flush()
    {
    }
}

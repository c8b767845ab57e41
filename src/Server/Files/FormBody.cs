namespace Vantrel.Server;

/// <summary>
/// The files of a form are written to the disk as they come, and lie there for as long as the sender likes. This ends a request once what is
/// still to come would not leave the room that the database needs, or the sender's home has too much there.
/// </summary>
internal sealed class FormBody(Stream body, long announced, ulong home, Uploads uploads, Household household) : Stream
{
    /// <summary>What is smaller lies in memory, or does no harm: players can sign in on a full disk.</summary>
    private const int Step = 1 << 20;

    private long _read, _counted;

    public override bool CanRead => true;
    public override bool CanSeek => false;
    public override bool CanWrite => false;
    public override long Length => throw new NotSupportedException();
    public override long Position { get => throw new NotSupportedException(); set => throw new NotSupportedException(); }

    public override async ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken token = default)
    {
        int count = await body.ReadAsync(buffer, token);
        _read += count;
        if (_read - _counted >= Step)
        {
            long fresh = _read - _counted;
            _counted = _read;
            try
            {
                household.Take(home, fresh, uploads.CheckRoom(uploads.Folder, Math.Max(0, announced - _read)));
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

    protected override void Dispose(bool disposing)
    {
        household.Done(home, _counted);
        _counted = 0;
        base.Dispose(disposing);
    }
}

namespace Vantrel.Server;

/// <summary>
/// Request body of a form, with a disk quota. Its files are written to the disk as they arrive, and stay for as long as the sender takes. This
/// stream ends the request once the rest would take the disk space that the database needs, or the sender's subnet exceeds its quota.
/// </summary>
internal sealed class LimitedFormStream(Stream body, ulong subnet, Uploads uploads, DiskSpace disk, SubnetQuotas quotas) : Stream
{
    /// <summary>Bytes between two checks. Smaller bodies are not checked, so that players can sign in even when the disk is full.</summary>
    private const int Step = 1 << 20;

    private long _read, _nextCheck = Step, _expected;

    public override bool CanRead => true;
    public override bool CanSeek => false;
    public override bool CanWrite => false;
    public override long Length => throw new NotSupportedException();
    public override long Position { get => throw new NotSupportedException(); set => throw new NotSupportedException(); }

    /// <summary>Reserves space for this many bytes in total, unless they are few. Throws <see cref="LimitException"/> if that is refused.</summary>
    public void Reserve(long bytes)
    {
        if (bytes < Step)
            return;

        long free = disk.Require(uploads.Folder, Math.Max(bytes, _expected) - _read);
        if (bytes <= _expected)
            return;

        long more = bytes - _expected;
        _expected = bytes;
        quotas.ReserveUpload(subnet, more, free);
    }

    public override async ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken token = default)
    {
        // Fill the buffer, as MultipartForm needs it.
        int count = await body.ReadAtLeastAsync(buffer, buffer.Length, throwOnEndOfStream: false, token);
        _read += count;
        if (_read >= _nextCheck)
        {
            _nextCheck = _read + Step;
            try
            {
                Reserve(_read);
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
        quotas.ReleaseUpload(subnet, _expected);
        _expected = 0;
        base.Dispose(disposing);
    }
}

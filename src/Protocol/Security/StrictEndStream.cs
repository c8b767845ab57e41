namespace Vantrel.Protocol;

/// <summary>
/// A stream for decoders that read zeros beyond the end of a file, and would go on for ever. It throws after a limited number of reads beyond the
/// end, so that a picture that lacks only a little can still be shown.
/// </summary>
public sealed class StrictEndStream(byte[] content) : MemoryStream(content, writable: false)
{
    private const int MaxBytesBeyond = 1 << 20;

    private int _beyond;

    public override int ReadByte() => Count(base.ReadByte(), -1);

    public override int Read(byte[] buffer, int offset, int count) => Count(base.Read(buffer, offset, count), 0);

    public override int Read(Span<byte> buffer) => Count(base.Read(buffer), 0);

    /// <summary>
    /// Moves the position. If a part claims a negative length, or more than the rest of the file, moves to the end: if the position went back,
    /// decoders would read the same part for ever.
    /// </summary>
    public override long Seek(long offset, SeekOrigin origin) =>
        origin == SeekOrigin.Current && (offset < 0 || offset > Length - Position) ? base.Seek(0, SeekOrigin.End) : base.Seek(offset, origin);

    private int Count(int answer, int end) => answer != end || ++_beyond < MaxBytesBeyond ? answer : throw new EndOfStreamException("it has no end");
}

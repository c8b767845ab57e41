namespace Vantrel.Protocol;

/// <summary>
/// Bytes for decoders that take the end of a file for zeros: one that looks there for something else would look forever. Here it fails,
/// after as much as a picture may lack that can still be shown.
/// </summary>
public sealed class StrictEndStream(byte[] content) : MemoryStream(content, writable: false)
{
    private const int MaxBytesBeyond = 1 << 20;

    private int _beyond;

    public override int ReadByte() => Count(base.ReadByte(), -1);

    public override int Read(byte[] buffer, int offset, int count) => Count(base.Read(buffer, offset, count), 0);

    public override int Read(Span<byte> buffer) => Count(base.Read(buffer), 0);

    /// <summary>A part that claims to be longer than the file, or to have less than no length, ends it: going back, decoders would read the same forever.</summary>
    public override long Seek(long offset, SeekOrigin origin) =>
        origin == SeekOrigin.Current && (offset < 0 || offset > Length - Position) ? base.Seek(0, SeekOrigin.End) : base.Seek(offset, origin);

    private int Count(int answer, int end) => answer != end || ++_beyond < MaxBytesBeyond ? answer : throw new EndOfStreamException("it has no end");
}

namespace Vantrel.Protocol;

/// <summary>
/// Bytes for decoders that take the end of a file for zeros: one that looks there for something else would look forever. Here it fails,
/// after as much as a picture may lack that can still be shown.
/// </summary>
public sealed class EndingStream(byte[] content) : MemoryStream(content, writable: false)
{
    private const int MostBeyond = 1 << 20;

    private int _beyond;

    public override int ReadByte() => Count(base.ReadByte(), -1);

    public override int Read(byte[] buffer, int offset, int count) => Count(base.Read(buffer, offset, count), 0);

    public override int Read(Span<byte> buffer) => Count(base.Read(buffer), 0);

    private int Count(int answer, int end) => answer != end || ++_beyond < MostBeyond ? answer : throw new EndOfStreamException("it has no end");
}

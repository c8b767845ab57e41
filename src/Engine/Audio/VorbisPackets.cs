using System.Buffers.Binary;
using NVorbis;
using NVorbis.Contracts;
using IPacketProvider = NVorbis.Contracts.IPacketProvider;

namespace Vantrel.Engine;

/// <summary>
/// Reads the packets of the first stream in an OGG file, for the decoder of NVorbis. Throws a <see cref="BadDataException"/> where a few bytes would
/// keep that decoder busy for ever, or make it take gigabytes. The library's own reader of OGG files lets such files through.
/// </summary>
internal sealed class VorbisPackets(byte[] file) : IPacketProvider
{
    private const int PageHeaderLength = 27, SerialAt = 14, CommentHeader = 1, Headers = 3;

    /// <summary>Limit on the values of all codebooks together. Encoders use up to 64,000.</summary>
    private const long MaxCodebookValues = 250_000;

    /// <summary>
    /// Limit on the entries that the decoder looks at to find long codes, for each byte of the file, as it searches a codebook from its beginning.
    /// No encoder gets there: the codebooks have up to 6,561 entries, and only codes of more than ten bits are searched for.
    /// </summary>
    private const long MaxSearchedEntriesPerByte = 5000;

    // The decoder does not need the comments, which can claim any length.
    private static readonly byte[] NoComments = [3, .. "vorbis"u8, 0, 0, 0, 0, 0, 0, 0, 0];

    private readonly Queue<Packet> _packets = [];
    private readonly MemoryStream _unfinished = new();
    private int _at, _count;
    private long _codebookValues, _longestCodebook, _entriesToSearch = MaxSearchedEntriesPerByte * file.Length;

    /// <summary>
    /// Position after the last sample, as the last page has it; negative if it is unknown. The decoder does not get it: if more than the last packet
    /// has to be cut off, it loops for ever.
    /// </summary>
    public long End { get; private set; } = -1;

    public bool CanSeek => false;
    public int StreamSerial => BinaryPrimitives.ReadInt32LittleEndian(file.AsSpan(SerialAt));

    public IPacket? GetNextPacket() => PeekNextPacket() is null ? null : _packets.Dequeue();

    public IPacket? PeekNextPacket()
    {
        while (_packets.Count == 0)
        {
            if (!ReadPage())
                return null;
        }

        return _packets.Peek();
    }

    public long SeekTo(long granulePos, int preRoll, GetPacketGranuleCount getPacketGranuleCount) => throw new NotSupportedException();
    public long GetGranuleCount() => throw new NotSupportedException();

    /// <summary>Queues the packets that end on the next page. False at the end of the stream.</summary>
    private bool ReadPage()
    {
        const int isLast = 4;
        int start = file.AsSpan(_at).IndexOf("OggS"u8);
        if (start < 0 || file.Length - _at - start < PageHeaderLength)
            return false;

        ReadOnlySpan<byte> page = file.AsSpan(_at + start), rest = page[PageHeaderLength..];
        int segments = page[PageHeaderLength - 1], length = segments;
        for (int i = 0; i < segments && i < rest.Length; i++)
            length += rest[i];
        if (length > rest.Length)
            return false;

        _at += start + PageHeaderLength + length;
        if (BinaryPrimitives.ReadInt32LittleEndian(page[SerialAt..]) != StreamSerial)
            return true;

        // A segment of less than 255 bytes ends a packet.
        Packet? last = null;
        ReadOnlySpan<byte> content = rest[segments..];
        foreach (byte segment in rest[..segments])
        {
            _unfinished.Write(content[..segment]);
            content = content[segment..];
            if (segment == byte.MaxValue || _unfinished.Length == 0)
                continue;

            _packets.Enqueue(last = new Packet(this, _count == CommentHeader ? NoComments : _unfinished.ToArray(), isHeader: _count < Headers));
            _unfinished.SetLength(0);
            _count++;
        }

        long position = BinaryPrimitives.ReadInt64LittleEndian(page[6..]);
        if ((page[5] & isLast) != 0)
        {
            End = position;
            _at = file.Length;
            last?.IsEndOfStream = true;
        }
        else if (position >= 0)
        {
            last?.GranulePosition = position;
        }

        return true;
    }

    private sealed class Packet(VorbisPackets owner, byte[] content, bool isHeader) : DataPacket, IPacket
    {
        private const int CodebookSignature = 0x564342;

        private int _at, _fieldOfCodebook = 3, _longFields;
        private long _dimensions, _mostDimensions;

        protected override int TotalBits => 8 * content.Length;

        public override void Reset()
        {
            _at = 0;
            base.Reset();
        }

        ulong IPacket.TryPeekBits(int count, out int bitsRead)
        {
            // Codes of up to ten bits are in a table.
            if (count > 10 && !isHeader && (owner._entriesToSearch -= owner._longestCodebook) < 0)
                throw new BadDataException("it takes too long to decode");
            return TryPeekBits(count, out bitsRead);
        }

        ulong IPacket.ReadBits(int count)
        {
            ulong value = TryPeekBits(count, out _);
            SkipBits(count);
            if (isHeader)
                CheckSetup(count, (long)value);
            return value;
        }

        protected override int ReadNextByte() =>
            _at < content.Length ? content[_at++] : isHeader ? throw new BadDataException("its header ends too early") : -1;

        /// <summary>Recognises the fields that matter by their order and their length in bits.</summary>
        private void CheckSetup(int bits, long value)
        {
            // A codebook begins with its signature, the dimensions of its entries, and their number.
            _fieldOfCodebook++;
            if (_fieldOfCodebook == 1)
            {
                _dimensions = value;
                _mostDimensions = Math.Max(_mostDimensions, value);
            }
            else if (_fieldOfCodebook == 2)
            {
                owner._longestCodebook = Math.Max(owner._longestCodebook, value);
                if (_dimensions == 0 || (owner._codebookValues += value * _dimensions) > MaxCodebookValues)
                    throw new BadDataException("its codebooks are too large");
            }
            else if (bits == 24 && value == CodebookSignature)
            {
                _fieldOfCodebook = 0;
            }

            // A residue begins with three fields of 24 bits. The last one is the length of its partitions, less one. If an entry is longer, the decoder
            // goes through it for each partition without reading anything.
            _longFields = bits == 24 ? _longFields + 1 : 0;
            if (_longFields == 3 && value + 1 < _mostDimensions)
                throw new BadDataException("its partitions are too short");
        }
    }
}

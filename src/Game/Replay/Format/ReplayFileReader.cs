using System.IO.Compression;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>
/// Reads a replay file, for one thread. Files are untrusted: all lengths in them are checked, and every defect is
/// a <see cref="BadDataException"/>.
/// </summary>
public sealed class ReplayFileReader : IDisposable
{
    /// <summary>Maximum compression ratio of a real replay. A small malicious file could otherwise take for ever to read.</summary>
    private const int MaxCompressionRatio = 200;

    private readonly Stream _stream;
    private readonly BinaryReader _reader;

    /// <param name="stream">Belongs to the reader from now on, also if it is no replay.</param>
    public ReplayFileReader(Stream stream)
    {
        _stream = stream;
        _reader = new BinaryReader(stream);
        try
        {
            Header = TryReadPrefixed<ReplayHeader>() ?? throw new BadDataException("Missing replay header");
            if (Header.FormatVersion != ReplayFileFormat.FormatVersion)
                throw new BadDataException($"Replay format version {Header.FormatVersion} is not supported; expected {ReplayFileFormat.FormatVersion}");

            Seek(stream.Length - ReplayFileFormat.FooterSize);
            long indexOffset = _reader.ReadInt64();
            if (_reader.ReadUInt32() != ReplayFileFormat.FooterMagic)
                throw new BadDataException("Bad replay footer magic (truncated file?)");

            Seek(indexOffset);
            Index = TryReadPrefixed<ReplayChunkIndex>() ?? throw new BadDataException("Missing replay chunk index");
        }
        catch
        {
            stream.Dispose();
            throw;
        }
    }

    public ReplayHeader Header { get; }
    public ReplayChunkIndex Index { get; }

    /// <summary>The records of a chunk, in their order.</summary>
    public List<ReplayEnvelope> ReadChunk(int chunkIndex) => ReadChunk(chunkIndex, out _);

    /// <summary>Every record of the file. A chunk is read when its turn comes.</summary>
    public IEnumerable<ReplayEnvelope> ReadAll()
    {
        long mostUnpacked = Math.Max(ReplayMemoryBudget.MaxBytes, MaxCompressionRatio * _stream.Length), unpacked = 0;
        var measure = new ReplayMemoryBudget();
        for (int i = 0; i < Index.Chunks.Count; i++)
        {
            List<ReplayEnvelope> envelopes = ReadChunk(i, out int unpackedLength);
            if ((unpacked += unpackedLength + (long)ReplayMemoryBudget.RecordOverhead * envelopes.Count) > mostUnpacked)
                throw new BadDataException($"it unpacks to more than {mostUnpacked >> 20} MB");

            foreach (ReplayEnvelope envelope in envelopes)
                yield return measure.TryAdd(envelope) ? envelope : throw new BadDataException($"playing it would take more than {ReplayMemoryBudget.MaxBytes >> 20} MB");
        }
    }

    /// <summary>The chunk with the last keyframe up to a time, or -1.</summary>
    public int FindSeekChunk(uint timeMs) => Index.Chunks.FindLastIndex(chunk => chunk.HasKeyframe && chunk.StartMs <= timeMs);

    public void Dispose() => _stream.Dispose();

    private List<ReplayEnvelope> ReadChunk(int chunkIndex, out int unpackedLength)
    {
        Seek((long)Math.Min(Index.Chunks[chunkIndex].FileOffset, long.MaxValue));
        ReplayChunkHeader header = TryReadPrefixed<ReplayChunkHeader>()
            ?? throw new BadDataException($"Missing replay chunk header at index {chunkIndex}");

        ArraySegment<byte> payload = ReadBytes(header.ByteLen);
        if (header.Compressed)
            payload = Decompress(payload);
        unpackedLength = payload.Count;

        // The threshold is in bytes, and a record has at least one. So a valid chunk never has more records than that.
        if (header.MsgCount > ReplayFileWriter.ChunkFlushThreshold)
            throw new BadDataException($"a chunk claims {header.MsgCount} records");

        var envelopes = new List<ReplayEnvelope>();
        var records = new BinaryReader(new MemoryStream(payload.Array!, payload.Offset, payload.Count));
        for (uint i = 0; i < header.MsgCount; i++)
        {
            int length = TryReadLength(records);
            int start = (int)records.BaseStream.Position;
            if (length < 0 || length > payload.Count - start)
                throw new BadDataException($"Chunk {chunkIndex} truncated at message {i}/{header.MsgCount}");

            envelopes.Add(Wire.Read<ReplayEnvelope>(payload.AsSpan(start, length)));
            records.BaseStream.Position = start + length;
        }

        return envelopes;
    }

    /// <summary>Limits the unpacked size, against decompression bombs.</summary>
    private static ArraySegment<byte> Decompress(ArraySegment<byte> packed)
    {
        var unpacked = new MemoryStream();
        using var gzip = new GZipStream(new MemoryStream(packed.Array!, packed.Offset, packed.Count), CompressionMode.Decompress);
        byte[] block = new byte[16384];
        try
        {
            for (int count; (count = gzip.Read(block)) > 0;)
            {
                if (unpacked.Length + count > Wire.MaxRecordLength)
                    throw new BadDataException($"a chunk unpacks to more than {Wire.MaxRecordLength >> 20} MB");
                unpacked.Write(block, 0, count);
            }
        }
        catch (InvalidDataException e)
        {
            throw new BadDataException($"a chunk cannot be unpacked: {e.Message}", e);
        }

        return new ArraySegment<byte>(unpacked.GetBuffer(), 0, (int)unpacked.Length);
    }

    /// <summary>The next message; null if its length cannot be read.</summary>
    private T? TryReadPrefixed<T>() where T : WireRecord, new()
    {
        int length = TryReadLength(_reader);
        return length < 0 ? null : Wire.Read<T>(ReadBytes((uint)length));
    }

    /// <summary>Reads the length of the next message; negative if it is missing or invalid.</summary>
    private static int TryReadLength(BinaryReader reader)
    {
        try
        {
            return reader.Read7BitEncodedInt();
        }
        catch (Exception e) when (e is EndOfStreamException or FormatException)
        {
            return -1;
        }
    }

    private byte[] ReadBytes(uint length)
    {
        if (length > Math.Min(_stream.Length - _stream.Position, Wire.MaxRecordLength))
            throw new BadDataException($"it ends within a part of {length} bytes");
        return _reader.ReadBytes((int)length);
    }

    private void Seek(long position)
    {
        if (position < 0 || position > _stream.Length)
            throw new BadDataException("it ends too early");
        _stream.Position = position;
    }
}

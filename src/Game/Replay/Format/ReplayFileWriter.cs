/*
 * Builds a replay file from front to back: the header, then chunks of records, then an index of
 * the chunks and a footer that tells where the index starts. WriteHeader has to come first, then
 * WriteMessage in the order of time, and Close or Dispose at the end. Records are wrapped in an
 * envelope and collected in _chunkBuffer; FlushChunk moves them to the output and notes their
 * place and times in _index.
 */
using System.IO.Compression;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Writes a replay file, for one thread. Without <see cref="Close"/>, the file has no footer and is unreadable.</summary>
public sealed class ReplayFileWriter : IDisposable
{
    /// <summary>Size at which a chunk is full and gets written, in unpacked bytes.</summary>
    public const int ChunkFlushThreshold = 256 << 10;

    private readonly BinaryWriter _output;
    private readonly bool _compressChunks;
    private readonly MemoryStream _chunkBuffer = new();
    private readonly BinaryWriter _chunk;
    private readonly MemoryStream _bodyBuffer = new();
    private readonly ReplayEnvelope _envelope = new();
    private readonly ReplayChunkIndex _index = new();
    private readonly List<uint> _keyframeTimes = [];
    private uint _chunkStartMs;
    private uint _chunkEndMs;
    private uint _chunkMsgCount;
    private bool _chunkHasKeyframe;
    /// <summary>
    /// Must not become readonly: it is a mutable struct, and TryAdd would then count on a copy and
    /// never reach the limit.
    /// </summary>
    private ReplayMemoryBudget _measure;
    private bool _isFull;
    private bool _headerWritten;
    private bool _closed;

    /// <param name="stream">Belongs to the writer from now on.</param>
    public ReplayFileWriter(Stream stream, bool compressChunks)
    {
        _output = new BinaryWriter(stream);
        _compressChunks = compressChunks;
        _chunk = new BinaryWriter(_chunkBuffer);
    }

    public void WriteHeader(ReplayHeader header)
    {
        if (_headerWritten)
            throw new InvalidOperationException("Header already written");

        header.FormatVersion = ReplayFileFormat.FormatVersion;
        WritePrefixed(_output, header);
        _headerWritten = true;
    }

    /// <summary>Writes a record. When the memory budget of playback is used up, further records are left out, and the replay ends there.</summary>
    public void WriteMessage<T>(uint timeMs, ReplayMsgType type, T record) where T : WireRecord
    {
        ObjectDisposedException.ThrowIf(_closed, this);
        if (!_headerWritten)
            throw new InvalidOperationException("WriteHeader must be called first");

        if (_isFull)
            return;

        _envelope.TimeMs = timeMs;
        _envelope.MsgType = (uint)type;
        // The copy is needed because WritePrefixed encodes the envelope into the same buffer that
        // holds this body.
        _envelope.Body = Encode(record).ToArray();
        // Vehicle poses cost nothing here; another record with a body of 100 bytes counts as 164.
        // Once set, the flag stays, and later poses are dropped too.
        _isFull = !_measure.TryAdd(_envelope);
        if (_isFull)
            return;

        // Seeking starts at a keyframe, so each keyframe starts a chunk.
        bool isKeyframe = type == ReplayMsgType.ReplayMsgTypeKeyframe;
        if (isKeyframe)
            FlushChunk();

        if (_chunkMsgCount++ == 0)
            _chunkStartMs = timeMs;
        _chunkEndMs = timeMs;
        if (isKeyframe)
        {
            _chunkHasKeyframe = true;
            _keyframeTimes.Add(timeMs);
        }

        WritePrefixed(_chunk, _envelope);
        // Checked after writing, so a chunk can exceed the threshold: one of 262,143 bytes still
        // takes a whole further record.
        if (_chunkBuffer.Length >= ChunkFlushThreshold)
            FlushChunk();
    }

    public void Close()
    {
        if (_closed)
            return;

        FlushChunk();
        // Taken after the last chunk and before the index is written, so it is the start of the
        // index.
        long indexOffset = _output.BaseStream.Position;
        _index.KeyframeTimesMs = [.. _keyframeTimes];
        WritePrefixed(_output, _index);
        _output.Write(indexOffset);
        _output.Write(ReplayFileFormat.FooterMagic);
        _output.Flush();
        _closed = true;
    }

    public void Dispose()
    {
        try
        {
            Close();
        }
        finally
        {
            _closed = true;
            _output.Dispose();
        }
    }

    private void FlushChunk()
    {
        if (_chunkMsgCount == 0)
            return;

        // Comes before the chunk header, which has to state the packed size.
        ArraySegment<byte> payload = Payload();
        // FileOffset is read before the chunk header goes out, so it points at the length prefix
        // of that header.
        _index.Chunks.Add(new ReplayChunkIndexEntry
        {
            FileOffset = (ulong)_output.BaseStream.Position,
            StartMs = _chunkStartMs,
            EndMs = _chunkEndMs,
            HasKeyframe = _chunkHasKeyframe
        });
        WritePrefixed(_output, new ReplayChunkHeader
        {
            StartMs = _chunkStartMs,
            EndMs = _chunkEndMs,
            MsgCount = _chunkMsgCount,
            ByteLen = (uint)payload.Count,
            Compressed = _compressChunks
        });
        _output.Write(payload);

        // Only after the payload is written: uncompressed, it is a view of this buffer. Shortening
        // the stream also moves its position back to 0.
        _chunkBuffer.SetLength(0);
        _chunkStartMs = _chunkEndMs = _chunkMsgCount = 0;
        _chunkHasKeyframe = false;
    }

    private ArraySegment<byte> Payload()
    {
        if (!_compressChunks)
            return Content(_chunkBuffer);

        var packed = new MemoryStream();
        // GZipStream writes its last bytes when disposed, so the block must end before the result
        // is read; leaveOpen keeps the length of packed readable.
        using (var gzip = new GZipStream(packed, CompressionLevel.Fastest, leaveOpen: true))
            gzip.Write(Content(_chunkBuffer));
        return Content(packed);
    }

    private void WritePrefixed<T>(BinaryWriter to, T record) where T : WireRecord
    {
        ArraySegment<byte> bytes = Encode(record);
        to.Write7BitEncodedInt(bytes.Count);
        to.Write(bytes);
    }

    /// <summary>Encodes a record. The result is valid until the next call.</summary>
    private ArraySegment<byte> Encode<T>(T record) where T : WireRecord
    {
        _bodyBuffer.SetLength(0);
        Wire.Write(record, _bodyBuffer);
        return Content(_bodyBuffer);
    }

    /// <summary>
    /// A view without a copy: GetBuffer returns the whole array with its unused end, so Length has
    /// to limit it.
    /// </summary>
    private static ArraySegment<byte> Content(MemoryStream buffer) => new(buffer.GetBuffer(), 0, (int)buffer.Length);
}

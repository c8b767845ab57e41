using System.IO.Hashing;

namespace Frontend.Runtime.Impl.GameImpl.Manager;

public enum EChunkBinaryType { Upload = 0, Query = 1 }

/// <summary>
/// One design's transfer to or from the lobby, in content-addressed chunks. The number of chunks in flight is limited: all at once would
/// block the connection for too long.
/// </summary>
public sealed class ChunkBinary
{
    public const int ChunkSize = 102_400;

    private const int MaxInFlight = 8;
    private const float TimeoutSeconds = 15;

    private readonly EChunkBinaryType _type;
    private readonly Queue<uint> _waiting;
    private readonly HashSet<uint> _inFlight = [];
    private readonly Dictionary<uint, byte[]> _chunks = [];
    private double _lastResponseAt;
    private bool _isRefused;

    /// <summary>Prepares a download.</summary>
    /// <param name="hashes">The hashes of the chunks, in order.</param>
    /// <param name="known">Chunks that this game already has, by their hashes. They are not downloaded.</param>
    public ChunkBinary(List<uint> hashes, IReadOnlyDictionary<uint, byte[]> known)
    {
        _type = EChunkBinaryType.Query;
        CompletedHashList = [.. hashes];
        _chunks = new Dictionary<uint, byte[]>(known);
        _waiting = new Queue<uint>(hashes.Distinct().Where(hash => !known.ContainsKey(hash)));
    }

    /// <summary>Prepares an upload.</summary>
    public ChunkBinary(byte[] buffer)
    {
        _type = EChunkBinaryType.Upload;
        CompletedHashList = [];
        foreach (byte[] chunk in buffer.Chunk(ChunkSize))
        {
            uint hash = XxHash32.HashToUInt32(chunk);
            CompletedHashList.Add(hash);
            _chunks[hash] = chunk;
        }

        _waiting = new Queue<uint>(_chunks.Keys);
    }

    /// <summary>The hashes of all chunks, in order.</summary>
    public List<uint> CompletedHashList { get; }

    /// <summary>The chunks that are available locally.</summary>
    public IReadOnlyDictionary<uint, byte[]> Chunks => _chunks;

    /// <summary>The downloaded data, once complete.</summary>
    public byte[]? CompletedBuffer { get; private set; }

    /// <summary>Called after each transferred chunk.</summary>
    public Action? OnChunk { get; init; }

    /// <summary>
    /// Transfers all chunks. False if the lobby has refused a chunk, does not have it or has sent a wrong one, after a timeout, or if the data is too
    /// long.
    /// </summary>
    public async Task<bool> Init(CancellationToken token)
    {
        _lastResponseAt = GameTime.RealNow;
        SendMore();
        await Frame.Until(() => IsDone() || _isRefused || GameTime.RealNow - _lastResponseAt > TimeoutSeconds, token);
        if (!IsDone())
            return false;

        if (_type == EChunkBinaryType.Upload)
            return true;

        // Check the total length first: the list of hashes comes from another client, and may contain one chunk a thousand times.
        long length = CompletedHashList.Sum(hash => (long)_chunks[hash].Length);
        if (length > Wire.MaxRecordLength)
            return false;

        CompletedBuffer = new byte[length];
        int offset = 0;
        foreach (uint hash in CompletedHashList)
        {
            _chunks[hash].CopyTo(CompletedBuffer, offset);
            offset += _chunks[hash].Length;
        }

        return true;
    }

    public bool IsDone() => _waiting.Count == 0 && _inFlight.Count == 0;

    /// <param name="chunk">For a download, the data from the lobby.</param>
    /// <param name="isGood">False if the lobby has refused the chunk, or does not have it.</param>
    internal void HandleResponse(EChunkBinaryType type, uint hash, byte[]? chunk, bool isGood)
    {
        if (type != _type || !_inFlight.Contains(hash))
            return;

        if (!isGood || type == EChunkBinaryType.Query && (chunk is null || XxHash32.HashToUInt32(chunk) != hash))
        {
            _isRefused = true;
            return;
        }

        _inFlight.Remove(hash);
        _lastResponseAt = GameTime.RealNow;
        if (type == EChunkBinaryType.Query)
            _chunks[hash] = chunk!;
        OnChunk?.Invoke();
        SendMore();
    }

    private void SendMore()
    {
        while (_inFlight.Count < MaxInFlight && _waiting.TryDequeue(out uint hash))
        {
            _inFlight.Add(hash);
            if (_type == EChunkBinaryType.Upload)
                SendLobbyMessageHelper.CmdUploadBinary(hash, _chunks[hash]);
            else
                SendLobbyMessageHelper.CmdQueryBinary(hash);
        }
    }
}

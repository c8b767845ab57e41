using System.IO.Hashing;

namespace Frontend.Runtime.Impl.GameImpl.Manager;

public enum EChunkBinaryType { Upload = 0, Query = 1 }

/// <summary>
/// One design on its way to the lobby or from there, in pieces that are known by their hash. A few travel at a time: all at once
/// would fill the line for longer than anybody waits.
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

    /// <summary>Fetches.</summary>
    /// <param name="hashes">The pieces, in order.</param>
    /// <param name="known">Those that need not travel.</param>
    public ChunkBinary(List<uint> hashes, IReadOnlyDictionary<uint, byte[]> known)
    {
        _type = EChunkBinaryType.Query;
        CompletedHashList = [.. hashes];
        _chunks = new Dictionary<uint, byte[]>(known);
        _waiting = new Queue<uint>(hashes.Distinct().Where(hash => !known.ContainsKey(hash)));
    }

    /// <summary>Brings.</summary>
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

    /// <summary>The pieces, in order.</summary>
    public List<uint> CompletedHashList { get; }

    /// <summary>What is here of them.</summary>
    public IReadOnlyDictionary<uint, byte[]> Chunks => _chunks;

    /// <summary>What was fetched, once all is there.</summary>
    public byte[]? CompletedBuffer { get; private set; }

    /// <summary>Hears of each piece that has travelled.</summary>
    public Action? OnChunk { get; init; }

    /// <summary>False if the lobby has refused a piece, or has said nothing more for a while.</summary>
    public async Task<bool> Init(CancellationToken token)
    {
        _lastResponseAt = GameTime.RealNow;
        SendMore();
        await Frame.Until(() => IsDone() || _isRefused || GameTime.RealNow - _lastResponseAt > TimeoutSeconds, token);
        if (!IsDone())
            return false;

        if (_type == EChunkBinaryType.Upload)
            return true;

        // A stranger's list may name one piece a thousand times.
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

    /// <param name="chunk">For a query, what the lobby has sent.</param>
    /// <param name="isGood">False if it has refused.</param>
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

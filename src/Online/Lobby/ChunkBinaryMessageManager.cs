namespace Frontend.Runtime.Impl.GameImpl.Manager;

/// <summary>Designs of vehicles and maps, too long for one message, on their way between this game and the lobby.</summary>
public sealed class ChunkBinaryMessageManager : IManager<ChunkBinaryMessageManager>
{
    private readonly List<ChunkBinary> _chunkBinaries = [];

    /// <summary>What this game has left with the lobby for a room of its own. On a long line it would take minutes to come back.</summary>
    private readonly Dictionary<uint, byte[]> _uploadedChunks = [];

    /// <summary>Fetches what these pieces make up. Null if it does not come.</summary>
    /// <param name="hashes">In their order.</param>
    /// <param name="onPiece">Called for each that has come.</param>
    /// <param name="token">Ends it early.</param>
    public Task<ChunkBinary?> AddChunkBinary(List<uint> hashes, Action? onPiece = null, CancellationToken token = default) =>
        ImplChunk(new ChunkBinary(hashes, _uploadedChunks) { OnChunk = onPiece }, token);

    /// <summary>Leaves the bytes with the lobby. Null if it does not take them.</summary>
    public async Task<ChunkBinary?> AddChunkBinary(byte[] buffer)
    {
        ChunkBinary? transfer = await ImplChunk(new ChunkBinary(buffer), default);
        foreach ((uint hash, byte[] chunk) in transfer?.Chunks ?? new Dictionary<uint, byte[]>())
            _uploadedChunks[hash] = chunk;
        return transfer;
    }

    /// <summary>The room is entered, or another one begins.</summary>
    public void ClearUploadedChunks() => _uploadedChunks.Clear();

    public void HandleUploadBinary(uint hash, bool isGood) => Handle(EChunkBinaryType.Upload, hash, null, isGood);

    /// <param name="chunk">Null if the lobby does not have it.</param>
    public void HandleQueryBinary(uint hash, byte[]? chunk) => Handle(EChunkBinaryType.Query, hash, chunk, chunk is not null);

    private void Handle(EChunkBinaryType type, uint hash, byte[]? chunk, bool isGood)
    {
        foreach (ChunkBinary transfer in _chunkBinaries)
            transfer.HandleResponse(type, hash, chunk, isGood);
    }

    private async Task<ChunkBinary?> ImplChunk(ChunkBinary transfer, CancellationToken token)
    {
        using var either = CancellationTokenSource.CreateLinkedTokenSource(Object.Token, token);
        _chunkBinaries.Add(transfer);
        try
        {
            return await transfer.Init(either.Token) ? transfer : null;
        }
        finally
        {
            _chunkBinaries.Remove(transfer);
        }
    }
}

namespace Frontend.Runtime.Impl.GameImpl.Manager;

/// <summary>Transfers designs of vehicles and maps, which are too long for one message, between this game and the lobby.</summary>
public sealed class ChunkBinaryMessageManager : IManager<ChunkBinaryMessageManager>
{
    private readonly List<ChunkBinary> _chunkBinaries = [];

    /// <summary>
    /// Chunks that this game has uploaded for its own room, so that it need not download them again. On a slow connection that would take
    /// minutes.
    /// </summary>
    private readonly Dictionary<uint, byte[]> _uploadedChunks = [];

    /// <summary>Downloads data from the lobby. Null if that fails.</summary>
    /// <param name="hashes">The hashes of the chunks, in order.</param>
    /// <param name="onPiece">Called after each downloaded chunk.</param>
    /// <param name="token">Cancels the transfer.</param>
    public Task<ChunkBinary?> AddChunkBinary(List<uint> hashes, Action? onPiece = null, CancellationToken token = default) =>
        ImplChunk(new ChunkBinary(hashes, _uploadedChunks) { OnChunk = onPiece }, token);

    /// <summary>Uploads data to the lobby. Null if that fails.</summary>
    public async Task<ChunkBinary?> AddChunkBinary(byte[] buffer)
    {
        ChunkBinary? transfer = await ImplChunk(new ChunkBinary(buffer), default);
        foreach ((uint hash, byte[] chunk) in transfer?.Chunks ?? new Dictionary<uint, byte[]>())
            _uploadedChunks[hash] = chunk;
        return transfer;
    }

    /// <summary>Frees the chunks of the player's own room. Called after each attempt to enter a battle, and before a room is created.</summary>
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

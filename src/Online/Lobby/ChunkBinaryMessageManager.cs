namespace Frontend.Runtime.Impl.GameImpl.Manager;

/// <summary>Designs of vehicles and maps, too long for one message, on their way between this game and the lobby.</summary>
public sealed class ChunkBinaryMessageManager : IManager<ChunkBinaryMessageManager>
{
    private readonly List<ChunkBinary> _chunkBinaries = [];

    /// <summary>Fetches what these pieces make up. Null if it does not come.</summary>
    /// <param name="hashes">In their order.</param>
    /// <param name="onPiece">Called for each that has come.</param>
    public Task<ChunkBinary?> AddChunkBinary(List<uint> hashes, Action? onPiece = null) => ImplChunk(new ChunkBinary(hashes) { OnPiece = onPiece });

    /// <summary>Leaves the bytes with the lobby. Null if it does not take them.</summary>
    public Task<ChunkBinary?> AddChunkBinary(byte[] buffer) => ImplChunk(new ChunkBinary(buffer));

    public void HandleUploadBinary(uint hash, bool isGood) => Handle(EChunkBinaryType.Upload, hash, null, isGood);

    /// <param name="chunk">Null if the lobby does not have it.</param>
    public void HandleQueryBinary(uint hash, byte[]? chunk) => Handle(EChunkBinaryType.Query, hash, chunk, chunk is not null);

    private void Handle(EChunkBinaryType type, uint hash, byte[]? chunk, bool isGood)
    {
        foreach (ChunkBinary transfer in _chunkBinaries)
            transfer.HandleResponse(type, hash, chunk, isGood);
    }

    private async Task<ChunkBinary?> ImplChunk(ChunkBinary transfer)
    {
        _chunkBinaries.Add(transfer);
        try
        {
            return await transfer.Init(Object.Token) ? transfer : null;
        }
        finally
        {
            _chunkBinaries.Remove(transfer);
        }
    }
}

using System.IO.Hashing;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>
/// Pieces of designs and maps, each under its hash. A piece stays while a room needs it, and before that as long as the player who brought
/// it is here.
/// </summary>
/// <param name="mostBytesPerPlayer">Of a player and their rooms.</param>
/// <param name="mostBytes">Of all together.</param>
/// <param name="spares">Gets what rooms need.</param>
internal sealed class ChunkStore(Func<long> mostBytesPerPlayer, Func<long> mostBytes, SparePieces spares)
{
    private const uint NoRoom = 0;

    private readonly Dictionary<uint, Chunk> _chunks = [];
    private readonly Dictionary<string, long> _used = [];
    private long _total;

    public ErrorCode Put(string player, uint hash, byte[]? bytes)
    {
        if (bytes is null || !MessageBounds.IsWithin(bytes, MessageBounds.MAX_BINARY_UPLOAD_BYTES) || XxHash32.HashToUInt32(bytes) != hash)
            return ErrorCode.ErrorCodeInvalidData;

        // Hashes this short can be made to collide, and whoever came first keeps theirs.
        bool isKnown = _chunks.TryGetValue(hash, out Chunk? chunk);
        if (isKnown && !chunk!.Bytes.AsSpan().SequenceEqual(bytes))
            return ErrorCode.ErrorCodeInvalidData;
        if (isKnown && chunk!.Holders.Contains((player, NoRoom)))
            return ErrorCode.ErrorCodeSuccess;
        if (_used.GetValueOrDefault(player) + bytes.Length > mostBytesPerPlayer() || !isKnown && _total + bytes.Length > mostBytes())
            return ErrorCode.ErrorCodeRateLimitExceeded;

        Hold(chunk ?? Add(hash, bytes), player, NoRoom);
        return ErrorCode.ErrorCodeSuccess;
    }

    public byte[]? Find(uint hash) => _chunks.GetValueOrDefault(hash)?.Bytes;

    /// <summary>The pieces of a battle from which something is reported: also if its room is gone, or an earlier lobby opened it.</summary>
    public async Task<List<byte[]>> FindAllAsync(RoomUserDefinedData? designs)
    {
        // First what is in memory: the room may go while the others are read.
        (uint Hash, byte[]? Bytes)[] pieces = [.. HashesOf(designs).Select(hash => (hash, Find(hash)))];
        var found = new List<byte[]>();
        foreach ((uint hash, byte[]? bytes) in pieces)
        {
            if ((bytes ?? await spares.FindAsync(hash)) is { } piece)
                found.Add(piece);
        }

        return found;
    }

    /// <summary>The room needs its pieces now, and its player no longer keeps them beside it.</summary>
    /// <returns>Whether all of them are here.</returns>
    public bool TakeInto(uint room, string player, RoomUserDefinedData? designs)
    {
        uint[] hashes = HashesOf(designs);
        if (!Array.TrueForAll(hashes, _chunks.ContainsKey))
            return false;

        foreach (uint hash in hashes)
        {
            Hold(_chunks[hash], player, room);
            Release(hash, player, NoRoom);
        }

        spares.Keep([.. hashes.Select(hash => (hash, _chunks[hash].Bytes))]);
        return true;
    }

    /// <summary>A review needs pieces of a battle that was over long ago.</summary>
    public void Restore(uint room, string player, IEnumerable<byte[]> pieces)
    {
        foreach (byte[] bytes in pieces)
        {
            uint hash = XxHash32.HashToUInt32(bytes);
            Hold(_chunks.GetValueOrDefault(hash) ?? Add(hash, bytes), player, room);
        }
    }

    public void DropRoom(uint room, string player) => ReleaseAll(player, room);

    /// <summary>The player has gone; their rooms stay.</summary>
    public void Forget(string player) => ReleaseAll(player, NoRoom);

    public static uint[] HashesOf(RoomUserDefinedData? designs) => designs is null ? [] :
        [.. designs.UserDefineLists.Append(designs.MapUserDefined).SelectMany(static blob => blob?.HashLists ?? []).Distinct()];

    private Chunk Add(uint hash, byte[] bytes)
    {
        var chunk = new Chunk(bytes);
        _chunks.Add(hash, chunk);
        _total += bytes.Length;
        return chunk;
    }

    private void Hold(Chunk chunk, string player, uint room)
    {
        if (chunk.Holders.Add((player, room)))
            _used[player] = _used.GetValueOrDefault(player) + chunk.Bytes.Length;
    }

    private void ReleaseAll(string player, uint room)
    {
        if (!_used.ContainsKey(player))
            return;

        foreach (uint hash in _chunks.Keys)
            Release(hash, player, room);
    }

    private void Release(uint hash, string player, uint room)
    {
        Chunk chunk = _chunks[hash];
        if (!chunk.Holders.Remove((player, room)))
            return;

        long left = _used[player] - chunk.Bytes.Length;
        if (left > 0)
            _used[player] = left;
        else
            _used.Remove(player);
        if (chunk.Holders.Count > 0)
            return;

        _chunks.Remove(hash);
        _total -= chunk.Bytes.Length;
    }

    private sealed class Chunk(byte[] bytes)
    {
        public byte[] Bytes => bytes;
        public HashSet<(string Player, uint Room)> Holders { get; } = [];
    }
}

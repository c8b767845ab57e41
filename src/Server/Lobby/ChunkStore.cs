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
/// <param name="folder">
/// Has the pieces of rooms as well. A battle on another machine outlives a lobby that fails, and nobody could judge it without its designs.
/// </param>
/// <param name="time">Dates them.</param>
internal sealed class ChunkStore(Func<long> mostBytesPerPlayer, Func<long> mostBytes, string folder, TimeProvider time)
{
    private const uint NoRoom = 0;
    private const double LongestBattleHours = 24;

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

    /// <summary>Also one that an earlier lobby had.</summary>
    public byte[]? FindOld(uint hash)
    {
        if (Find(hash) is { } known)
            return known;

        byte[]? bytes = File.Exists(PathOf(hash)) ? File.ReadAllBytes(PathOf(hash)) : null;
        return bytes is not null && XxHash32.HashToUInt32(bytes) == hash ? bytes : null;
    }

    /// <summary>Deletes what no battle can need any more.</summary>
    public void Tidy()
    {
        foreach (FileInfo file in Directory.CreateDirectory(folder).EnumerateFiles())
        {
            if (time.GetUtcNow() - file.LastWriteTimeUtc > TimeSpan.FromHours(LongestBattleHours))
                file.Delete();
        }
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
            Keep(hash);
        }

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
        File.Delete(PathOf(hash));
    }

    private void Keep(uint hash)
    {
        try
        {
            File.WriteAllBytes(PathOf(hash), _chunks[hash].Bytes);
            File.SetLastWriteTimeUtc(PathOf(hash), time.GetUtcNow().UtcDateTime);
        }
        catch (IOException)
        {
            // A full disk costs the spare copy, not the room.
        }
    }

    private string PathOf(uint hash) => Path.Combine(folder, $"{hash:x8}");

    private sealed class Chunk(byte[] bytes)
    {
        public byte[] Bytes => bytes;
        public HashSet<(string Player, uint Room)> Holders { get; } = [];
    }
}

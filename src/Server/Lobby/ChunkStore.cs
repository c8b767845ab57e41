using System.IO.Hashing;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>
/// Pieces of designs and maps, each under its hash. A piece stays while a room needs it, and before that as long as the player who brought
/// it is here.
/// </summary>
/// <param name="settings">Tell how much a player, an address and all together may keep here.</param>
/// <param name="spares">Gets what rooms need.</param>
internal sealed class ChunkStore(Func<LobbySettings> settings, SparePieces spares)
{
    private const uint NoRoom = 0;

    private readonly Dictionary<uint, Chunk> _chunks = [];

    /// <summary>Bytes of players with their rooms, and of everybody at an address.</summary>
    private readonly Dictionary<string, long> _used = [];
    private readonly Dictionary<ulong, long> _usedAt = [];
    private long _total;

    public ErrorCode Put(LobbyUser player, uint hash, byte[]? bytes)
    {
        if (bytes is null || !MessageBounds.IsWithin(bytes, MessageBounds.MAX_BINARY_UPLOAD_BYTES) || XxHash32.HashToUInt32(bytes) != hash)
            return ErrorCode.ErrorCodeInvalidData;

        // Hashes this short can be made to collide, and whoever came first keeps theirs.
        bool isKnown = _chunks.TryGetValue(hash, out Chunk? chunk);
        if (isKnown && !chunk!.Bytes.AsSpan().SequenceEqual(bytes))
            return ErrorCode.ErrorCodeInvalidData;
        if (isKnown && chunk!.Holders.Contains(new Holder(player, NoRoom)))
            return ErrorCode.ErrorCodeSuccess;
        if (_used.GetValueOrDefault(player.Key) + bytes.Length > (long)settings().DesignMegabytesPerPlayer << 20 || !HasRoomFor(bytes.Length, player, isKnown ? 0 : bytes.Length))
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
    public bool TakeInto(uint room, LobbyUser? player, RoomUserDefinedData? designs)
    {
        uint[] hashes = HashesOf(designs);
        if (!Array.TrueForAll(hashes, _chunks.ContainsKey))
            return false;

        foreach (uint hash in hashes)
        {
            Hold(_chunks[hash], player, room);
            Release(hash, new Holder(player, NoRoom));
        }

        spares.Keep([.. hashes.Select(hash => (hash, _chunks[hash].Bytes))]);
        return true;
    }

    /// <summary>A review needs pieces of a battle that was over long ago.</summary>
    /// <returns>Whether there was room for them.</returns>
    public bool TryRestore(uint room, LobbyUser? player, byte[][] pieces)
    {
        long length = pieces.Sum(static bytes => (long)bytes.Length);
        if (!HasRoomFor(length, player, length))
            return false;

        foreach (byte[] bytes in pieces)
        {
            uint hash = XxHash32.HashToUInt32(bytes);
            Hold(_chunks.GetValueOrDefault(hash) ?? Add(hash, bytes), player, room);
        }

        return true;
    }

    public void DropRoom(uint room, LobbyUser? player) => ReleaseAll(new Holder(player, room));

    /// <summary>The player has gone; their rooms stay.</summary>
    public void Forget(LobbyUser player) => ReleaseAll(new Holder(player, NoRoom));

    public static uint[] HashesOf(RoomUserDefinedData? designs) => designs is null ? [] :
        [.. designs.UserDefineLists.Append(designs.MapUserDefined).SelectMany(static blob => blob?.HashLists ?? []).Distinct()];

    private Chunk Add(uint hash, byte[] bytes)
    {
        var chunk = new Chunk(bytes);
        _chunks.Add(hash, chunk);
        _total += bytes.Length;
        return chunk;
    }

    private bool HasRoomFor(long bytes, LobbyUser? player, long newBytes) =>
        _usedAt.GetValueOrDefault(player?.Home ?? 0) + bytes <= (long)settings().DesignMegabytesPerAddress << 20 && _total + newBytes <= (long)settings().DesignMegabytes << 20;

    private void Hold(Chunk chunk, LobbyUser? player, uint room)
    {
        var holder = new Holder(player, room);
        if (chunk.Holders.Add(holder))
            Count(holder, chunk.Bytes.Length);
    }

    private void ReleaseAll(Holder holder)
    {
        if (!_used.ContainsKey(holder.Player))
            return;

        foreach (uint hash in _chunks.Keys)
            Release(hash, holder);
    }

    private void Release(uint hash, Holder holder)
    {
        Chunk chunk = _chunks[hash];
        if (!chunk.Holders.Remove(holder))
            return;

        Count(holder, -chunk.Bytes.Length);
        if (chunk.Holders.Count > 0)
            return;

        _chunks.Remove(hash);
        _total -= chunk.Bytes.Length;
    }

    private void Count(Holder holder, int bytes)
    {
        Add(_used, holder.Player);
        Add(_usedAt, holder.Home);

        void Add<T>(Dictionary<T, long> sums, T key) where T : notnull
        {
            long sum = sums.GetValueOrDefault(key) + bytes;
            if (sum > 0)
                sums[key] = sum;
            else
                sums.Remove(key);
        }
    }

    private readonly record struct Holder(string Player, ulong Home, uint Room)
    {
        public Holder(LobbyUser? player, uint room) : this(player?.Key ?? "", player?.Home ?? 0, room)
        {
        }
    }

    private sealed class Chunk(byte[] bytes)
    {
        public byte[] Bytes => bytes;
        public HashSet<Holder> Holders { get; } = [];
    }
}

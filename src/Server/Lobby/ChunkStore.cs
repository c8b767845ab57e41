using System.IO.Hashing;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>
/// Content-addressed store for pieces of designs and maps, with reference counts. Hashes this short can be made to collide, so each subnet has its
/// own. A piece stays while a room needs it. Before that, it is held for the player who uploaded it.
/// </summary>
/// <param name="settings">Limits for a player, an address and all together.</param>
/// <param name="refused">Tells the operator which setting would allow more.</param>
/// <param name="backup">Stores copies of the pieces that rooms need.</param>
internal sealed class ChunkStore(Func<LobbySettings> settings, Action<ulong, string> refused, ChunkBackup backup)
{
    private const uint NoRoom = 0;

    /// <summary>Limit of a subnet, unless the operator has set another.</summary>
    private const int DefaultMegabytes = 256;

    /// <summary>Each piece counts for at least this many bytes, since the store also keeps data about the piece.</summary>
    private const int MinCost = 1024;

    private readonly Dictionary<(ulong Subnet, uint Hash), Chunk> _chunks = [];

    /// <summary>The pieces of each holder, so that they can be released without a search through all others.</summary>
    private readonly Dictionary<Holder, HashSet<uint>> _held = [];

    /// <summary>Bytes held for each player, including the player's rooms.</summary>
    private readonly KeyedCounter<string> _used = new();

    /// <summary>Bytes held for each subnet.</summary>
    private readonly KeyedCounter<ulong> _usedAt = new();

    /// <summary>Bytes held for each range of subnets. Ranges have their own limit, since some households have a whole one.</summary>
    private readonly KeyedCounter<ulong> _usedInRange = new();
    private long _total;

    public ErrorCode Put(LobbyUser player, uint hash, byte[]? bytes)
    {
        if (bytes is null || !MessageBounds.IsWithin(bytes, MessageBounds.MAX_BINARY_UPLOAD_BYTES) || XxHash32.HashToUInt32(bytes) != hash)
            return ErrorCode.ErrorCodeInvalidData;

        bool isKnown = _chunks.TryGetValue((player.Subnet, hash), out Chunk? chunk);
        if (isKnown && !chunk!.Bytes.AsSpan().SequenceEqual(bytes))
            return ErrorCode.ErrorCodeInvalidData;
        if (isKnown && _held.TryGetValue(new Holder(player, NoRoom), out HashSet<uint>? own) && own.Contains(hash))
            return ErrorCode.ErrorCodeSuccess;
        int cost = CostOf(bytes);
        if (_used.Of(player.Key) + cost > (long)settings().DesignMegabytesPerPlayer << 20 || !HasRoomFor(cost, player, isKnown ? 0 : cost))
        {
            Forget(player);
            return ErrorCode.ErrorCodeRateLimitExceeded;
        }

        if (!isKnown)
            Add((player.Subnet, hash), bytes);
        Hold(hash, player, NoRoom);
        return ErrorCode.ErrorCodeSuccess;
    }

    /// <param name="subnet">Subnet whose pieces are searched.</param>
    public byte[]? Find(ulong subnet, uint hash) => _chunks.GetValueOrDefault((subnet, hash))?.Bytes;

    /// <summary>Collects the pieces of a battle with reports, even if its room is gone, or an earlier lobby opened it.</summary>
    /// <param name="subnet">Subnet of the room; null if this lobby does not know it.</param>
    /// <returns>A function that loads the missing pieces from the disk. Pieces in memory are taken at once, since the room may close.</returns>
    public Func<Task<List<byte[]>>> FindAll(uint room, ulong? subnet, RoomUserDefinedData? designs)
    {
        (uint Hash, byte[]? Bytes)[] pieces = [.. HashesOf(designs).Select(hash => (hash, subnet is { } known ? Find(known, hash) : null))];
        return async () =>
        {
            var found = new List<byte[]>();
            foreach ((uint hash, byte[]? bytes) in pieces)
            {
                if ((bytes ?? await backup.FindAsync(room, hash)) is { } piece)
                    found.Add(piece);
            }

            return found;
        };
    }

    /// <summary>Assigns a player's pieces to their room, so that they stay as long as the room.</summary>
    /// <returns>False if one of them is missing.</returns>
    public bool AssignToRoom(uint room, LobbyUser? player, RoomUserDefinedData? designs)
    {
        uint[] hashes = HashesOf(designs);
        ulong subnet = player?.Subnet ?? 0;
        if (!Array.TrueForAll(hashes, hash => _chunks.ContainsKey((subnet, hash))))
            return false;

        foreach (uint hash in hashes)
        {
            Hold(hash, player, room);
            Release(hash, new Holder(player, NoRoom));
        }

        backup.Keep(room, subnet, [.. hashes.Select(hash => (hash, _chunks[(subnet, hash)].Bytes))]);
        return true;
    }

    /// <summary>Stores the pieces of an old battle for a review.</summary>
    /// <returns>False if there is no room for them.</returns>
    public bool TryRestore(uint room, LobbyUser? player, byte[][] pieces)
    {
        long cost = pieces.Sum(static bytes => (long)CostOf(bytes));
        if (!HasRoomFor(cost, player, cost))
            return false;

        foreach (byte[] bytes in pieces)
        {
            uint hash = XxHash32.HashToUInt32(bytes);
            if (!_chunks.ContainsKey((player?.Subnet ?? 0, hash)))
                Add((player?.Subnet ?? 0, hash), bytes);
            Hold(hash, player, room);
        }

        return true;
    }

    public void DropRoom(uint room, LobbyUser? player) => ReleaseAll(new Holder(player, room));

    /// <summary>
    /// Releases the pieces that no room of the player uses, as they would count against the next one. The player's rooms keep theirs.
    /// </summary>
    public void Forget(LobbyUser player) => ReleaseAll(new Holder(player, NoRoom));

    public static uint[] HashesOf(RoomUserDefinedData? designs) => designs is null ? [] :
        [.. designs.UserDefineLists.Append(designs.MapUserDefined).SelectMany(static blob => blob?.HashLists ?? []).Distinct()];

    private static int CostOf(byte[] bytes) => Math.Max(bytes.Length, MinCost);

    private void Add((ulong Subnet, uint Hash) key, byte[] bytes)
    {
        _chunks.Add(key, new Chunk(bytes));
        _total += CostOf(bytes);
    }

    private bool HasRoomFor(long cost, LobbyUser? player, long newCost)
    {
        ulong subnet = player?.Subnet ?? 0;
        int? chosen = settings().DesignMegabytesPerAddress;
        long most = (long)settings().DesignMegabytes << 20, mostAt = (long)(chosen ?? DefaultMegabytes) << 20, used = _usedAt.Of(subnet) + cost;
        if (used > mostAt || _usedInRange.Of(RangeOf(subnet)) + cost > Math.Max(most / 4, (long)(chosen ?? 0) << 20))
        {
            if (player is not null)
                refused(subnet, "Lobby:DesignMegabytesPerAddress");
            return false;
        }

        // Without a setting, a subnet may have a quarter of what the others leave. That includes the subnet's own pieces, so the quarter is a
        // third of the free space.
        long free = most - _total - newCost;
        if (free >= 0 && (chosen is not null || used <= free / 3))
            return true;
        refused(LimitLog.Everybody, "Lobby:DesignMegabytes");
        return false;
    }

    private void Hold(uint hash, LobbyUser? player, uint room)
    {
        var holder = new Holder(player, room);
        if (!_held.TryGetValue(holder, out HashSet<uint>? own))
            _held.Add(holder, own = []);
        if (!own.Add(hash))
            return;

        Chunk chunk = _chunks[(holder.Subnet, hash)];
        chunk.HolderCount++;
        Count(holder, CostOf(chunk.Bytes));
    }

    private void ReleaseAll(Holder holder)
    {
        foreach (uint hash in _held.GetValueOrDefault(holder)?.ToArray() ?? [])
            Release(hash, holder);
    }

    private void Release(uint hash, Holder holder)
    {
        if (!_held.TryGetValue(holder, out HashSet<uint>? own) || !own.Remove(hash))
            return;

        if (own.Count == 0)
            _held.Remove(holder);
        Chunk chunk = _chunks[(holder.Subnet, hash)];
        Count(holder, -CostOf(chunk.Bytes));
        if (--chunk.HolderCount > 0)
            return;

        _chunks.Remove((holder.Subnet, hash));
        _total -= CostOf(chunk.Bytes);
    }

    private void Count(Holder holder, int cost)
    {
        _used.Add(holder.Player, cost);
        _usedAt.Add(holder.Subnet, cost);
        _usedInRange.Add(RangeOf(holder.Subnet), cost);
    }

    /// <returns>The first 48 bits of an IPv6 address, or the whole IPv4 address.</returns>
    private static ulong RangeOf(ulong subnet) => subnet > uint.MaxValue ? subnet & ~0xFFFFUL : subnet;

    private readonly record struct Holder(string Player, ulong Subnet, uint Room)
    {
        public Holder(LobbyUser? player, uint room) : this(player?.Key ?? "", player?.Subnet ?? 0, room)
        {
        }
    }

    private sealed class Chunk(byte[] bytes)
    {
        public byte[] Bytes => bytes;
        public int HolderCount { get; set; }
    }
}

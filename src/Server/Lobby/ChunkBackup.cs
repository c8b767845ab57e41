using System.IO.Hashing;

namespace Vantrel.Server;

/// <summary>
/// Copies of rooms' designs on disk. A battle on another machine goes on if the lobby crashes or loses the connection to it. Without the
/// designs, nobody could judge the reports from that battle. Each room has its own copies: hashes this short can be made to collide.
/// </summary>
internal sealed class ChunkBackup
{
    private const double MaxBattleHours = 24;

    /// <summary>Each piece counts for at least this many bytes, since a disk can only hold a limited number of files.</summary>
    private const long MinCost = 64 << 10;

    /// <summary>Bytes of one subnet that may wait for the disk. Beyond that its rooms get no copies: they would fill the memory.</summary>
    private const long MaxPendingBytes = 64 << 20;

    private readonly string _folder;
    private readonly Func<long> _mostBytes;
    private readonly DiskSpace _disk;
    private readonly TimeProvider _time;
    private readonly KeyedCounter<ulong> _waiting = new();

    /// <summary>The last write in the background. The lobby does not wait for the disk: one room may bring 64 MB.</summary>
    private Task _writing = Task.CompletedTask;

    /// <param name="folder">A folder that is used for nothing else.</param>
    /// <param name="mostBytes">Quota, beyond which the oldest copies are deleted.</param>
    /// <param name="time">Clock for the dates of the copies.</param>
    public ChunkBackup(string folder, Func<long> mostBytes, DiskSpace disk, TimeProvider time)
    {
        _folder = Directory.CreateDirectory(folder).FullName;
        _mostBytes = mostBytes;
        _disk = disk;
        _time = time;
        Keep(0, 0, []);
    }

    /// <param name="subnet">Subnet of the room's creator.</param>
    public void Keep(uint room, ulong subnet, (uint Hash, byte[] Bytes)[] pieces)
    {
        if (_waiting.Of(subnet) > MaxPendingBytes)
            return;

        long bytes = pieces.Sum(static piece => (long)piece.Bytes.Length);
        _waiting.Add(subnet, bytes);
        _writing = _writing.ContinueWith(_ =>
        {
            Write(room, pieces);
            _waiting.Add(subnet, -bytes);
        }, CancellationToken.None, TaskContinuationOptions.None, TaskScheduler.Default);
    }

    /// <summary>Reads a piece from its copy. Null if that fails.</summary>
    public async Task<byte[]?> FindAsync(uint room, uint hash)
    {
        await _writing;
        try
        {
            byte[] bytes = await File.ReadAllBytesAsync(PathOf(room, hash));
            return XxHash32.HashToUInt32(bytes) == hash ? bytes : null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    private void Write(uint room, (uint Hash, byte[] Bytes)[] pieces)
    {
        try
        {
            try
            {
                foreach ((uint hash, byte[] bytes) in pieces)
                {
                    using (FileStream copy = _disk.Open(PathOf(room, hash), FileMode.Create, bytes.Length))
                        copy.Write(bytes);
                    File.SetLastWriteTimeUtc(PathOf(room, hash), _time.GetUtcNow().UtcDateTime);
                }
            }
            finally
            {
                DeleteOld();
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or LimitException)
        {
            // Ignore the error: the room also works without copies on the disk.
        }
    }

    private void DeleteOld()
    {
        long bytes = 0;
        foreach (FileInfo file in new DirectoryInfo(_folder).EnumerateFiles().OrderByDescending(static file => file.LastWriteTimeUtc))
        {
            bytes += Math.Max(file.Length, MinCost);
            if (bytes > _mostBytes() || _time.GetUtcNow() - file.LastWriteTimeUtc > TimeSpan.FromHours(MaxBattleHours))
                file.Delete();
        }
    }

    private string PathOf(uint room, uint hash) => Path.Combine(_folder, $"{room}-{hash:x8}");
}

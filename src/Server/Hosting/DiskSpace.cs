using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Manages the disk space for content of strangers. Code that writes it to files asks here, so that the database always has room: without it nobody
/// could register, and no server would start. Warns the operator when the disk is full.
/// </summary>
public sealed class DiskSpace(IOptions<FileSettings> settings, TimeProvider time, ILogger<DiskSpace> log)
{
    /// <summary>The refusal that players read.</summary>
    public const string NoneLeft = "the server has no disk space left";

    private readonly KeyedRateLimiter<DiskSpace> _logLimiter = new(time, burst: 1, TimeSpan.FromHours(1));

    /// <summary>Reserved bytes, for archives that are being unpacked.</summary>
    private long _expected;

    /// <param name="folder">Created if it does not exist.</param>
    /// <param name="toLeave">Megabytes that stay free for everything else; usually <see cref="FileSettings.RoomToLeave"/>.</param>
    /// <returns>Bytes that are free for content of strangers; negative if there are fewer than requested.</returns>
    public long Find(string folder, long bytes, long? toLeave = null)
    {
        long free = new DriveInfo(Directory.CreateDirectory(folder).FullName).AvailableFreeSpace
            - Interlocked.Read(ref _expected) - ((toLeave ?? settings.Value.RoomToLeave) << 20);
        if (free >= Math.Max(0, bytes))
            return free;

        WarnFull();
        return -1;
    }

    /// <summary>Like <c>Find</c>, but throws <see cref="LimitException"/> if there is too little.</summary>
    public long Require(string folder, long bytes) => Find(folder, bytes) is >= 0 and var free ? free : throw new LimitException(NoneLeft);

    /// <summary>Opens a file for new content. Throws <see cref="LimitException"/> if there is no room for it.</summary>
    /// <param name="bytes">Its length, as far as that is known.</param>
    public FileStream Open(string path, FileMode mode, long bytes)
    {
        Require(Path.GetDirectoryName(path)!, bytes);
        return new FileStream(path, mode);
    }

    /// <summary>Reserves space for files that are written without further checks. A negative amount releases it.</summary>
    public void Reserve(long bytes) => Interlocked.Add(ref _expected, bytes);

    /// <summary>Tells the operator that content was refused for lack of space.</summary>
    public void WarnFull()
    {
        if (_logLimiter.TryConsume(this))
            log.LogWarning(
                "The disk is full, or nearly: uploads, recordings and the like are refused, so that the database has room. "
                + "Delete something, or move the server's data to a larger disk.");
    }
}

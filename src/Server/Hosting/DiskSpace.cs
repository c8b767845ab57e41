using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Room on the disk for what strangers bring. Whoever keeps something of theirs asks here, so that the database always finds some: without
/// it nobody could register, and no server would start. The operator hears of it when there is none.
/// </summary>
public sealed class DiskSpace(IOptions<FileSettings> settings, TimeProvider time, ILogger<DiskSpace> log)
{
    /// <summary>What players read then.</summary>
    public const string NoneLeft = "the server has no disk space left";

    private readonly KeyedRateLimiter<DiskSpace> _logLimiter = new(time, burst: 1, TimeSpan.FromHours(1));

    /// <summary>Bytes that archives are still being unpacked to.</summary>
    private long _expected;

    /// <param name="folder">Made if it is not there.</param>
    /// <param name="toLeave">Megabytes for everything else; usually <see cref="FileSettings.RoomToLeave"/>.</param>
    /// <returns>Bytes that strangers may still bring; less than 0 if there is no room for so many.</returns>
    public long Find(string folder, long bytes, long? toLeave = null)
    {
        long free = new DriveInfo(Directory.CreateDirectory(folder).FullName).AvailableFreeSpace - Interlocked.Read(ref _expected) - ((toLeave ?? settings.Value.RoomToLeave) << 20);
        if (free >= Math.Max(0, bytes))
            return free;

        WarnFull();
        return -1;
    }

    /// <summary>The same, but throws <see cref="LimitException"/> if there is too little.</summary>
    public long Require(string folder, long bytes) => Find(folder, bytes) is >= 0 and var free ? free : throw new LimitException(NoneLeft);

    /// <summary>A file for what a stranger brings. Throws <see cref="LimitException"/> if there is no room for it.</summary>
    /// <param name="bytes">Its length, as far as that is known.</param>
    public FileStream Open(string path, FileMode mode, long bytes)
    {
        Require(Path.GetDirectoryName(path)!, bytes);
        return new FileStream(path, mode);
    }

    /// <summary>So much is about to be written by somebody who asks no more. Less than 0 when it is there, or gone.</summary>
    public void Reserve(long bytes) => Interlocked.Add(ref _expected, bytes);

    /// <summary>Somebody was refused for want of room.</summary>
    public void WarnFull()
    {
        if (_logLimiter.TryConsume(this))
            log.LogWarning("The disk is full, or nearly: uploads, recordings and the like are refused, so that the database has room. Delete something, or move the server's data to a larger disk.");
    }
}

using System.Threading.RateLimiting;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Temporary storage of uploads while they are checked. Only one upload of each address is checked at a time, so heavy uploaders wait for
/// themselves, and the others hardly at all.
/// </summary>
public sealed class Uploads(IOptions<ServerSettings> server, DiskSpace disk, IHttpContextAccessor requests) : IDisposable
{
    private const int MaxTextLength = 4 << 20;

    private readonly PartitionedRateLimiter<ulong> _perSubnet = PartitionedRateLimiter.Create<ulong, ulong>(static subnet =>
        RateLimitPartition.GetConcurrencyLimiter(subnet, static _ => new ConcurrencyLimiterOptions { PermitLimit = 1, QueueLimit = int.MaxValue }));
    private readonly SemaphoreSlim _largeWork = new(1);

    /// <summary>
    /// Folder for unfinished uploads, emptied at each start. The operator may also keep other things in the data folder, so this name must be
    /// one that nobody else uses.
    /// </summary>
    public string Folder => Path.Combine(server.Value.Data, "unfinished-uploads");

    /// <summary>Reads a text from an archive. Throws <see cref="BadDataException"/> if it is too long.</summary>
    public static string ReadText(string path) =>
        new FileInfo(path).Length <= MaxTextLength ? File.ReadAllText(path) : throw new BadDataException($"its {Path.GetFileName(path)} is larger than {MaxTextLength >> 20} MB");

    /// <summary>Deletes the files that an interrupted server has left in the folder.</summary>
    public void Clear()
    {
        RetryingFile.DeleteFolder(Folder);
        Directory.CreateDirectory(Folder);
    }

    /// <summary>Copies an uploaded file to a temporary path, where an archive can be opened and changed while the work runs.</summary>
    public async Task<T> UseAsync<T>(IFormFile file, Func<string, Task<T>> work)
    {
        string path = Path.Combine(Folder, Tickets.NewRandomId());
        try
        {
            await using (FileStream copy = disk.Open(path, FileMode.CreateNew, file.Length))
                await file.CopyToAsync(copy);
            return await work(path);
        }
        finally
        {
            RetryingFile.Delete(path);
        }
    }

    /// <summary>
    /// Unpacks an archive into a temporary folder for the duration of the work. Throws <see cref="BadDataException"/> for any fault, even for
    /// entries that games leave out.
    /// </summary>
    public async Task<T> UnpackAsync<T>(string archive, Func<string, Task<T>> work)
    {
        string folder = Path.Combine(Folder, Tickets.NewRandomId());
        try
        {
            await RunLimitedAsync(() => Unpack(archive, folder));
            return await work(folder);
        }
        finally
        {
            RetryingFile.DeleteFolder(folder);
        }
    }

    /// <summary>Runs slow work on the thread pool, one task at a time for each address.</summary>
    /// <param name="isLarge">Whether the work takes hundreds of megabytes: only one such task runs in the whole server.</param>
    public async Task<T> RunLimitedAsync<T>(Func<T> work, bool isLarge = false)
    {
        using RateLimitLease turn = await _perSubnet.AcquireAsync(requests.HttpContext is { } context ? WebLimits.SubnetOf(context) : 0);
        if (!isLarge)
            return await Task.Run(work);

        await _largeWork.WaitAsync();
        try
        {
            return await Task.Run(work);
        }
        finally
        {
            // Free the memory now: the next picture comes at once, and both would be in memory.
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
            _largeWork.Release();
        }
    }

    public void Dispose()
    {
        _perSubnet.Dispose();
        _largeWork.Dispose();
    }

    /// <returns>The unpacked size in bytes.</returns>
    private long Unpack(string archive, string folder)
    {
        long size = 0;
        try
        {
            ZipFolder.Unpack(archive, folder, static (entry, fault) => throw new BadDataException($"'{entry}' {fault}"), expected: bytes =>
            {
                // Reserve the space first, so that two archives at the same moment do not count on the same space. Twice as much must stay
                // free for others.
                disk.Reserve(size = bytes);
                disk.Require(Folder, 2 * bytes);
            });
            return size;
        }
        finally
        {
            disk.Reserve(-size);
        }
    }
}

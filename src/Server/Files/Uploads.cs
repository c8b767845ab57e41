using System.Threading.RateLimiting;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Where uploads lie and are looked at before they are kept. Each address has one that is being looked at: whoever sends much waits for
/// themselves, and the others hardly at all.
/// </summary>
public sealed class Uploads(IOptions<ServerSettings> server, DiskSpace disk, IHttpContextAccessor requests) : IDisposable
{
    private const int MaxTextLength = 4 << 20;

    private readonly PartitionedRateLimiter<ulong> _perSubnet = PartitionedRateLimiter.Create<ulong, ulong>(static subnet =>
        RateLimitPartition.GetConcurrencyLimiter(subnet, static _ => new ConcurrencyLimiterOptions { PermitLimit = 1, QueueLimit = int.MaxValue }));
    private readonly SemaphoreSlim _largeWork = new(1);

    /// <summary>Emptied at each start. The data folder may be one that its owner uses for other things too, so the name is one that nobody else gives.</summary>
    public string Folder => Path.Combine(server.Value.Data, "unfinished-uploads");

    /// <summary>A text out of an archive. Throws <see cref="BadDataException"/> for one that would fill the memory.</summary>
    public static string ReadText(string path) =>
        new FileInfo(path).Length <= MaxTextLength ? File.ReadAllText(path) : throw new BadDataException($"its {Path.GetFileName(path)} is larger than {MaxTextLength >> 20} MB");

    /// <summary>Removes what a server has left there that was ended in the middle of its work.</summary>
    public void Clear()
    {
        RetryingFile.DeleteFolder(Folder);
        Directory.CreateDirectory(Folder);
    }

    /// <summary>Puts an uploaded file where archives can be opened and changed, for as long as the work takes.</summary>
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

    /// <summary>Unpacks an archive into a folder that goes again after the work. Throws <see cref="BadDataException"/> for whatever games would leave out.</summary>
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

    /// <summary>Does what takes long, away from whoever else waits for an answer.</summary>
    /// <param name="isLarge">It takes hundreds of megabytes: there is one such at a time in the whole server.</param>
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
            // The next one comes at once, and without this several would lie in memory before anybody clears up.
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
            _largeWork.Release();
        }
    }

    public void Dispose()
    {
        _perSubnet.Dispose();
        _largeWork.Dispose();
    }

    /// <returns>How much there was.</returns>
    private long Unpack(string archive, string folder)
    {
        long size = 0;
        try
        {
            ZipFolder.Unpack(archive, folder, static (entry, fault) => throw new BadDataException($"'{entry}' {fault}"), expected: bytes =>
            {
                // First, so that two at the same moment do not count on the same room. Twice as much has to be left for others meanwhile.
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

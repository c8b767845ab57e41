using System.Globalization;
using Microsoft.AspNetCore.Mvc;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Stores training data for bots, which games send: navmeshes of maps, and how battles went. The files are in <c>training</c> in the data
/// folder, for the operator to use. Once the quota is used up, no more files are accepted.
/// </summary>
public sealed class TrainingData(IOptions<ServerSettings> server, IOptions<FileSettings> settings, DiskSpace disk, SubnetQuotas quotas, TimeProvider time)
{
    public const int MaxBytes = 32 << 20;

    /// <summary>Disk space of the smallest file.</summary>
    private const int MinCost = 4096;

    private readonly SemaphoreSlim _writing = new(1);

    /// <summary>
    /// Disk space of all files. Counted again only now and then, since each game asks for it; the operator may have deleted files meanwhile.
    /// </summary>
    private long _used;
    private TimeSpan _nextCount;

    private string Folder => Path.Combine(server.Value.Data, "training");

    /// <summary>Whether the navmesh for this version of a map is still missing, and there is room for it.</summary>
    public bool NeedsNavmesh(string mapGuid, uint mapVersion) => PortableName.IsValid(mapGuid) && !File.Exists(NavmeshOf(mapGuid, mapVersion)) && HasRoom(1);

    public Task<int> AddNavmeshAsync(string mapGuid, uint mapVersion, Stream content) =>
        !PortableName.IsValid(mapGuid) ? Task.FromResult(WebCode.BadRequest) : SaveAsync(NavmeshOf(mapGuid, mapVersion), content);

    public Task<int> AddBattleAsync(string mapGuid, uint mapVersion, string gameMode, float duration, Stream content) =>
        !PortableName.IsValid(mapGuid) || !PortableName.IsValid(gameMode) || !(duration is >= 0 and < 1e6f) ? Task.FromResult(WebCode.BadRequest)
            : SaveAsync(Path.Combine(Folder, "battles",
                string.Create(CultureInfo.InvariantCulture, $"{mapGuid}-{mapVersion}-{gameMode}-{duration:F0}s-{Guid.NewGuid():N}.gz")), content);

    private string NavmeshOf(string mapGuid, uint mapVersion) => Path.Combine(Folder, "maps", string.Create(CultureInfo.InvariantCulture, $"{mapGuid}-{mapVersion}.navmesh"));

    private bool HasRoom(long bytes)
    {
        if (time.MonotonicNow() >= _nextCount)
        {
            _nextCount = time.MonotonicNow() + TimeSpan.FromMinutes(10);
            _used = !Directory.Exists(Folder) ? 0 : new DirectoryInfo(Folder).EnumerateFiles("*", SearchOption.AllDirectories).Sum(static file => CostOf(file.Length));
        }

        return _used + CostOf(bytes) <= (long)settings.Value.MostTraining << 20 && disk.Find(Folder, bytes) >= 0;
    }

    private static long CostOf(long bytes) => Math.Max(bytes, MinCost);

    private async Task<int> SaveAsync(string path, Stream content)
    {
        var bytes = new MemoryStream();
        await content.CopyToAsync(bytes);
        await _writing.WaitAsync();
        try
        {
            if (File.Exists(path))
                return WebCode.Exists;
            if (!HasRoom(bytes.Length))
                return WebCode.LimitReached;
            quotas.Consume(QuotaKind.Training, CostOf(bytes.Length));
            bytes.Position = 0;
            await using (FileStream file = disk.Open(path, FileMode.CreateNew, bytes.Length))
                await bytes.CopyToAsync(file);
            _used += CostOf(bytes.Length);
            return WebCode.Ok;
        }
        finally
        {
            _writing.Release();
        }
    }
}

public static class TrainingEndpoints
{
    public static void MapTraining(this IEndpointRouteBuilder endpoints)
    {
        var limit = new RequestSizeLimitAttribute(TrainingData.MaxBytes);
        endpoints.MapGet(WebPaths.NavmeshStatus, static (string? mapGuid, uint? mapVersion, Player me, TrainingData training) =>
            Reply.Of(new NavmeshStatusContent { needed = training.NeedsNavmesh(mapGuid ?? "", mapVersion ?? 0) }));
        endpoints.MapPost(WebPaths.Navmesh, static async (string? mapGuid, uint? mapVersion, Player me, HttpRequest request, TrainingData training) =>
            Reply.For(await training.AddNavmeshAsync(mapGuid ?? "", mapVersion ?? 0, request.Body))).WithMetadata(limit).RequireRateLimiting(WebLimits.Uploads);
        endpoints.MapPost(WebPaths.BattleTraining,
            static async (string? mapGuid, uint? mapVersion, string? gameMode, float? duration, Player me, HttpRequest request, TrainingData training) =>
            Reply.For(await training.AddBattleAsync(mapGuid ?? "", mapVersion ?? 0, gameMode ?? "", duration ?? 0, request.Body)))
                .WithMetadata(limit).RequireRateLimiting(WebLimits.Uploads);
    }
}

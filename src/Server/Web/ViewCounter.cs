using Microsoft.EntityFrameworkCore.Storage;

namespace Vantrel.Server;

/// <summary>
/// Write-behind counters for the views of posts and downloads of designs. Anybody can reload a page, and others would wait for the disk each
/// time: so all counts are written together, every few seconds.
/// </summary>
public sealed class ViewCounter(IServiceScopeFactory scopes, TimeProvider time) : BackgroundService
{
    private static readonly TimeSpan Interval = TimeSpan.FromSeconds(10);

    /// <summary>Views by ID of the post.</summary>
    internal KeyedCounter<string> Posts { get; } = new();

    /// <summary>Downloads by code of the design.</summary>
    internal KeyedCounter<string> Designs { get; } = new();

    public override async Task StopAsync(CancellationToken cancellationToken)
    {
        await base.StopAsync(cancellationToken);
        await WriteAsync();
    }

    protected override async Task ExecuteAsync(CancellationToken stoppingToken)
    {
        using var timer = new PeriodicTimer(Interval, time);
        try
        {
            while (await timer.WaitForNextTickAsync(stoppingToken))
                await WriteAsync();
        }
        catch (OperationCanceledException)
        {
        }
    }

    private async Task WriteAsync()
    {
        KeyValuePair<string, long>[] posts = Posts.All, designs = Designs.All;
        if (posts.Length + designs.Length == 0)
            return;

        try
        {
            await using AsyncServiceScope scope = scopes.CreateAsyncScope();
            ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
            await using IDbContextTransaction together = await db.Database.BeginTransactionAsync();
            foreach ((string id, long looks) in posts)
                await db.Set<ForumPost>().Where(post => post.Id == id).ExecuteUpdateAsync(set =>
                    set.SetProperty(static post => post.ViewCount, post => post.ViewCount + (int)looks));
            foreach ((string code, long looks) in designs)
                await db.Set<SharedDesign>().Where(design => design.Code == code).ExecuteUpdateAsync(set =>
                    set.SetProperty(static design => design.DownloadCount, design => design.DownloadCount + (int)looks));
            await together.CommitAsync();
        }
        catch (Exception)
        {
            // The disk is full or the database unavailable, for which each database has its own exceptions. Keep the counts for the next run.
            return;
        }

        foreach ((string id, long looks) in posts)
            Posts.Add(id, -looks);
        foreach ((string code, long looks) in designs)
            Designs.Add(code, -looks);
    }
}

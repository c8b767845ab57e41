namespace Vantrel.Server;

/// <summary>Cleans up interrupted uploads of an earlier server. Runs before the web port opens, so there are no new ones yet.</summary>
internal sealed class UploadRecovery(IServiceScopeFactory services, Uploads uploads) : IHostedService
{
    public async Task StartAsync(CancellationToken cancellation)
    {
        uploads.Clear();
        await using AsyncServiceScope scope = services.CreateAsyncScope();
        await scope.ServiceProvider.GetRequiredService<FileStore>().RecoverAsync();
    }

    public Task StopAsync(CancellationToken cancellation) => Task.CompletedTask;
}

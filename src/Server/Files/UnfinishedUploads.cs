namespace Vantrel.Server;

/// <summary>Sees to what an earlier server was ended in. The web's port is not open yet, so no new uploads come.</summary>
internal sealed class UnfinishedUploads(IServiceScopeFactory services, Uploads uploads) : IHostedService
{
    public async Task StartAsync(CancellationToken cancellation)
    {
        uploads.Clear();
        await using AsyncServiceScope scope = services.CreateAsyncScope();
        await scope.ServiceProvider.GetRequiredService<FileStore>().TidyAsync();
    }

    public Task StopAsync(CancellationToken cancellation) => Task.CompletedTask;
}

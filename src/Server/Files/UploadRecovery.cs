namespace Vantrel.Server;

/// <summary>Sees to what an earlier server was ended in. The web's port is not open yet, so no new uploads come.</summary>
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

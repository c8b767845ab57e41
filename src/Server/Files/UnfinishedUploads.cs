using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Sees to what an earlier server was ended in. While one runs, no other can start on the same data: it would take for unfinished what is
/// still on its way. The web's port is not open yet, so no new uploads come.
/// </summary>
internal sealed class UnfinishedUploads(IServiceScopeFactory services, IOptions<ServerSettings> settings) : IHostedService, IDisposable
{
    private FileStream? _claim;

    public async Task StartAsync(CancellationToken cancellation)
    {
        string data = settings.Value.Data;
        try
        {
            // The system lets go of it however the server ends.
            _claim = new FileStream(Path.Combine(data, "running"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException e)
        {
            throw new InvalidOperationException($"Another server runs on {data}. Stop it, or choose another folder with --Data.", e);
        }

        Upload.Clear(settings.Value);
        await using AsyncServiceScope scope = services.CreateAsyncScope();
        await scope.ServiceProvider.GetRequiredService<FileStore>().TidyAsync();
    }

    public Task StopAsync(CancellationToken cancellation) => Task.CompletedTask;

    public void Dispose() => _claim?.Dispose();
}

using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Http.Features;

namespace Vantrel.Server;

/// <summary>Replaces the web server on further battle servers, which have no pages and open no port for them.</summary>
public sealed class NoWebServer : IServer
{
    public IFeatureCollection Features { get; } = new FeatureCollection();

    public Task StartAsync<TContext>(IHttpApplication<TContext> application, CancellationToken token) where TContext : notnull => Task.CompletedTask;

    public Task StopAsync(CancellationToken token) => Task.CompletedTask;

    public void Dispose()
    {
    }
}

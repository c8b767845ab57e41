using Microsoft.AspNetCore.Builder;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Server;

namespace Vantrel.Tests;

/// <summary>The real server in this process, on free ports of this machine, with an empty folder that goes with it.</summary>
public sealed class TestServer : IAsyncDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("tarnhold-server").FullName;

    private TestServer()
    {
    }

    public WebApplication App { get; private set; } = null!;

    /// <summary>Where its pages are.</summary>
    public string Address => App.Urls.First();

    public static async Task<TestServer> StartAsync(Action<IServiceCollection>? configure = null, params string[] settings)
    {
        var server = new TestServer();
        server.App = await ServerHost.CreateAsync(["--Data", server._data, "--urls", "http://127.0.0.1:0", .. settings], configure);
        await server.App.StartAsync();
        return server;
    }

    public async ValueTask DisposeAsync()
    {
        await App.DisposeAsync();
        Directory.Delete(_data, recursive: true);
    }
}

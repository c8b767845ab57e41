using System.Security.Cryptography.X509Certificates;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.Logging;
using Vantrel.Core;

namespace Vantrel.Tests.Services;

/// <summary>Answers requests as a test defines, also in ways that the real server never would.</summary>
internal sealed class ScriptedServer : IDisposable
{
    private readonly WebApplication _app;

    /// <param name="certificate">Certificate for HTTPS; without one, the server speaks HTTP.</param>
    public ScriptedServer(RequestDelegate answer, X509Certificate2? certificate = null)
    {
        WebApplicationBuilder builder = WebApplication.CreateSlimBuilder();
        builder.Logging.ClearProviders();
        builder.WebHost.ConfigureKestrel(kestrel => kestrel.Listen(System.Net.IPAddress.Loopback, 0, line =>
        {
            if (certificate is not null)
                line.UseHttps(certificate);
        }));
        _app = builder.Build();
        _app.Run(async request =>
        {
            lock (Requests)
                Requests.Add($"{request.Request.Method} {request.Request.Path} {request.Request.Headers.Authorization}".TrimEnd());
            await answer(request);
        });
        _app.StartAsync().GetAwaiter().GetResult();
    }

    /// <summary>Method, path and authorization header of each request, in order.</summary>
    public List<string> Requests { get; } = [];

    public string Address => _app.Urls.First();

    /// <summary>Makes the game use this server until the result is disposed.</summary>
    public IDisposable ForTheGame()
    {
        Servers.Configure(["--server", Address]);
        return new Forgetting();
    }

    public void Dispose() => _app.DisposeAsync().AsTask().GetAwaiter().GetResult();

    private sealed class Forgetting : IDisposable
    {
        public void Dispose() => Servers.Configure([]);
    }
}

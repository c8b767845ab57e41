using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Puts the server together. Each area adds its services in <c>Add…</c> and its addresses in <c>Map…</c>, called here.</summary>
public static class ServerHost
{
    /// <param name="configure">Replaces services, the clock above all, in tests.</param>
    public static async Task<WebApplication> CreateAsync(string[] args, Action<IServiceCollection>? configure = null)
    {
        WebApplicationBuilder builder = WebApplication.CreateBuilder(args);
        var settings = new ServerSettings();
        builder.Configuration.Bind(settings);
        if (settings.Data.Length == 0)
            settings.Data = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "tarnhold-server");
        Directory.CreateDirectory(settings.Data);

        builder.Services.AddSingleton(TimeProvider.System);
        builder.Services.AddSingleton(Options.Create(settings));
        builder.Services.AddServerDb(settings);
        builder.Services.AddChat(builder.Configuration);
        configure?.Invoke(builder.Services);

        WebApplication server = builder.Build();
        if (settings.Role == ServerRole.All)
            await ServerDb.MigrateAsync(server.Services);
        if (settings.Role == ServerRole.All)
            server.MapChat();
        return server;
    }
}

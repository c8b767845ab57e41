using GServerSharedLibs.Message;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Opens the lobby's port, and closes it politely.</summary>
public sealed class LobbyHost(Lobby lobby, AccountSessions sessions, IOptionsMonitor<LobbySettings> settings, TimeProvider time, ILogger<LobbyHost> log) : IHostedService, IDisposable
{
    private const int ViolationsBeforeDrop = 200;

    private ServerLink? _link;
    private IDisposable? _changes;

    public int Port => _link!.Port;

    public Task StartAsync(CancellationToken cancellation)
    {
        LobbySettings now = settings.CurrentValue;
        _link = new ServerLink("lobby", now.Port, lobby, new ConnectionRateLimiter(now.MessagesPerSecond, now.BytesPerSecond, now.BurstSeconds, ViolationsBeforeDrop), log);
        sessions.Ended += EndSession;
        _changes = settings.OnChange(changed => _link.Post(() => lobby.Settings = changed));
        log.LogInformation("The lobby listens on UDP port {Port}.", Port);
        return Task.CompletedTask;
    }

    public async Task StopAsync(CancellationToken cancellation)
    {
        if (_link is not { } link)
            return;

        // Games leave when they are told; whoever does not is cut off after a while, and then the last connection is gone as well.
        link.Post(lobby.SayGoodbye);
        try
        {
            while (lobby.HasPlayers)
                await Task.Delay(TimeSpan.FromMilliseconds(50), time, cancellation);
        }
        catch (OperationCanceledException)
        {
        }

        Dispose();
    }

    public void Dispose()
    {
        sessions.Ended -= EndSession;
        _changes?.Dispose();
        _link?.Dispose();
        _link = null;
    }

    private void EndSession(string accountId, bool isBanned) => _link?.Post(() => lobby.EndSession(accountId, isBanned));
}

public static class LobbyServices
{
    public static void AddLobby(this IServiceCollection services, IConfiguration configuration)
    {
        services.Configure<LobbySettings>(configuration.GetSection("Lobby"));
        services.AddSingleton<ReportBook>();
        services.AddSingleton(static all => ActivatorUtilities.CreateInstance<Lobby>(all, all.GetRequiredService<IOptionsMonitor<LobbySettings>>().CurrentValue));
        services.AddSingleton<LobbyHost>();
        services.AddHostedService(static all => all.GetRequiredService<LobbyHost>());
    }
}

/*
 * Ties the lobby to its network link and to the life of the server process. Starting opens the
 * link, then subscribes to ended sessions and configuration reloads; both handlers post their work
 * to the link instead of calling the lobby directly, because the lobby handles one thing at a time
 * without locks. Stopping has two phases: first the lobby is told to shut down and is given time
 * to empty, then the link is closed. The extension method at the end registers it all.
 */
using GServerSharedLibs.Message;
using Microsoft.Extensions.Options;
using Microsoft.Extensions.Primitives;

namespace Vantrel.Server;

/// <summary>Runs the lobby on its port, and shuts it down gracefully.</summary>
public sealed class LobbyHost(Lobby lobby, AccountSessions sessions, IOptions<LobbySettings> settings,
    IConfiguration configuration, LimitLog limits, TimeProvider time, ILogger<LobbyHost> log) : IHostedLifecycleService, IDisposable
{
    private const int ViolationsBeforeDrop = 200;

    private ServerLink? _link;
    private IDisposable? _changes;

    /// <summary>
    /// Comes from the link because the setting may be 0 for any free port. Throws before StartAsync
    /// and after Dispose, when there is no link.
    /// </summary>
    public int Port => _link!.Port;

    public Task StartAsync(CancellationToken cancellation)
    {
        LobbySettings now = settings.Value;
        // These values are read once, at the start. A later reload replaces only the lobby's
        // settings and leaves the link's port and limits as they are.
        _link = new ServerLink("lobby", now.Port, lobby, new ConnectionRateLimiter(now.MessagesPerSecond, now.BytesPerSecond, now.BurstSeconds, ViolationsBeforeDrop), log)
        {
            ConnectionsPerAddress = now.ConnectionsPerAddress,
            LimitReached = subnet => limits.Warn(subnet, "Lobby:ConnectionsPerAddress"),
            AuthenticationTimeout = now.LoginPatience
        };
        lobby.LimitReached = limits.Warn;
        sessions.Ended += EndSession;
        _changes = ChangeToken.OnChange(configuration.GetReloadToken, ReadSettings);
        log.LogInformation("The lobby listens on UDP port {Port}.", Port);
        return Task.CompletedTask;
    }

    /// <summary>Runs before the other services stop: players should read why their battle ends, not only that it does.</summary>
    public async Task StoppingAsync(CancellationToken cancellation)
    {
        // Games leave when they are told. Those that stay are cut off after a while. Reports from their battles are still stored.
        _link?.Post(lobby.BeginShutdown);
        try
        {
            // Polls, since nothing signals that the lobby is empty. Cancellation by the host ends
            // the wait early and is swallowed, so that stopping continues normally.
            while (lobby.IsInUse || _link?.IsBusy == true)
                await Task.Delay(TimeSpan.FromMilliseconds(50), time, cancellation);
        }
        catch (OperationCanceledException)
        {
        }
    }

    public Task StopAsync(CancellationToken cancellation)
    {
        Dispose();
        return Task.CompletedTask;
    }

    public Task StartingAsync(CancellationToken cancellation) => Task.CompletedTask;

    public Task StartedAsync(CancellationToken cancellation) => Task.CompletedTask;

    public Task StoppedAsync(CancellationToken cancellation) => Task.CompletedTask;

    public void Dispose()
    {
        // Runs twice in a normal stop, from StopAsync and from the service container, so each step
        // must tolerate repetition.
        sessions.Ended -= EndSession;
        _changes?.Dispose();
        _link?.Dispose();
        _link = null;
    }

    /// <summary>Passes changed settings to the lobby while the server runs, such as a maintenance.</summary>
    private void ReadSettings()
    {
        try
        {
            // A missing section yields the defaults. A value that cannot be converted, such as
            // text for a number, throws before anything is posted, so the lobby keeps its previous
            // settings.
            LobbySettings changed = configuration.GetSection("Lobby").Get<LobbySettings>() ?? new LobbySettings();
            _link?.Post(() => lobby.Settings = changed);
        }
        catch (InvalidOperationException e)
        {
            log.LogError("The changed settings were ignored: {Problem}", e.Message);
        }
    }

    private void EndSession(string accountId, bool isBanned) => _link?.Post(() => lobby.EndSession(accountId, isBanned));
}

public static class LobbyServices
{
    public static void AddLobby(this IServiceCollection services, IConfiguration configuration)
    {
        services.AddSettings<LobbySettings>(configuration, "Lobby");
        services.AddSingleton<ReportStore>();
        // The constructor takes plain LobbySettings, which the container cannot supply itself, so
        // they are passed here.
        services.AddSingleton(static all => ActivatorUtilities.CreateInstance<Lobby>(all, all.GetRequiredService<IOptions<LobbySettings>>().Value));
        services.AddSingleton<LobbyHost>();
        // Resolves the singleton above, so that the instance the host starts is the one other
        // services get.
        services.AddHostedService(static all => all.GetRequiredService<LobbyHost>());
    }
}

/*
 * Runs the UDP link for battles and a second link to the lobby, and passes messages between the
 * lobby and the battle rooms. StartAsync wires both up; from then on the cycle of the lobby link
 * connects, reconnects and sends waiting reports. Calls into the rooms are posted to the battle
 * link, and messages to the lobby are posted to the lobby link, which also owns the report queue.
 * Until the lobby accepts the registration, it gets nothing else from here. StopAsync closes the
 * rooms while both links still work, and disposes the links last.
 */
using GServerSharedLibs.Lib;
using GServerSharedLibs.Message;
using Microsoft.Extensions.Options;
using Network.Common;
using Network.ServerRpc;

namespace Vantrel.Server;

/// <summary>Opens the port for battles, and keeps this server registered with the lobby: here or on another machine.</summary>
public sealed class BattleHost(BattleRooms rooms, BattleKeys keys, IOptions<BattleSettings> options, IOptions<ServerSettings> server,
    IServiceProvider services, LimitLog limits, TimeProvider time, ILogger<BattleHost> log) : IHostedService, IDisposable
{
    private const int ViolationsBeforeDrop = 1000;

    /// <summary>Milliseconds between two tries to reach the lobby.</summary>
    private const long RetryInterval = 2_000;
    /// <summary>
    /// With this many reports waiting, Tell drops further ones, so a long absence of the lobby
    /// cannot fill the memory.
    /// </summary>
    private const int MaxReports = 100;

    private readonly UdpClientLink _lobby = new("battle server to lobby", pollInterval: 0);

    /// <summary>
    /// Player reports for the lobby. Each can be as long as a message may be, and many at once would break the connection: the next one is sent when
    /// most of the last has arrived, or when the lobby is back.
    /// </summary>
    private readonly Queue<CmdReportGameReplay> _reports = new();
    private ServerLink? _link;
    private (string Host, int Port) _address;
    private long _nextTry;
    private volatile bool _isStopping;

    /// <summary>Whether the last messages to the lobby are still on their way.</summary>
    private volatile bool _isTelling;

    /// <summary>
    /// Throws before StartAsync and after Dispose, when there is no link.
    /// </summary>
    public int Port => _link!.Port;

    /// <summary>Whether the lobby knows this server and gives it rooms.</summary>
    public bool IsRegistered { get; private set; }

    public Task StartAsync(CancellationToken cancellation)
    {
        BattleSettings settings = options.Value;
        // The link must exist before the handlers below, since the registration falls back on its
        // port.
        _link = new ServerLink("battle", settings.Port, rooms,
            new ConnectionRateLimiter(settings.MessagesPerSecond, settings.BytesPerSecond, settings.BurstSeconds, ViolationsBeforeDrop), log)
        {
            ConnectionsPerAddress = settings.ConnectionsPerAddress,
            LimitReached = subnet => limits.Warn(subnet, "Battle:ConnectionsPerAddress"),
            AuthenticationTimeout = settings.JoinPatience
        };
        log.LogInformation("Battles are fought on UDP port {Port}.", Port);

        // Use this server's own lobby, if it has one.
        _address = server.Value.Role == ServerRole.All ? ("127.0.0.1", services.GetRequiredService<LobbyHost>().Port) : ParseLobby(server.Value.Lobby);
        if (services.GetService<Lobby>() is { } lobby)
            lobby.Banned = key => _link?.Post(() => rooms.Ban(key));
        rooms.LimitReached = limits.Warn;
        // Rooms call this from the battle link; posting keeps the report queue on the lobby link.
        rooms.SendToLobby = message => _lobby.Post(() => Tell(message));
        // Registers on every connection, so a lobby that comes back learns of this server again.
        // With a PublicPort of 0, it is told the port of the link.
        _lobby.Connected += peer => peer.Send(MessageCodec.Pack(new CmdAddBattleServer
        {
            BattleServer = new BattleServer { Ip = settings.PublicHost, Port = settings.PublicPort > 0 ? settings.PublicPort : Port },
            Region = settings.Region,
            ContainerGuid = rooms.ContainerGuid,
            BattleLib = LibVersion.BattleVersion,
            RegisterSecret = keys.RegisterSecret
        }), KcpChannel.Reliable);
        _lobby.Received += (_, bytes, _) => Receive(MessageCodec.Unpack(bytes));
        _lobby.Disconnected += _ => OnLost();
        _lobby.UnhandledException += error => log.LogError(error, "A message from the lobby could not be handled.");
        // This makes the first connection too: nothing else calls Connect.
        _lobby.Cycle += Reconnect;
        _lobby.Cycle += TellNextReport;
        _lobby.Start();
        return Task.CompletedTask;
    }

    public async Task StopAsync(CancellationToken cancellation)
    {
        // End the battles, and wait until the lobby has received their reports.
        _isTelling = _link is not null;
        _link?.Post(() =>
        {
            try
            {
                rooms.Close();
            }
            finally
            {
                // Posted after Close, so that the messages from closing are queued before the
                // first check. Being in the finally block, it ends the wait even if Close throws.
                // Each cycle checks again: waiting stops when no report is left and nothing is
                // queued, or when the registration is lost.
                _lobby.Post(() => _lobby.Cycle += () => _isTelling = IsRegistered && (_reports.Count > 0 || _lobby.Peer is { Queued: > 0 }));
            }
        });
        try
        {
            while (_isTelling)
                await Task.Delay(TimeSpan.FromMilliseconds(20), time, cancellation);
        }
        catch (OperationCanceledException)
        {
        }

        Dispose();
    }

    public void Dispose()
    {
        // Must come before the lobby link is disposed, as OnLost reads it to leave out its
        // warning.
        _isStopping = true;
        _lobby.Dispose();
        _link?.Dispose();
        // Later posts from the lobby's handlers then do nothing.
        _link = null;
    }

    /// <summary>
    /// "HOST:9000" gives HOST and 9000; "HOST" alone gives the default port of the lobby settings.
    /// An IPv6 address is kept whole and also gets the default port.
    /// </summary>
    private static (string Host, int Port) ParseLobby(string address)
    {
        ushort port = new LobbySettings().Port;
        int colon = address.IndexOf(':');
        bool hasPort = colon >= 0 && address.LastIndexOf(':') == colon;   // with more than one colon, it is an IPv6 address
        if (address.Length == 0 || hasPort && !ushort.TryParse(address[(colon + 1)..], out port))
            throw new InvalidOperationException("A further battle server needs to know its lobby: --Lobby HOST, or HOST:PORT.");

        return (hasPort ? address[..colon] : address, port);
    }

    private void Reconnect()
    {
        if (_lobby.Peer is not null || _lobby.Now < _nextTry)
            return;

        // Set before connecting, so that a failed try also waits 2,000 ms for the next.
        _nextTry = _lobby.Now + RetryInterval;
        _lobby.Connect(_address.Host, _address.Port);
    }

    private void Tell(WireRecord message)
    {
        // Only reports wait in the queue. Other messages are sent at once, perhaps ahead of older
        // reports, or dropped while unregistered.
        if (message is not CmdReportGameReplay report)
        {
            if (IsRegistered)
                _lobby.Peer?.Send(MessageCodec.Pack(message), KcpChannel.Reliable);
            return;
        }

        if (_reports.Count < MaxReports)
            _reports.Enqueue(report);
        TellNextReport();
    }

    private void TellNextReport()
    {
        // TryDequeue comes last: a report leaves the queue only when it can be sent. Each call
        // sends one at most.
        if (IsRegistered && _lobby.Peer is { Queued: < BattleNode.MaxDatagramsInFlight } lobby && _reports.TryDequeue(out CmdReportGameReplay? report))
            lobby.Send(MessageCodec.Pack(report), KcpChannel.Reliable);
    }

    private void Receive(WireRecord message)
    {
        if (message is not RspAddBattleSerer answer)
        {
            _link?.Post(() => rooms.ReceiveFromLobby(message));
            return;
        }

        // After a refusal, the server asks again only on a new connection.
        IsRegistered = answer.ErrorCode == ErrorCode.ErrorCodeSuccess;
        if (IsRegistered)
            log.LogInformation("Registered with the lobby at {Host}:{Port}.", _address.Host, _address.Port);
        else
            log.LogError("The lobby at {Host}:{Port} refuses this battle server: {Reason}. Does it have a copy of the lobby's {File}?",
                _address.Host, _address.Port, answer.ErrorCode, BattleKeys.FileName);
    }

    private void OnLost()
    {
        // Reads IsRegistered before it is cleared, so only the loss of a working registration is
        // logged. Waiting reports stay queued.
        if (IsRegistered && !_isStopping)
            log.LogWarning("The lobby is gone. Battles go on; new ones begin when it is back.");
        IsRegistered = false;
        _nextTry = _lobby.Now + RetryInterval;
    }
}

public static class BattleServices
{
    public static void AddBattles(this IServiceCollection services, IConfiguration configuration, ServerSettings server)
    {
        services.AddSettings<BattleSettings>(configuration, "Battle");
        // Loads the keys right here, so a further battle server without the key file fails before
        // any service starts.
        services.AddSingleton(BattleKeys.Load(server.Data, isMaker: server.Role == ServerRole.All));
        services.AddSingleton<CensorService>();
        services.AddSingleton(all => ActivatorUtilities.CreateInstance<BattleRooms>(all, all.GetRequiredService<IOptions<BattleSettings>>().Value, server.Data));
        services.AddSingleton<BattleHost>();
        // Returns the singleton from above; a second instance would have its own links and
        // never-set state.
        services.AddHostedService(static all => all.GetRequiredService<BattleHost>());
    }
}

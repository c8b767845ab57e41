/*
 * Connects a real Lobby with real BattleRooms in one process, with in-memory links instead of
 * sockets. The cluster itself plays the account service: GiveTicket issues logins, CheckLoginAsync
 * redeems them, and BanAsync records bans. Time moves only when a test advances it, usually
 * through Pass, and Turn runs waiting continuations before it ticks the servers. Reports live in a
 * database that outlasts RestartLobby, while the lobby's own memory does not.
 */
using GServerSharedLibs.Text;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;
using Microsoft.Extensions.Time.Testing;
using Network.Common;
using Vantrel.Server;

namespace Vantrel.Tests;

/// <summary>A lobby and battle servers without sockets, with a clock that the test moves.</summary>
internal sealed class TestCluster : IDisposable, IAccounts
{
    private readonly ServiceProvider _services;
    private readonly LoopSynchronizationContext _context = new();
    /// <summary>
    /// Put back by Dispose, so that the next test on this thread does not inherit the cluster's
    /// context.
    /// </summary>
    private readonly SynchronizationContext? _before = SynchronizationContext.Current;
    /// <summary>
    /// Tickets that have not been used yet. A login check removes its ticket, so each works once.
    /// </summary>
    private readonly Dictionary<string, LoginCheck> _tickets = [];
    /// <summary>
    /// The lobby's ends of its current links to the battle servers, which CutLines has to
    /// disconnect.
    /// </summary>
    private readonly List<ScriptedPeer> _lines = [];

    private readonly ServerSettings _server;

    /// <summary>
    /// The order matters: the database must exist before a lobby uses it, the keys before lobby and
    /// battle servers, and the lobby before the first battle server registers with it.
    /// </summary>
    public TestCluster(int battleServers = 1)
    {
        _server = new ServerSettings { Data = Folder, ConnectionString = TestServer.DatabaseFor(Folder) };
        var services = new ServiceCollection();
        services.AddServerDb(_server);
        _services = services.BuildServiceProvider();

        // Run this on another thread: its continuations could not run on the current one, which is blocked.
        Task.Run(() => ServerDb.MigrateAsync(_services)).GetAwaiter().GetResult();
        Keys = BattleKeys.Load(Folder, isMaker: true);
        Lobby = NewLobby();
        for (int i = 0; i < battleServers; i++)
            AddBattleServer();
    }

    public static DiskSpace Disk { get; } = new(Options.Create(new FileSettings()), TimeProvider.System, NullLogger<DiskSpace>.Instance);
    public string Folder { get; } = Directory.CreateTempSubdirectory("tarnhold-town").FullName;
    public FakeTimeProvider Time { get; } = new(TimeProvider.System.GetUtcNow());
    public BattleKeys Keys { get; }
    public LobbySettings Settings { get; } = new();
    public BattleSettings BattleSettings { get; } = new();
    public Lobby Lobby { get; private set; }
    public List<BattleRooms> Battles { get; } = [];

    /// <summary>Called with the account while its login is being checked.</summary>
    public Action<string>? Checking { get; set; }

    /// <summary>Banned accounts, and until when.</summary>
    public Dictionary<string, DateTimeOffset> Bans { get; } = [];

    /// <summary>Adds a moderator's account to the database.</summary>
    public void Appoint(string name) => Task.Run(async () =>
    {
        await using AsyncServiceScope scope = _services.CreateAsyncScope();
        ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
        db.Add(new Account { Id = name, NickName = name, Role = UserRole.Moderator });
        await db.SaveChangesAsync();
    }).GetAwaiter().GetResult();

    /// <summary>
    /// Builds a lobby that shares only database, keys, settings and clock with the old one. Players
    /// are not carried over and have to log in again, while battles go on and their servers
    /// register anew.
    /// </summary>
    public void RestartLobby()
    {
        Lobby = NewLobby();
        _lines.Clear();
        Battles.ForEach(battles => Register(battles));
    }

    /// <summary>Briefly interrupts the connections between the lobby and the battle servers.</summary>
    public void CutLines()
    {
        // Unlike a restart, this tells the same lobby that its battle servers are gone, before
        // they come back on new links.
        _lines.ForEach(Lobby.Disconnect);
        _lines.Clear();
        Battles.ForEach(battles => Register(battles));
    }

    public ScriptedPeer AddBattleServer()
    {
        int number = Battles.Count + 1;
        var battles = new BattleRooms(BattleSettings, Keys, new CensorService(), Disk, Time, NullLogger<BattleRooms>.Instance, Path.Combine(Folder, $"battle{number}"));
        // Must come before Register, which derives the port from the server's place in this list.
        Battles.Add(battles);
        return Register(battles);
    }

    /// <summary>Advances the time in steps, in which all servers tick.</summary>
    public void Pass(double seconds)
    {
        const double step = 0.05;
        // Half a step of tolerance absorbs rounding errors in the sum. Pass(1) makes 20 steps,
        // even if they add up to slightly less than 1.
        for (double passed = 0; passed < seconds - step / 2; passed += step)
        {
            Time.Advance(TimeSpan.FromSeconds(step));
            Turn();
        }
    }

    /// <summary>
    /// Lets all servers work once without moving the clock. Continuations run first, so the ticks
    /// already see their results.
    /// </summary>
    public void Turn()
    {
        _context.RunPending();

        // Some databases take their time. All servers here answer each other at once, so nothing else has to be awaited.
        long start = Environment.TickCount64;
        // Waits in real time, as the test's clock stands still. After ten seconds it goes on to
        // the ticks anyway.
        while (_context.PendingOperations > 0 && Environment.TickCount64 - start < 10_000)
            _context.RunPending();
        Lobby.Tick();
        Battles.ForEach(static battles => battles.Tick());
    }

    /// <param name="role">Guests have no ticket.</param>
    public ScriptedPlayer Enter(string name, UserRole role = UserRole.Player)
    {
        // The result of the login is left in the player's inbox, so banned players can enter too.
        var player = new ScriptedPlayer(this, name);
        player.LogIn(role == UserRole.Guest ? "" : GiveTicket(name, role));
        return player;
    }

    /// <param name="since">When the account was created.</param>
    public string GiveTicket(string name, UserRole role = UserRole.Player, DateTimeOffset since = default)
    {
        // The random part lets one account hold several tickets. The name serves as both user id
        // and nickname.
        string ticket = $"{name}-{Guid.NewGuid():N}";
        _tickets.Add(ticket, new LoginCheck(ErrorCode.ErrorCodeSuccess, name, name, role) { Since = since });
        return ticket;
    }

    public Task<LoginCheck> CheckLoginAsync(string ticket, string device)
    {
        // The ticket is used up even if the account is banned. Accounts without a ban get the
        // default date, the year 1, which is never later than now. A ban is over at the very
        // moment it names.
        LoginCheck answer = !_tickets.Remove(ticket, out LoginCheck check) ? new LoginCheck(ErrorCode.ErrorCodeInvalidAuthTicket, "", "", UserRole.Guest)
            : Bans.GetValueOrDefault(check.UserId) > Time.GetUtcNow() ? new LoginCheck(ErrorCode.ErrorCodeBanUser, "", "", UserRole.Guest)
            : check;
        // The answer is already fixed here, so a ban made by this callback does not change it.
        Checking?.Invoke(check.UserId);
        return Task.FromResult(answer);
    }

    public Task BanAsync(string userId, DateTimeOffset until, bool keepLonger = false)
    {
        // A new ban replaces an earlier one, whichever ends later.
        Bans[userId] = until;
        return Task.CompletedTask;
    }

    public void Dispose()
    {
        SynchronizationContext.SetSynchronizationContext(_before);
        // Battle servers keep their data inside Folder, so they are closed before it is deleted.
        Battles.ForEach(static battles => battles.Dispose());
        using (IServiceScope scope = _services.CreateScope())
            scope.ServiceProvider.GetRequiredService<ServerDb>().Database.EnsureDeleted();
        _services.Dispose();
        // Pooled connections can keep the database file open, and Windows would then refuse to
        // delete the folder.
        Microsoft.Data.Sqlite.SqliteConnection.ClearAllPools();
        Directory.Delete(Folder, recursive: true);
    }

    private Lobby NewLobby()
    {
        // Continuations that are already waiting, for instance those of the previous lobby, run
        // before the new one exists.
        _context.RunPending();
        var reports = new ReportStore(_services.GetRequiredService<IServiceScopeFactory>(), Options.Create(BattleSettings), Time);
        // The cluster passes itself as the account service. Banned goes through Battles at the
        // time of the ban, so servers added later are reached too.
        return new Lobby(Settings, Options.Create(_server), Keys, this, reports, new CensorService(), Disk, Time, NullLogger<Lobby>.Instance)
        {
            Banned = key => Battles.ForEach(battles => battles.Ban(key))
        };
    }

    private ScriptedPeer Register(BattleRooms battles)
    {
        // Keeps the lobby of this registration. After a restart, a message sent over an old link
        // would otherwise reach the new lobby from a peer that it does not know.
        Lobby lobby = Lobby;
        // Both directions are in place before Connect, because messages are delivered within the
        // call that sends them.
        var link = new ScriptedPeer("battle server") { OnHeard = battles.ReceiveFromLobby };
        battles.SendToLobby = message => lobby.Receive(link, MessageCodec.Unpack(MessageCodec.Pack(message)));
        _lines.Add(link);
        lobby.Connect(link);
        lobby.Receive(link, new Network.ServerRpc.CmdAddBattleServer
        {
            BattleServer = new BattleServer { Port = 9000 + Battles.IndexOf(battles) },
            ContainerGuid = battles.ContainerGuid,
            BattleLib = GServerSharedLibs.Lib.LibVersion.BattleVersion,
            RegisterSecret = Keys.RegisterSecret
        });
        return link;
    }
}

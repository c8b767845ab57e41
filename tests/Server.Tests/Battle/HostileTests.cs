using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using GServerSharedLibs.Lib;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Logging;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Network.ServerRpc;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>The server limits the harm that hostile clients can do.</summary>
public sealed class HostileTests
{
    [Fact]
    public void Players_cannot_send_messages_reserved_for_servers()
    {
        using var cluster = new TestCluster();
        ScriptedPlayer anna = cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()), mallory = cluster.Enter("Mallory").Join(anna.Ticket.RoomUid);
        mallory.Tell(new CmdNotifyBattleServerRoomDestroyed { RoomUid = anna.Ticket.RoomUid });
        mallory.Tell(new CmdNotifyBattleServerRoomPlayerNumber { RoomUid = anna.Ticket.RoomUid, PlayerNumber = 16 });
        mallory.Tell(new CmdReportGameReplay { BeReported = new AccountInfo { DeviceUid = "account:Anna" } });
        mallory.Tell(new CmdAddBattleServer { BattleServer = new BattleServer { Ip = "evil.example", Port = 1 }, ContainerGuid = "x", BattleLib = LibVersion.BattleVersion, RegisterSecret = cluster.Keys.RegisterSecret });
        mallory.Fight(new CmdCreateBattleServerRoom { RoomUid = 77, OneRoom = ScriptedPlayer.NewRoom() });
        mallory.Fight(new CmdForceBattleRoomEnd { RoomUid = anna.Ticket.RoomUid });
        cluster.Pass(0.1);

        Assert.Equal(1, cluster.Battles[0].RoomCount);
        cluster.Enter("Ben").Join(anna.Ticket.RoomUid);
        mallory.Tell(new CmdListBeReportedUser());
        Assert.Empty(mallory.Lobby.Take<RspListBeReportedUser>().IndexBeReporters);

        var stranger = new ScriptedPeer("stranger");
        cluster.Lobby.Connect(stranger);
        cluster.Lobby.Receive(stranger, new CmdAddBattleServer { BattleServer = new BattleServer { Port = 1 }, ContainerGuid = "x", BattleLib = LibVersion.BattleVersion, RegisterSecret = "guess" });
        Assert.Equal(ErrorCode.ErrorCodeInvalidAuthTicket, stranger.Take<RspAddBattleSerer>().ErrorCode);
        Assert.True(stranger.IsDismissed);
    }

    /// <summary>If the other players were told of each join, their connections would soon carry nothing else.</summary>
    [Fact]
    public void Constant_rejoining_does_not_flood_the_other_players()
    {
        using var cluster = new TestCluster();
        ScriptedPlayer anna = cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()), mallory = cluster.Enter("Mallory").Join(anna.Ticket.RoomUid);
        var match = new CmdJoinMatch { PickMap = new MapMiscInfo { Guid = "map" }, PickVehicles = { ScriptedPlayer.Vehicle("tank") } };
        anna.Tell(match);
        for (int i = 0; i < 300; i++)
        {
            mallory.Knock();
            mallory.Tell(match);
        }

        Assert.InRange(anna.Battle.Heard.Count + anna.Lobby.Heard.Count, 1, 300);
    }

    /// <summary>
    /// Each tick of the server has a time slice. Battles for which no time is left have their turn in the next ticks.
    /// </summary>
    [Fact]
    public void Slow_battles_are_served_in_turn()
    {
        using var cluster = new TestCluster();
        TimeSpan work = TimeSpan.FromMilliseconds(100);
        ScriptedPlayer[] watching = [.. Enumerable.Range(0, 4).Select(number =>
            cluster.Enter($"Watcher {number}").Join(cluster.Enter($"Player {number}").Open(ScriptedPlayer.NewRoom()).Survey().Drive().Ticket.RoomUid))];
        foreach (ScriptedPlayer player in watching)
        {
            player.Battle.TakeAll<WireRecord>();
            player.Battle.OnHeard = _ => cluster.Time.Advance(work);
        }

        cluster.Time.Advance(TimeSpan.FromSeconds(1));
        for (int served = 1; served <= watching.Length; served++)
        {
            cluster.Battles[0].Tick();
            Assert.Equal(served, watching.Count(static player => player.Battle.Has<RspBroadcastVehicleTransformMove>()));
        }

        cluster.Battles[0].Close();
        Assert.Equal(0, cluster.Battles[0].RoomCount);
    }

    [Fact]
    public void Smoke_from_one_subnet_is_limited_but_suffices_for_a_full_room()
    {
        using var cluster = new TestCluster();
        ScriptedPlayer anna = Enter("Anna", home: 1).Open(ScriptedPlayer.NewRoom()).Survey().Drive(), mallory = Enter("Mallory", home: 2).Join(anna.Ticket.RoomUid);
        int clouds = 0;
        for (int visit = 0; visit < 5; visit++)
        {
            cluster.Pass(1);
            mallory.Drive();
            anna.Battle.TakeAll<WireRecord>();
            for (int i = 0; i < 100; i++)
                mallory.Fight(NewSmoke(1));
            clouds += anna.Battle.TakeAll<RspBroadcastCreateSmokeArea>().Length;
            mallory.LeaveBattle();
            mallory.Knock();
        }

        Assert.InRange(clouds, 64, 256);
        ScriptedPlayer[] friends = [.. Enumerable.Range(0, 14).Select(number => Enter($"Friend {number}", home: 3).Join(anna.Ticket.RoomUid).Drive())];
        anna.Battle.TakeAll<WireRecord>();
        foreach (ScriptedPlayer friend in friends)
        {
            for (int tube = 0; tube < 4; tube++)
                friend.Fight(NewSmoke(0.6f));
        }

        Assert.Equal(14 * 4, anna.Battle.TakeAll<RspBroadcastCreateSmokeArea>().Length);

        ScriptedPlayer Enter(string name, ulong home)
        {
            ScriptedPlayer player = cluster.Enter(name);
            player.Lobby.Subnet = home;
            return player;
        }
    }

    public static TheoryData<bool, Func<uint, WireRecord>> Reports() => new()
    {
        { true, static tank => NewRepair(tank, EModuleState.EModuleStateDestroyed) },
        { false, static tank => NewRepair(tank, EModuleState.EModuleStateDestroyed + 1) },
        { false, static tank => NewRepair(tank, (EModuleState)(-1)) },
        { true, static tank => NewHit(tank, EBulletApplyDamageType.EBulletApplyDamageTypeDirectHit) },
        { false, static tank => NewHit(tank, EBulletApplyDamageType.EBulletApplyDamageTypeUnspecified) },
        { false, static tank => NewHit(tank, (EBulletApplyDamageType)3) },

        // First a hit by a shell of the other player, who has tank 1 or 2.
        { false, static tank => NewHit(3 - tank, EBulletApplyDamageType.EBulletApplyDamageTypeDirectHit) },
        { true, static _ => NewSmoke(4) },
        { false, static _ => NewSmoke(4.1f) },
        { false, static _ => NewSmoke(-1) },
        { true, static _ => NewCall(15) },
        { false, static _ => NewCall(16) },
        { false, static _ => NewCall(0) }
    };

    /// <param name="isPassedOn">Whether any game gets the report.</param>
    /// <param name="report">Creates the report for the sender's vehicle.</param>
    [Theory, MemberData(nameof(Reports))]
    public void Only_messages_with_valid_values_are_passed_on(bool isPassedOn, Func<uint, WireRecord> report)
    {
        using var cluster = new TestCluster();
        ScriptedPlayer host = cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive();
        ScriptedPlayer[] both = [host, cluster.Enter("Mallory").Join(host.Ticket.RoomUid).Drive()];
        foreach (ScriptedPlayer sender in both)
        {
            Array.ForEach(both, static player => player.Battle.TakeAll<WireRecord>());
            sender.Fight(report(sender.VehicleId));
            Assert.Equal(isPassedOn, Array.Exists(both, static player => player.Battle.Heard.Count > 0));
        }
    }

    /// <summary>Too much damage must be refused: damage earns money, and a guest's game may have authority over hits.</summary>
    [Theory, InlineData(0, true), InlineData(30_000, true), InlineData(-7_000_000, false), InlineData(2_000_000_000, false)]
    public void Hits_with_implausible_damage_are_ignored(int damage, bool isPassedOn)
    {
        using var cluster = new TestCluster();
        ScriptedPlayer host = cluster.Enter("Mallory").Open(ScriptedPlayer.NewRoom()).Survey(), anna = cluster.Enter("Anna").Join(host.Ticket.RoomUid).Drive();
        host.Fight(new CmdHostPlayerBaseFire { VehicleId = anna.VehicleId, BaseFire = new BaseFireCallback { FireCallbackType = EBaseFireCallback.EBaseFireCallbackDamaged, OptDamage = damage } });
        host.Fight(new CmdHostPlayerBaseState { VehicleId = anna.VehicleId, BasePlayerState = new BasePlayerStateCallback { PlayerStateCallbackType = EBasePlayerStateCallback.EBasePlayerStateCallbackOnDamaged, Damage = damage } });
        Assert.Equal((isPassedOn, isPassedOn), (anna.Battle.Has<RspHostPlayerBaseFire>(), anna.Battle.Has<RspHostPlayerBaseState>()));
    }

    /// <summary>
    /// The mutated messages that can still be read may have values that no game would send. <c>TARNHOLD_TEST_ROUNDS</c> tries more of them.
    /// </summary>
    [Fact]
    public void No_mutated_message_crashes_the_server()
    {
        byte[][] all = [.. Network.MessageID.MessageTypes.NameToId.Keys.Where(static type => type.Name.StartsWith("Cmd")).Select(static type => MessageContent.Open(MessageCodec.Pack((WireRecord)FilledRecord.Of(type))))];
        TestCluster cluster = new();
        ScriptedPlayer anna = null!, mallory = null!;
        Begin();
        for (int round = 0; round < Mutator.Rounds(2000); round++)
        {
            if (round % 1000 == 999 || mallory.Lobby.IsDismissed || mallory.Battle.IsDismissed)
            {
                cluster.Dispose();
                cluster = new TestCluster();
                Begin();
            }

            try
            {
                WireRecord message = MessageCodec.Unpack(MessageContent.Close(Mutator.Alter(all, round)));
                cluster.Lobby.Receive(mallory.Lobby, message);
                if (!mallory.Battle.IsDismissed)
                    mallory.Server.Receive(mallory.Battle, message);
                cluster.Pass(0.05);
            }
            catch (BadDataException)
            {
            }
            catch (Exception e)
            {
                Assert.Fail($"round {round}: {e}");
            }

            mallory.Battle.TakeAll<WireRecord>();
            mallory.Lobby.TakeAll<WireRecord>();
            anna.Battle.TakeAll<WireRecord>();
        }

        cluster.Dispose();

        void Begin()
        {
            anna = cluster.Enter("Anna").Open(ScriptedPlayer.NewRoom()).Survey().Drive();
            mallory = cluster.Enter("Mallory").Join(anna.Ticket.RoomUid).Drive();
        }
    }

    [Fact]
    public async Task Noise_and_floods_harm_only_their_sender()
    {
        var log = new LogMemory();
        await using TestServer server = await TestServer.StartAsync(services => services.AddLogging(logging => logging.AddProvider(log)), "--Logging:LogLevel:Default", "Debug");
        int port = server.App.Services.GetRequiredService<LobbyHost>().Port;
        using var honest = new UdpTestClient(port);
        Assert.Equal(ErrorCode.ErrorCodeSuccess, honest.Ask<RspLogIn>(NewLogin("honest device")).ErrorCode);

        var random = new Random(5);
        using (var noise = new UdpClient())
        {
            for (int i = 0; i < 2000; i++)
            {
                byte[] datagram = new byte[random.Next(1, 1300)];
                random.NextBytes(datagram);
                datagram[0] = (byte)(i % 4);
                noise.Send(datagram, new IPEndPoint(IPAddress.Loopback, port));
            }
        }

        using (var cutter = new UdpTestClient(port))
        {
            byte[] login = MessageCodec.Pack(NewLogin("secret device"));
            for (int length = 1; length < login.Length; length++)
                cutter.SendRaw(login[..length]);
            for (int i = 0; i < 200; i++)
            {
                byte[] damaged = [.. login];
                damaged[random.Next(login.Length)] ^= (byte)(1 << random.Next(8));
                cutter.SendRaw(damaged, KcpChannel.Unreliable);
            }

            Assert.Equal(ErrorCode.ErrorCodeSuccess, cutter.Ask<RspLogIn>(NewLogin("secret device")).ErrorCode);
        }

        using var flood = new UdpTestClient(port);
        for (int i = 0; i < 400 && !flood.HasEnded; i++)
        {
            for (int k = 0; k < 100; k++)
                flood.Send(new CmdHeartBeat(), KcpChannel.Unreliable);
            await Task.Delay(TimeSpan.FromMilliseconds(5), TimeProvider.System, TestContext.Current.CancellationToken);
        }

        Assert.True(flood.HasEnded);
        Assert.Equal(7, honest.Ask<RspHeartBeat>(new CmdHeartBeat { ClientTime = 7 }).ClientTime);

        BattleKeys keys = server.App.Services.GetRequiredService<BattleKeys>();
        Assert.NotEmpty(log.Lines);
        Assert.DoesNotContain(log.Lines, line => line.Contains("secret device") || line.Contains(keys.TicketKey) || line.Contains(keys.RegisterSecret));
    }

    private static CmdHostPlayerModuleStateChanged NewRepair(uint tank, EModuleState state) => new()
    {
        VehicleId = tank,
        VehicleModuleState = new VehicleModuleState { ModuleId = 4, ModuleState = state },
        ModuleChangedReason = EModuleChangedReason.EModuleChangedReasonRepaired
    };

    private static CmdPlayerBulletApplyDamage NewHit(uint tank, EBulletApplyDamageType type) => new()
    {
        VehicleId = tank,
        BulletApplyDamage = new BulletApplyDamage
        {
            DamageType = type,
            BulletUid = tank,
            HitVehicleId = tank,
            BulletDirection = new Vector3(),
            HitPoint = new Vector3(),
            HitPointRelativeToHitBox = new Vector3(),
            HitNormal = new Vector3()
        }
    };

    private static CmdCreateSmokeArea NewSmoke(float scale) => new() { SmokeArea = new SmokeArea { Position = new Vector3(), Duration = 20, Scale = scale } };

    private static CmdChat NewCall(int number) => new() { ChatType = EChatType.EChatTypeTacticAction, TacticAction = (ETacticAction)number };

    private static CmdLogIn NewLogin(string device) => new()
    {
        AppVerInfo = ScriptedPlayer.Version,
        LoginLogInAccount = new LogInAccount { DeviceUid = device }
    };

    private sealed class LogMemory : ILoggerProvider, ILogger
    {
        public ConcurrentQueue<string> Lines { get; } = new();

        public ILogger CreateLogger(string categoryName) => this;

        public void Log<TState>(LogLevel logLevel, EventId eventId, TState state, Exception? exception, Func<TState, Exception?, string> formatter) =>
            Lines.Enqueue(formatter(state, exception) + exception);

        public bool IsEnabled(LogLevel logLevel) => true;

        public IDisposable? BeginScope<TState>(TState state) where TState : notnull => null;

        public void Dispose() { }
    }
}

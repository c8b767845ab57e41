/*
 * Runs complete servers and talks to them over UDP, as games and further battle servers do. A
 * client logs in to the lobby, gets a ticket for a room, and opens a second connection to the
 * battle server named in it. Further battle servers are started with RunAsync and register with
 * the lobby if they hold a copy of its keys. Other tests stop servers or start them late, to check
 * that reports still arrive and that clients are told or disconnected. Time is real here, so the
 * tests poll for a result through WaitAsync and WaitForReportAsync.
 */
using System.Net;
using System.Net.Sockets;
using GServerSharedLibs.Lib;
using Microsoft.AspNetCore.Builder;
using Microsoft.Extensions.DependencyInjection;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Network.ServerRpc;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Runs the whole server over real sockets.</summary>
public sealed class RealServerTests
{
    /// <summary>
    /// Logins and battle joins both carry these versions, taken from the same library constants
    /// that the server is built with.
    /// </summary>
    private static readonly AppVerInfo Version = new() { BattleLibVersion = LibVersion.BattleVersion, LobbyLibVersion = LibVersion.LobbyVersion, AuthVersion = LibVersion.AuthVersion };

    [Fact]
    public async Task A_guest_gets_from_the_lobby_into_a_battle()
    {
        await using TestServer server = await TestServer.StartAsync();
        using var lobby = new UdpTestClient(server.App.Services.GetRequiredService<LobbyHost>().Port);
        Assert.Equal(ErrorCode.ErrorCodeSuccess, lobby.Ask<RspLogIn>(new CmdLogIn { AppVerInfo = Version, LoginLogInAccount = new LogInAccount { DeviceUid = "some device" } }).ErrorCode);

        // The built-in battle server may still be registering with the lobby.
        while (lobby.Ask<RspCreateRoom>(new CmdCreateRoom { OneRoom = ScriptedPlayer.NewRoom(bots: 2) }).ErrorCode == ErrorCode.ErrorCodeBattleDown)
            await Task.Delay(TimeSpan.FromMilliseconds(20), TimeProvider.System, TestContext.Current.CancellationToken);
        // The ticket is a message of its own, apart from the answer to CmdCreateRoom. Its port,
        // room and JoinTicket are what the battle server needs to let this client in.
        RspConnectBattleServer ticket = lobby.Take<RspConnectBattleServer>();
        Assert.Equal("", ticket.BattleServer!.Ip);

        using var battle = new UdpTestClient(ticket.BattleServer.Port);
        battle.Send(new CmdJoinBattleRoom { RoomUid = ticket.RoomUid, AppVerInfo = Version, JoinTicket = ticket.JoinTicket });
        BattleSnapshot snapshot = battle.Take<RspJoinBattleRoom>().BattleSnapshot!;
        // The guest and the two bots.
        Assert.Equal(3, snapshot.BattlePlayerStates.Count);
        // The server asks the client for the scene. The test answers with a single point on the
        // ground before it requests a vehicle, so that there is a place to start.
        battle.Take<RpcCollectBattleScene>();
        var scene = new BattleScenePoint();
        scene.TeamAPoints.Add(new Point(Transform.Default()) { SpawnPointTypes = { ESpawnPointType.ESpawnPointTypeOnGround } });
        battle.Send(new CmdUploadBattleScene { BattleScenePoint = scene });
        battle.Send(new CmdPlayerJoinVehicle { VehicleInfo = new VehicleInfoState { VehicleGuid = "tank" } });
        Assert.Equal(ErrorCode.ErrorCodeSuccess, battle.Take<RspBroadcastPlayerJoinVehicle>().ErrorCode);
        // The server sends the client's own time back, which ties the answer to this heartbeat.
        Assert.Equal(5, battle.Ask<RspHeartBeat>(new CmdHeartBeat { ClientTime = 5 }).ClientTime);

        // Lobby and battles of the same server learn of a ban at once.
        server.App.Services.GetRequiredService<Lobby>().Banned(snapshot.MainPlayerState!.SelfUserToken);
        // The ban was given to the lobby, but it is the battle connection that has to end.
        await WaitAsync(() => battle.HasEnded);
    }

    [Fact]
    public async Task A_further_battle_server_registers_with_a_copy_of_the_keys()
    {
        await using TestServer server = await TestServer.StartAsync();
        int port = server.App.Services.GetRequiredService<LobbyHost>().Port;
        string folder = Directory.CreateTempSubdirectory("tarnhold-battle").FullName;
        // Port 0 lets the system choose a free port, so this server does not collide with the one
        // that is already running. The data folder is still empty and has no keys.
        string[] settings = ["--Role", "Battle", "--Lobby", $"127.0.0.1:{port}", "--Data", folder, "--Battle:Port", "0", "--Logging:LogLevel:Default", "None"];

        // The battle server does not start without the keys, and the lobby refuses it with wrong keys.
        Assert.Contains(BattleKeys.FileName, (await Assert.ThrowsAsync<InvalidOperationException>(() => RunAsync(settings))).Message);
        // Makes new keys in the folder. They are valid in form but differ from the lobby's, so the
        // server starts and is then turned away.
        BattleKeys.Load(folder, isMaker: true);
        await using (WebApplication stranger = await RunAsync(settings))
        {
            // There is no event to wait for when something must not happen, so the server gets a
            // fixed time in which a registration would show.
            await Task.Delay(TimeSpan.FromMilliseconds(300), TimeProvider.System, TestContext.Current.CancellationToken);
            Assert.False(stranger.Services.GetRequiredService<BattleHost>().IsRegistered);
        }

        // The folder still holds the keys made above, and without overwrite the copy would fail.
        File.Copy(Path.Combine(server.Data, BattleKeys.FileName), Path.Combine(folder, BattleKeys.FileName), overwrite: true);
        await using (WebApplication second = await RunAsync(settings))
        {
            await WaitAsync(() => second.Services.GetRequiredService<BattleHost>().IsRegistered);
            using var lobby = new UdpTestClient(port);
            lobby.Ask<RspLogIn>(new CmdLogIn { AppVerInfo = Version, LoginLogInAccount = new LogInAccount { DeviceUid = "some device" } });
            // Creates two rooms one after the other and notes the port of each. The lobby is
            // expected to spread them over the two battle servers.
            int[] ports = [.. Enumerable.Range(0, 2).Select(_ =>
            {
                lobby.Ask<RspCreateRoom>(new CmdCreateRoom { OneRoom = ScriptedPlayer.NewRoom() });
                return lobby.Take<RspConnectBattleServer>().BattleServer!.Port;
            })];
            // One room is on the further server. As the ports differ, the other is on the built-in
            // one.
            Assert.Contains(second.Services.GetRequiredService<BattleHost>().Port, ports);
            Assert.NotEqual(ports[0], ports[1]);
        }

        // The folder can go only now, after the block above has disposed of the server that uses
        // it.
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public async Task Reports_are_kept_until_the_lobby_can_be_reached()
    {
        string data = Directory.CreateTempSubdirectory("tarnhold-lobby").FullName, folder = Directory.CreateTempSubdirectory("tarnhold-battle").FullName;
        // The battle server starts before the lobby in this test, so the keys have to be made in
        // advance and copied to both sides.
        BattleKeys.Load(data, isMaker: true);
        File.Copy(Path.Combine(data, BattleKeys.FileName), Path.Combine(folder, BattleKeys.FileName));
        int port;
        // The battle server must be told the lobby's port before there is a lobby. Binding to port
        // 0 yields a free one, and the socket is closed again so that the lobby can take the port
        // later.
        using (var free = new UdpClient(0))
            port = ((IPEndPoint)free.Client.LocalEndPoint!).Port;

        await using (WebApplication battles = await RunAsync(["--Role", "Battle", "--Lobby", $"127.0.0.1:{port}", "--Data", folder, "--Battle:Port", "0", "--Logging:LogLevel:Default", "None"]))
        {
            var rooms = battles.Services.GetRequiredService<BattleRooms>();
            var share = new ReplayFileShare { OneRoom = ScriptedPlayer.NewRoom(), FileIdentifier = new ReplayFileIdentifier { ContainerGuid = rooms.ContainerGuid, FileName = "1.battle" } };
            // The report is handed over directly, without a battle. Nothing listens on the lobby's
            // port yet, so it has to wait in the battle server.
            rooms.SendToLobby(new CmdReportGameReplay { BeReported = new AccountInfo { DeviceUid = "guest:1", NickName = "Cheat" }, GameReplayShare = Convert.ToBase64String(Wire.Write(share)) });

            // The lobby starts only now, with the prepared keys and on the port that the battle
            // server has been trying.
            await using TestServer server = await TestServer.StartInAsync(data, null, "--Lobby:Port", port.ToString());
            await WaitForReportAsync(server, static report => report.NickName == "Cheat");
        }

        Directory.Delete(data, recursive: true);
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Stops either the main server with the lobby, or only a further battle server.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Reports_are_kept_when_a_server_stops_during_the_battle(bool isWhole)
    {
        string data = Directory.CreateTempSubdirectory("tarnhold-lobby").FullName, folder = Directory.CreateTempSubdirectory("tarnhold-battle").FullName;
        // Not declared with using, because such a variable cannot be assigned again, and this one
        // gets a new server after the restart below.
        TestServer server = await TestServer.StartInAsync(data);
        int port = server.App.Services.GetRequiredService<LobbyHost>().Port;
        File.Copy(Path.Combine(data, BattleKeys.FileName), Path.Combine(folder, BattleKeys.FileName));
        await using WebApplication second = await RunAsync(["--Role", "Battle", "--Lobby", $"127.0.0.1:{port}", "--Data", folder, "--Battle:Port", "0", "--Logging:LogLevel:Default", "None"]);
        // Both battle servers must be known to the lobby, or the loop below could go on creating
        // rooms without ever getting the wanted one.
        await WaitAsync(() => second.Services.GetRequiredService<BattleHost>().IsRegistered && server.App.Services.GetRequiredService<BattleHost>().IsRegistered);

        // In a room on the server that will stop, one player reports the other.
        UdpTestClient[] lobbies = [new(port), new(port)];
        // Each client logs in with its own device, so the lobby sees two different players.
        foreach ((int number, UdpTestClient lobby) in lobbies.Index())
            lobby.Ask<RspLogIn>(new CmdLogIn { AppVerInfo = Version, LoginLogInAccount = new LogInAccount { DeviceUid = $"device {number}" } });
        int wanted = (isWhole ? server.App : second).Services.GetRequiredService<BattleHost>().Port;
        RspConnectBattleServer ticket;
        // The lobby decides where a room goes, so rooms are created until one lands on the server
        // that will stop.
        do
        {
            lobbies[0].Send(new CmdCreateRoom { OneRoom = ScriptedPlayer.NewRoom() });
            ticket = lobbies[0].Take<RspConnectBattleServer>();
        }
        while (ticket.BattleServer!.Port != wanted);
        using UdpTestClient cheat = Join(ticket);
        lobbies[1].Send(new CmdJoinRoom { RoomUid = ticket.RoomUid });
        using UdpTestClient witness = Join(lobbies[1].Take<RspConnectBattleServer>());
        // Player 1 is the cheat, who joined the battle first.
        witness.Send(new CmdReportUser { PlayerId = 1, Reason = "flies a tank" });
        // The report has no answer to wait for. The heartbeat sent after it does, and waiting for
        // that keeps the stop from overtaking the report.
        witness.Ask<RspHeartBeat>(new CmdHeartBeat());
        Array.ForEach(lobbies, static lobby => lobby.Dispose());

        await (isWhole ? server.App : second).StopAsync(TestContext.Current.CancellationToken);
        // If the main server stopped, the lobby went with it. A new one on the same data folder
        // must then come to know the report. Otherwise the first lobby is still running and is
        // asked directly.
        if (isWhole)
        {
            await server.DisposeAsync();
            server = await TestServer.StartInAsync(data);
        }

        // The pattern matches only a case with exactly this one reason, so a report delivered
        // twice as two reasons would not count.
        await WaitForReportAsync(server, static report => report.Reasons is ["flies a tank"]);
        await server.DisposeAsync();
        Directory.Delete(data, recursive: true);

        // Opens a battle connection with a ticket and checks that the server accepts it. The
        // caller has to dispose of the client.
        static UdpTestClient Join(RspConnectBattleServer ticket)
        {
            var battle = new UdpTestClient(ticket.BattleServer!.Port);
            Assert.Equal(ErrorCode.ErrorCodeSuccess, battle.Ask<RspJoinBattleRoom>(new CmdJoinBattleRoom { RoomUid = ticket.RoomUid, AppVerInfo = Version, JoinTicket = ticket.JoinTicket }).ErrorCode);
            return battle;
        }
    }

    [Fact]
    public async Task Clients_that_do_not_log_in_are_disconnected()
    {
        // Short limits for both hosts, so that the test does not have to sit through the normal
        // ones.
        await using TestServer server = await TestServer.StartAsync(null, "--Lobby:LoginPatience", "2", "--Battle:JoinPatience", "2");
        using var guest = new UdpTestClient(server.App.Services.GetRequiredService<LobbyHost>().Port);
        guest.Ask<RspLogIn>(new CmdLogIn { AppVerInfo = Version, LoginLogInAccount = new LogInAccount { DeviceUid = "some device" } });
        // These two connect, one to the lobby and one to the battle server, and then send nothing.
        using var stranger = new UdpTestClient(server.App.Services.GetRequiredService<LobbyHost>().Port);
        using var other = new UdpTestClient(server.App.Services.GetRequiredService<BattleHost>().Port);
        await WaitAsync(() => stranger.HasEnded && other.HasEnded);
        // The guest connected before the others, so its time would have run out as well if the
        // login had not counted.
        Assert.False(guest.HasEnded);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Players_are_told_when_the_server_closes(bool isStopped)
    {
        await using TestServer server = await TestServer.StartAsync();
        using var lobby = new UdpTestClient(server.App.Services.GetRequiredService<LobbyHost>().Port);
        lobby.Ask<RspLogIn>(new CmdLogIn { AppVerInfo = Version, LoginLogInAccount = new LogInAccount { DeviceUid = "some device" } });
        // A finished task, so that the await at the end also works when the server is not stopped.
        Task stopping = Task.CompletedTask;
        // The stop is started but not awaited, because the client still has to read the message
        // and leave. In the other case the server keeps running and has to notice the changed
        // settings file, whose maintenance start is already past.
        if (isStopped)
            stopping = server.App.StopAsync(TestContext.Current.CancellationToken);
        else
            File.WriteAllText(Path.Combine(server.Data, "appsettings.json"), """{ "Lobby": { "MaintenanceStart": "2020-01-01T00:00Z", "MaintenanceText": "New engine" } }""");
        Assert.Equal(isStopped ? "" : "New engine", lobby.Take<RspBroadcastServerMaintain>().MaintainContent);

        // Leave, as games do when they get this message.
        lobby.Dispose();
        // Lets the stop finish before the server is disposed of, and brings up any error from it.
        await stopping;
    }

    /// <summary>
    /// Errors from creating or starting the server reach the caller, which the test without keys
    /// relies on. The caller must dispose of the returned server.
    /// </summary>
    private static async Task<WebApplication> RunAsync(string[] settings)
    {
        WebApplication server = await ServerHost.CreateAsync(settings);
        await server.StartAsync();
        return server;
    }

    /// <summary>
    /// Asks the store again every 20 milliseconds until an open case matches. There is no time
    /// limit here: if the test is cancelled, the delay throws and ends the wait.
    /// </summary>
    private static async Task WaitForReportAsync(TestServer server, Predicate<OpenCase> isIt)
    {
        while (!(await server.App.Services.GetRequiredService<ReportStore>().ListOpenAsync()).Exists(isIt))
            await Task.Delay(TimeSpan.FromMilliseconds(20), TimeProvider.System, TestContext.Current.CancellationToken);
    }

    /// <summary>
    /// Checks the condition before the first delay, so it returns at once if it already holds. As
    /// above, only cancelling the test ends a wait that is never fulfilled.
    /// </summary>
    private static async Task WaitAsync(Func<bool> isDone)
    {
        while (!isDone())
            await Task.Delay(TimeSpan.FromMilliseconds(20), TimeProvider.System, TestContext.Current.CancellationToken);
    }
}

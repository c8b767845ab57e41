using System.Diagnostics;
using System.IO.Hashing;
using System.Net;
using Network.Common;
using Network.Lobby;
using Vantrel.Bench.Net;
using Vantrel.Tests;

namespace Vantrel.Bench.Attack;

/// <summary>Lets guests attack a server at its default settings, all from one address, and measures the delays of honest players.</summary>
internal sealed class AttackBench : Benchmark
{
    private const int LinesOfGuest = 3;

    public override string Name => "attack";
    public override string Summary => "how long heartbeats take and how large the server grows while sixteen guests do their worst: --guests 16 --seconds 10 --only rooms|battle|designs|answers";

    public override void Run(Options options)
    {
        // Hide the network log of the links, which would fill the screen.
        TextWriter screen = Console.Out;
        Console.SetOut(TextWriter.Null);
        using var server = new ServerProcess();

        // Honest players have another address than the attackers, who use up the quotas of their own address.
        var home = IPAddress.Parse("127.0.0.2");
        using LossyUdpProxy lobbyLine = new(1, loss: 0, delay: 0, jitter: 0, home) { Target = server.LobbyPort }, battleLine = new(2, loss: 0, delay: 0, jitter: 0, home) { Target = server.BattlePort };
        UdpTestClient[] lobbies = [.. Enumerable.Range(0, 2).Select(number => LogIn(lobbyLine.Port, $"honest {number}"))];
        lobbies[0].Send(new CmdCreateRoom { OneRoom = NetPlayer.NewRoom() });
        RspConnectBattleServer ticket = lobbies[0].Take<RspConnectBattleServer>();
        UdpTestClient[] battles = [.. lobbies.Select(lobby =>
        {
            var battle = new UdpTestClient(battleLine.Port);
            Attacker.Enter(battle, lobby == lobbies[0] ? ticket : lobby.Ask<RspConnectBattleServer>(new CmdJoinRoom { RoomUid = ticket.RoomUid }));
            return battle;
        })];

        LatencyProbe[] witnesses = [.. lobbies.Concat(battles).Select(static line => new LatencyProbe(line))];
        int guests = (int)options.Number("--guests", 16);
        double memory = 0, worked = server.ProcessorSeconds;
        long start = Stopwatch.GetTimestamp();
        foreach ((string name, int lines, Action<Attacker, CancellationToken> attack) in new (string, int, Action<Attacker, CancellationToken>)[]
        {
            ("rooms", guests, static (guest, end) => guest.OpenRooms(end)),
            ("battle", guests, (guest, end) => guest.FloodBattle(ticket.RoomUid, end)),
            ("designs", guests * LinesOfGuest, static (guest, end) => guest.BringDesigns(end)),
            ("answers", guests * LinesOfGuest, static (guest, end) => guest.ReadNothing(end))
        })
        {
            if (options.Text("--only") is { } only && only != name)
                continue;

            using var end = new CancellationTokenSource(TimeSpan.FromSeconds(options.Number("--seconds", 10)));
            Thread[] threads = [.. Enumerable.Range(0, lines).Select(number => new Thread(() => attack(new Attacker(number, server.LobbyPort), end.Token)))];
            Array.ForEach(threads, static thread => thread.Start());
            while (!end.Token.WaitHandle.WaitOne(100))
                memory = Math.Max(memory, server.Megabytes);
            Array.ForEach(threads, static thread => thread.Join());
        }

        double load = (server.ProcessorSeconds - worked) / Stopwatch.GetElapsedTime(start).TotalSeconds;

        // A new player with a design of his own must still be able to join; otherwise he counts as one more lost connection.
        int losses = witnesses.Count(static witness => witness.IsLost) + (CanPlay(lobbyLine.Port) ? 0 : 1);
        List<double> delays = [.. witnesses.SelectMany(static witness => witness.End())];
        Array.ForEach(witnesses, static witness => witness.Dispose());
        Console.SetOut(screen);

        var metrics = new BenchMetrics(Name);
        metrics.AddSpread("heartbeat", delays, "ms");
        metrics.Add("memory", memory, "MB");
        metrics.Add("processor", load * 100, "% of a core");
        metrics.Add("losses", losses, "");
    }

    private static UdpTestClient LogIn(int port, string device)
    {
        var lobby = new UdpTestClient(port);
        lobby.Ask<RspLogIn>(new CmdLogIn { AppVerInfo = NetPlayer.Version, LoginLogInAccount = new LogInAccount { DeviceUid = device } });
        return lobby;
    }

    private static bool CanPlay(int port)
    {
        try
        {
            byte[] design = new byte[100 << 10];
            uint hash = XxHash32.HashToUInt32(design);
            OneRoom room = NetPlayer.NewRoom();
            room.OptUserDefinedData = new RoomUserDefinedData { MapUserDefined = new BinaryData { HashLists = [hash] } };
            using UdpTestClient lobby = LogIn(port, "latecomer");
            return lobby.Ask<RspUploadBinary>(new CmdUploadBinary { Hash = hash, Buffer = design }).ErrorCode == ErrorCode.ErrorCodeSuccess
                && lobby.Ask<RspCreateRoom>(new CmdCreateRoom { OneRoom = room }).ErrorCode == ErrorCode.ErrorCodeSuccess;
        }
        catch (TimeoutException)
        {
            return false;
        }
    }
}

/*
 * Fills rooms on a real server with NetPlayer clients, lets them drive for a while and measures
 * how long poses take to reach a watcher in the same room, along with the server's processor time
 * and memory. All clients live in this process and share one clock, so the time of sending in a
 * pose can be compared directly with the time of hearing it. Joining runs in parallel across rooms
 * but in order within a room.
 */
using System.Diagnostics;

namespace Vantrel.Bench.Net;

/// <summary>Full rooms in which all players drive, over real sockets of this machine.</summary>
internal sealed class ServerBench : Benchmark
{
    public override string Name => "net.server";
    public override string Summary => "how fast the server passes poses on, and its memory: --rooms 16 --players 16 --seconds 60";

    public override void Run(Options options)
    {
        int rooms = (int)options.Number("--rooms", 16), players = (int)options.Number("--players", 16);
        long start = Stopwatch.GetTimestamp();
        // Counts from the start of the run, which keeps the numbers small. Poses carry this time
        // as a float in seconds, and at 100 seconds a float still resolves about 0.008 ms.
        double Clock() => Stopwatch.GetElapsedTime(start).TotalMilliseconds;

        // Hide the network log of the links, which would fill the screen.
        TextWriter screen = Console.Out;
        Console.SetOut(TextWriter.Null);
        using var server = new ServerProcess("--Lobby:ConnectionsPerAddress=0", "--Battle:ConnectionsPerAddress=0", $"--Lobby:RoomsPerAddress={rooms}");
        // With 16 players a room, numbers 0, 16, 32 and so on watch: the first of each room's
        // slice.
        NetPlayer[] everybody = [.. Enumerable.Range(0, rooms * players).Select(number => new NetPlayer(number, Clock, isWatching: number % players == 0))];
        try
        {
            // One player in each room measures the latency, and joins first.
            Parallel.For(0, rooms, new ParallelOptions { MaxDegreeOfParallelism = rooms }, room =>
            {
                // Null makes the first player create the room. Enter returns its id, which the
                // rest of the slice joins; room 2 has players 32 to 47.
                uint? uid = null;
                foreach (NetPlayer player in everybody.AsSpan(room * players, players))
                    uid = player.Enter(server.LobbyPort, uid);
            });

            // Throws away the delays from the time of joining, when the rooms were not yet full.
            Array.ForEach(everybody, static player => player.TakeDelays());
            (double begin, double worked) = (Clock(), server.ProcessorSeconds);
            using (var end = new ManualResetEventSlim())
                end.Wait(TimeSpan.FromSeconds(options.Number("--seconds", 60)));
            // Processor seconds by milliseconds, so the factor is 1000 times 100 for per cent: 30
            // s of work in 60,000 ms is 50 % of a core.
            double load = (server.ProcessorSeconds - worked) / (Clock() - begin) * 100_000;
            double memory = server.Megabytes;
            List<double> delays = [.. everybody.SelectMany(static player => player.TakeDelays())];
            Console.SetOut(screen);

            var metrics = new BenchMetrics(Name);
            metrics.AddSpread("relay", delays, "ms");
            metrics.Add("poses", delays.Count, "");
            metrics.Add("processor", load, "% of a core");
            metrics.Add("memory", memory, "MB");
        }
        finally
        {
            // Silent again while the links close, and then restored in any case, also after a
            // failure above.
            Console.SetOut(TextWriter.Null);
            Parallel.ForEach(everybody, static player => player.Dispose());
            Console.SetOut(screen);
        }
    }
}

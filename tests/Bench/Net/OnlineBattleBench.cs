/*
 * Runs a server and several game processes, with a lossy proxy in front of the lobby and another
 * in front of the battle port. The first game creates a war and the others join its room; when all
 * drive, each game is asked for reports in a thread of its own for the same stretch of time.
 * Afterwards the reports are compared in pairs: the game that drives a vehicle gives the true
 * position, interpolated to the moment at which another game reported what it showed. A game that
 * has logged errors fails the run, but only after the figures have been added.
 */
using System.Numerics;
using Vantrel.Tests;

namespace Vantrel.Bench.Net;

/// <summary>
/// Several whole games in one battle on the real server, over bad connections: measures how far each one shows a tank from its true position.
/// </summary>
internal sealed class OnlineBattleBench : Benchmark
{
    /// <summary>Speeds between which errors are measured, in metres a second: about 36 km/h.</summary>
    private const float SlowestMeasured = 8, FastestMeasured = 12;

    public override string Name => "net.battle";
    public override string Summary => "several games in one battle: --games 2 --bots 28 --seconds 30 --loss 0.05 --delay 50 --jitter 20 --vehicle t34_85";

    public override void Run(Options options)
    {
        int games = (int)options.Number("--games", 2);
        string vehicle = options.Text("--vehicle") ?? "t34_85";
        double loss = options.Number("--loss", 0.05);
        int delay = (int)options.Number("--delay", 50), jitter = (int)options.Number("--jitter", 20);
        using LossyUdpProxy lobbyLine = new(1, loss, delay, jitter), battleLine = new(2, loss, delay, jitter);
        // The server announces the proxy's port as its battle port, so games that follow its
        // ticket pass through the bad line. Hence the order: the proxies must have ports before
        // the server starts, and they get their targets once the server has its own.
        using var server = new ServerProcess($"--Battle:PublicPort={battleLine.Port}");
        (lobbyLine.Target, battleLine.Target) = (server.LobbyPort, server.BattlePort);

        GameProcess[] players = [.. Enumerable.Range(0, games).Select(number => new GameProcess($"player {number}", "", lobbyLine.Port))];
        try
        {
            foreach (GameProcess player in players)
            {
                player.Answer();
                player.Do("login");
            }

            // Only the first game creates a room. The number of this room is known once its battle
            // has begun, and the others need it to join.
            players[0].Do($"create war {options.Number("--bots", 28)} proving-ground {vehicle}");
            uint room = players[0].Until(static report => report.IsInBattle, "the battle").Room;
            foreach (GameProcess other in players[1..])
                other.Do($"join {room}");
            foreach (GameProcess player in players)
            {
                player.Until(static report => report.IsInBattle, "the battle");
                player.Do($"pick {vehicle}");
            }

            foreach (GameProcess player in players)
                player.Until(static report => report.IsDriving, "the own tank");

            // Warm up first: the runtime compiles the code that is often used.
            Watch(players[0], options.Number("--warm", 15));
            Measure(players, options.Number("--seconds", 30));
        }
        finally
        {
            // The games are processes of their own, so they are ended here even when a step before
            // has failed.
            foreach (GameProcess player in players)
                player.Dispose();
        }
    }

    private static void Measure(GameProcess[] players, double seconds)
    {
        List<PlayerReport>[] seen = new List<PlayerReport>[players.Length];
        // Watch blocks for the whole measurement, so each game needs a thread. Watched in turn,
        // their reports would not overlap in time and ErrorsOf would find nothing to compare. Each
        // thread writes only its own slot, which is read after all have been joined.
        Thread[] watches = [.. players.Select((player, number) => new Thread(() => seen[number] = Watch(player, seconds)))];
        Array.ForEach(watches, static watch => watch.Start());
        Array.ForEach(watches, static watch => watch.Join());

        var metrics = new BenchMetrics("net");
        // Every ordered pair of different games: two games give 2 comparisons, three give 6, as
        // each is the driver for its own vehicles and a watcher for the rest.
        List<double> errors = [.. seen.SelectMany(driver => seen.Where(other => other != driver).SelectMany(other => ErrorsOf(driver, other)))];
        metrics.AddSpread("pose.error", errors, "m");
        metrics.Add("pose.count", errors.Count, "");
        // Watch returns at least two reports for any positive duration, so something is left to
        // average after the first is skipped.
        metrics.Add("client.frame.mean", seen.Average(static reports => reports.Skip(1).Average(static report => report.NetworkWork)), "ms");
        metrics.Add("client.vehicles", seen.Average(static reports => reports.Average(static report => report.Vehicles.Count)), "");
        foreach ((int number, List<PlayerReport> reports) in seen.Index())
            reports[^1].Errors.ForEach(error => Console.Error.WriteLine($"player {number}: {error}"));
        if (seen.Any(static reports => reports[^1].Errors.Count > 0))
            throw new InvalidOperationException("a game has logged errors");
    }

    private static List<PlayerReport> Watch(GameProcess player, double seconds)
    {
        // The duration is measured by the times in the reports, not by a clock of the bench.
        List<PlayerReport> reports = [player.Report()];
        while (reports[^1].At < reports[0].At + seconds)
            reports.Add(player.Report());
        return reports;
    }

    /// <summary>Distances in metres between the position of a vehicle in the game that drives it, and in another game at the same moment.</summary>
    private static IEnumerable<double> ErrorsOf(List<PlayerReport> driver, List<PlayerReport> watcher)
    {
        // Both lists are in order of time, so this index only moves forward and each list is
        // walked once.
        int next = 0;
        foreach (PlayerReport seen in watcher)
        {
            while (next < driver.Count && driver[next].At < seen.At)
                next++;
            // Reports from before the driver's first or after its last have no neighbour on one
            // side, so no true position can be worked out for them.
            if (next == 0 || next == driver.Count)
                continue;

            (PlayerReport before, PlayerReport after) = (driver[next - 1], driver[next]);
            // Lies above 0 and at most 1, since before is earlier than seen and after is not. With
            // reports at 10.0 and 10.2 s and a watcher at 10.05 s it is 0.25; a tank going from X
            // = 100 to 102 was then at 100.5, and one shown at 100.3 is 0.2 m off.
            var share = (float)((seen.At - before.At) / (after.At - before.At));
            foreach (VehicleReport from in before.Vehicles.Where(static vehicle => vehicle is { IsAlive: true, IsDrivenHere: true, Speed: > SlowestMeasured and < FastestMeasured }))
            {
                // The vehicle must be alive in all three reports. Find gives null for one that is
                // missing, which fails the pattern and skips it.
                if (after.Vehicles.Find(vehicle => vehicle.Id == from.Id) is { IsAlive: true } to && seen.Vehicles.Find(vehicle => vehicle.Id == from.Id) is { IsAlive: true } shown)
                    yield return Vector3.Distance(Vector3.Lerp(PlaceOf(from), PlaceOf(to), share), PlaceOf(shown));
            }
        }
    }

    private static Vector3 PlaceOf(VehicleReport vehicle) => new(vehicle.X, vehicle.Y, vehicle.Z);
}

/*
 * Plays with random input, seed after seed, until the asked game time is used up, and throws at
 * the end if it found faults. Each seed gets a new MonkeyTester and its own order of places.
 * Faults, seen screens and played time add up over all seeds, and screens that were never reached
 * join the faults when no places were picked by hand.
 */
using System.Diagnostics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.LongRuns;

namespace Vantrel.Bench.LongRuns;

/// <summary>Monkey testing: random input on nearly all screens, to find faults that only clueless players cause.</summary>
public sealed class AnyKeyBench : Benchmark
{
    /// <summary>Screens that this bench need not reach: they need a server, a script or the like.</summary>
    private static readonly HashSet<string> Elsewhere =
    [
        .. ((UDocUIEnum[])[UDocUIEnum.LOGIN_PANEL, UDocUIEnum.PRIVACY_PANEL, UDocUIEnum.NET_WORKSHOP, UDocUIEnum.UGC_PANEL, UDocUIEnum.SOCIAL_PANEL,
            UDocUIEnum.NET_REPORT_REPLAY_PANEL, UDocUIEnum.ORVEL_AD_BANNER, UDocUIEnum.MOD_INSTALLED_PANEL, UDocUIEnum.STANDARD_WAR_PANEL]).Select(static screen => $"{screen}"),
        $"{UIEnum.DISCORD_UI}", $"{UIEnum.GARAGE_CONFIG_UI}"
    ];

    public override string Name => "any-key";
    public override string Summary => "random keys, clicks, touches and gamepads in every screen: --seconds 7200 of game time, --seed N, --visit 20, --places a,b";

    public override void Run(Options options)
    {
        ulong seed = (ulong)options.Number("--seed", 1);
        double seconds = options.Number("--seconds", 7200), played = 0;
        var clock = Stopwatch.StartNew();
        var metrics = new BenchMetrics(Name);
        var faults = new List<string>();
        var seen = new SortedSet<string>();
        var all = new HashSet<string>();
        var longest = TimeSpan.Zero;
        for (; played < seconds; seed++)
        {
            using var wanderer = new MonkeyTester(seed);
            // The two managers key their screens by different types, so names are compared as
            // text.
            all.UnionWith([.. UDocUIManager.Instance.TypeMapping.Keys.Select(static screen => $"{screen}"), .. UIManager.Instance.TypeMapping.Keys.Select(static screen => $"{screen}")]);
            string[] places = options.Text("--places")?.Split(',') ?? [.. wanderer.Places.Keys];
            // Seeded like the tester, so a seed that found a fault gives the same order of places
            // again.
            var order = new Rand(seed);
            places = [.. places.OrderBy(_ => order.Next())];
            // How many of this tester's faults are already printed, so that each appears once
            // although the list grows from visit to visit.
            int told = 0;
            try
            {
                foreach (string place in places)
                {
                    var visit = Stopwatch.StartNew();
                    bool isHome = wanderer.Visit(place, (float)options.Number("--visit", 20));
                    if (visit.Elapsed > longest)
                        longest = visit.Elapsed;
                    Console.Error.WriteLine($"seed {seed}, {place}: {wanderer.Game.Host.Now:0} s in the game, took {visit.Elapsed.TotalSeconds:0} s, {wanderer.Seen.Count} screens");
                    for (; told < wanderer.Faults.Count; told++)
                        Console.Error.WriteLine($"FAULT {wanderer.Faults[told]}");
                    // A visit that does not end at home leaves no known state for the next place,
                    // so the rest of this seed is dropped. Played lacks the current tester's time
                    // until the round ends, hence the sum.
                    if (!isHome || played + wanderer.Game.Host.Now >= seconds)
                        break;
                }
            }
            catch (Exception e)
            {
                // An exception ends only this seed; what the tester found and played before it is
                // still added below.
                Console.Error.WriteLine($"FAULT seed {seed}: {e}");
                faults.Add($"seed {seed}: {e.Message}");
            }

            faults.AddRange(wanderer.Faults.Select(fault => $"seed {seed}, {fault}"));
            seen.UnionWith(wanderer.Seen);
            played += wanderer.Game.Host.Now;
        }

        metrics.Add("played", played, "s");
        metrics.Add("took", clock.Elapsed.TotalSeconds, "s");
        metrics.Add("longest-visit", longest.TotalSeconds, "s");
        metrics.Add("screens", seen.Count, "");
        // Counted before the unreached screens are added, so the metric holds only faults met in
        // play.
        metrics.Add("faults", faults.Count, "");
        // With --places many screens are out of reach by choice, so they are not reported.
        if (!options.Has("--places"))
            faults.AddRange(all.Except(seen).Except(Elsewhere).Select(static screen => $"{screen} was never reached"));
        // Comes last, so that the metrics are added even when the run fails.
        if (faults.Count > 0)
            throw new InvalidOperationException(string.Join('\n', faults));
    }
}

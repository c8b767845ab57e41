/*
 * Plays the same campaign once for each seed, one after another, and sums up the results.
 * CampaignRun does the playing and keeps the outcome, length and longest silence, from which the
 * figures here are computed.
 */
using System.Diagnostics;
using System.Globalization;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Bench.Campaign;

/// <summary>Plays a campaign many times, to see which side wins and whether there are long pauses.</summary>
internal sealed class CampaignBench : Benchmark
{
    /// <summary>
    /// Game time in seconds for each run, not real time.
    /// </summary>
    private const float CampaignTimeout = 45 * 60;

    public override string Name => "campaign";
    public override string Summary => "the example campaign with a bot in the player's seat: --runs 20, --seed 1, --still (the player's tank stands), --file FILE, --tell";

    public override void Run(Options options)
    {
        // Seed 5 with 3 runs plays seeds 5, 6 and 7. At least one run is needed, since Average and
        // Max throw on an empty list.
        int first = (int)options.Number("--seed", 1), runs = (int)options.Number("--runs", 20);
        var played = new List<CampaignRun>();
        var clock = Stopwatch.StartNew();
        for (int seed = first; seed < first + runs; seed++)
        {
            played.Add(CampaignRun.Play((ulong)seed, options.Text("--file"), options.Has("--still"), options.Has("--tell"), CampaignTimeout));
            // Progress goes to the error stream, so the standard output holds only the metrics.
            Console.Error.WriteLine(string.Create(CultureInfo.InvariantCulture, $"seed {seed}: {played[^1]} ({clock.Elapsed.TotalSeconds:0} s)"));
        }

        var metrics = new BenchMetrics(options.Has("--still") ? $"{Name}.still" : Name);
        metrics.Add("won", played.Count(static run => run.IsVictory == true), $"of {runs}");
        metrics.Add("unfinished", played.Count(static run => run.IsVictory is null), "");
        metrics.Add("length.mean", played.Average(static run => run.Length) / 60, "min");
        // Without a victory, DefaultIfEmpty supplies a single 0 and the result is 0.
        metrics.Add("length.victory", played.Where(static run => run.IsVictory == true).Select(static run => run.Length).DefaultIfEmpty().Average() / 60, "min");
        metrics.Add("silence.longest", played.Max(static run => run.LongestSilence), "s");
    }
}

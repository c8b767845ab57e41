/*
 * Plays many battles one after the other in a single LongRun and counts resources after each, so
 * that whatever a battle leaves behind adds up and shows in the series. Errors and growing
 * resources are only judged once all battles are over. The default seed is the current Unix time,
 * so it is reported first and named again in the exception.
 */
using System.Diagnostics;
using Vantrel.Tests.LongRuns;

namespace Vantrel.Bench.LongRuns;

/// <summary>Finds rare faults and leaks in long runs. The same seed repeats a run.</summary>
public sealed class LongRunBench : Benchmark
{
    public override string Name => "long-run";
    public override string Summary => "battles of every mode, map, weather, rule and kind of unit in one process: --battles 50, --seed N, --seconds 420 at most for each";

    public override void Run(Options options)
    {
        ulong seed = (ulong)options.Number("--seed", DateTimeOffset.UtcNow.ToUnixTimeSeconds());
        int battles = (int)options.Number("--battles", 50);
        var metrics = new BenchMetrics(Name);
        metrics.Add("seed", seed, "");

        var clock = Stopwatch.StartNew();
        using var run = new LongRun(seed) { ChangesSettings = true };
        var counts = new List<ResourceCounts>();
        for (int battle = 1; battle <= battles; battle++)
        {
            string course = run.Play((float)options.Number("--seconds", 420));
            counts.Add(run.Count());
            Console.Error.WriteLine($"{battle}. {course}\n    {counts[^1]}");
        }

        metrics.Add("played", run.Game.Host.Now, "s");
        metrics.Add("took", clock.Elapsed.TotalSeconds, "s");
        metrics.Add("errors", run.Errors.Length, "");
        foreach (string memory in (string[])[ResourceCounts.Heap, ResourceCounts.Process])
        {
            // The peak of the first half is set against the peak of the second. With 50 battles
            // these are 1 to 25 and 26 to 50; with 5 they are 1 to 3 and 3 to 5, so the middle one
            // counts in both.
            metrics.Add($"{memory}.early", counts.Take((battles + 1) / 2).Max(count => count.Figures[memory]), "MB");
            metrics.Add($"{memory}.late", counts.Skip(battles / 2).Max(count => count.Figures[memory]), "MB");
        }

        string[] problems = [.. run.Errors.Distinct(), .. ResourceCounts.WhatGrows(counts)];
        if (problems.Length > 0)
            throw new InvalidOperationException($"With --seed {seed}:\n{string.Join('\n', problems)}");
    }
}

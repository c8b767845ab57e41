/*
 * Repeats visits to the workshop and compares what is left after early and late rounds.
 * LongRun.Build gets Look as a callback, which notes the meshes and materials in the scene. After
 * each round, CountLiving counts how many noted in any round so far still exist. Errors or growing
 * counts make the run fail.
 */
using Vantrel.Engine;
using Vantrel.Tests.LongRuns;

namespace Vantrel.Bench.Workshop;

/// <summary>Opens the vehicle workshop, test-drives the vehicle in it and leaves, again and again: no objects may be left over.</summary>
internal sealed class WorkshopRoundsBench : Benchmark
{
    /// <summary>
    /// Weak references, because strong ones would themselves keep the objects alive and spoil the
    /// count.
    /// </summary>
    private readonly Dictionary<int, WeakReference<EngineObject>> _seen = [];

    public override string Name => "workshop-rounds";
    public override string Summary => "what visits to the vehicle workshop leave behind: --rounds 20";

    public override void Run(Options options)
    {
        using var run = new LongRun(seed: 1);
        var counts = new List<ResourceCounts>();
        int rounds = (int)options.Number("--rounds", 20);
        for (int round = 1; round <= rounds; round++)
        {
            run.Build("Rounds", Look);
            ResourceCounts garage = run.Count();
            garage.Figures["meshes"] = CountLiving<Mesh>();
            garage.Figures["materials"] = CountLiving<Material>();
            counts.Add(garage);
            Console.Error.WriteLine($"{round}. {garage}");
        }

        var metrics = new BenchMetrics(Name);
        foreach (string what in (string[])["objects", "meshes", "materials"])
        {
            // The early figure is from the second round, so first-time loading is not taken for
            // growth. This needs at least two rounds.
            metrics.Add($"{what}.early", counts[1].Figures[what], "");
            metrics.Add($"{what}.late", counts[^1].Figures[what], "");
        }

        string[] problems = [.. run.Game.Errors.Distinct(), .. ResourceCounts.WhatGrows(counts)];
        // Thrown only after the metrics are added, so the figures are recorded even for a failed
        // run.
        if (problems.Length > 0)
            throw new InvalidOperationException(string.Join('\n', problems));
    }

    private void Look()
    {
        // Includes inactive objects. OfType drops missing meshes and materials, and TryAdd counts
        // shared ones once.
        foreach (EngineObject thing in Scene.Collect<MeshRenderer>(inactive: true)
            .SelectMany(static shape => (EngineObject?[])[shape.Mesh, shape.Material]).OfType<EngineObject>())
            _seen.TryAdd(thing.Id, new WeakReference<EngineObject>(thing));
    }

    /// <summary>Number of objects from all test drives that are still alive.</summary>
    private int CountLiving<T>() where T : EngineObject => _seen.Values.Count(static one => one.TryGetTarget(out EngineObject? thing) && thing is T && thing.Exists());
}

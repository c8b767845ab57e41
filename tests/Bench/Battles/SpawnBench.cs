/*
 * Measures memory and the longest frame when a tank appears on an empty field. Run goes through
 * the tanks in rounds, takes the heap size of the empty field before each, and calls Appear, which
 * creates the tank, steps frames until it is loaded and removes it again. Lists shared between the
 * two collect the samples, and those of the warm-up rounds are dropped.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Tests;

namespace Vantrel.Bench.Battles;

/// <summary>Measures the cost of a respawn: each vehicle is built anew, and the garbage collector has to move it.</summary>
internal sealed class SpawnBench : Benchmark
{
    private const float Frame = 1f / 60;
    private const int WarmRounds = 6, Rounds = 12;

    public override string Name => "spawn";
    public override string Summary => "tanks appear one by one on an empty field: their memory, and the work of their longest frame; --vehicle ID";

    public override void Run(Options options)
    {
        using var field = new TestField();
        string[] tanks = options.Text("--vehicle") is { } only ? [only] : ["t34_85", "panther_g", "m4a3e8", "is3"];
        var allocated = new List<double>();
        var kept = new List<double>();
        var frames = new List<double>();
        for (int round = 0; round < WarmRounds + Rounds; round++)
        {
            // After six warm rounds, twelve remain: 48 samples with the four default tanks, 12
            // with a single one.
            if (round == WarmRounds)
            {
                allocated.Clear();
                kept.Clear();
                frames.Clear();
            }

            foreach (string tank in tanks)
            {
                // The baseline needs a full collection, or garbage of the previous tank would be
                // subtracted from what this one keeps.
                long empty = GC.GetTotalMemory(forceFullCollection: true);
                kept.Add((Appear(field, TestField.Info(tank), allocated, frames) - empty) / 1024.0);
                // Half a second lets the removal finish, so that the old tank is not part of the
                // next baseline.
                field.Game.Run(0.5f);
            }
        }

        var metrics = new BenchMetrics(Name);
        metrics.Add("allocated", allocated.Average(), "KiB");
        metrics.Add("kept", kept.Average(), "KiB");
        metrics.AddSpread("frame", frames, "ms");
        metrics.Add("frame.max", frames.Max(), "ms");
    }

    /// <summary>Creates a tank, measures its frames until it is loaded, and removes it. Returns the bytes in use before the removal.</summary>
    private static long Appear(TestField field, VehicleInfo tank, List<double> allocated, List<double> frames)
    {
        long before = GC.GetTotalAllocatedBytes(precise: true);
        // Starts before the creation, so the first frame's time includes the work of
        // CreateTankBot.
        double start = ThreadCpuClock.Milliseconds, longest = 0;
        VehicleInitSystem unit = CreateVehicleUtility.CreateTankBot(tank, Vector3.UnitY * 0.3f, Quaternion.Identity, TeamManager.Team.blue, isIdle: true);
        do
        {
            field.Game.Host.StepFrame(Frame);
            double now = ThreadCpuClock.Milliseconds;
            longest = Math.Max(longest, now - start);
            // Each frame begins where the last one ended, so no work between two frames is lost.
            start = now;
        } while (!unit.IsLoaded);

        allocated.Add((GC.GetTotalAllocatedBytes(precise: true) - before) / 1024.0);
        frames.Add(longest);
        // Read while the tank still exists. After its removal, the difference to the empty field
        // would no longer show what it keeps.
        long full = GC.GetTotalMemory(forceFullCollection: true);
        unit.ManualDestroy();
        return full;
    }
}

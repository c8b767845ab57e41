/*
 * Builds a battlefield with a player tank, 30 enemies and the touch HUD, then plays it and records
 * frame times and allocations. Run sets the scene, plays 20 seconds that are not counted, and only
 * then enters the loop that fires at the player and gathers frames for BenchMetrics.
 */
using System.Numerics;
using Vantrel.Bench.Battles;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Hud;
using Vantrel.Tests.Vehicle.Attachments;

namespace Vantrel.Bench.Screens;

/// <summary>Measures a full HUD without a window.</summary>
internal sealed class HudBench : Benchmark
{
    private const int Plates = 30;

    public override string Name => "hud";
    public override string Summary => "touch layout, radar, protection and 30 plates without a window: time and memory of a frame; --seconds";

    public override void Run(Options options)
    {
        using var field = new HudField();
        VehicleInitSystem tank = field.SpawnPlayer();
        tank.AddRadar();
        VehicleConsumeItem charges = tank.AddProtection(new APSProfile()).Component!.GetConsumeItem();
        tank.basePawn!.GodModeBuffCounter++;
        VehicleInitSystem enemy = null!;
        for (int i = 0; i < Plates; i++)
        {
            // Rows of six, 14 apart and centred on x = 0, with 20 between rows: i = 0 stands at x
            // -35, z 70, and i = 29 at x 35, z 150.
            enemy = field.Spawn("is3", new Vector3((i % 6 - 2.5f) * 14, 0, 70 + i / 6 * 20), TeamManager.GetEnemyTeam());
            enemy.GetIdentity()!.Show(1000);
        }

        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        field.OpenDisplays();
        var times = new FrameTimes(field.Game);
        times.Run(seconds: 20);

        int seconds = (int)options.Number("--seconds", 60);
        // Room for 64 frames a second is taken before the byte count starts, so up to that rate
        // the list does not grow while allocations are measured.
        var frames = new List<double>(seconds * 64);
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int second = 0; second < seconds; second++)
        {
            charges.Replenish();
            // Here enemy is the last one spawned. It fires in seconds 0, 2, 4 and so on, at a tank
            // whose charges are refilled each second.
            if (second % 2 == 0)
                enemy.vehicleComponents.mainTankFire!.LaunchAt(tank, bearing: 100, distance: 150, second);
            times.Run(seconds: 1);
            frames.AddRange(times.Frames);
        }

        var metrics = new BenchMetrics(Name);
        metrics.Add("frame.alloc", (GC.GetAllocatedBytesForCurrentThread() - before) / 1024.0 / frames.Count, "KiB");
        metrics.AddSpread("frame", frames, "ms");
    }
}

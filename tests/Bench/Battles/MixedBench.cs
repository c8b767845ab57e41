/*
 * Measures a battle of mixed units in one of two ways. Without the option of UndrawnFrames, Run
 * plays it headless, reports checksum, speed and CPU work, and then calls UndrawnFrames.Measure.
 * With the option, it goes to MeasureFrames instead, which draws the battle through DrawnBattle
 * and times each frame. Both ways fill the field through SendAll and let the same approach pass
 * unmeasured.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.World.Weather;

namespace Vantrel.Bench.Battles;

/// <summary>A hundred units of all kinds fight on Coast, on land, at sea and in the air.</summary>
internal sealed class MixedBench : Benchmark
{
    /// <summary>Seconds before the measurement: by then the sides have met, and the runtime has compiled the code of a fight.</summary>
    private const float Approach = 90;

    private static readonly string[] Tanks =
        ["t34_85", "is3", "su100", "t55", "t72b", "t80u", "panther_g", "tiger_e", "pz4_h", "leopard1", "leopard2a4", "m1a1", "m26", "m4a3e8", "m60a1", "ru251", "gepard", "m901"];

    /// <summary>
    /// Soldiers appear three times, which gives them a larger share of the units.
    /// </summary>
    private static readonly string[] Side = [.. Tanks, .. Roster.Wheeled, .. Roster.Mechs, .. Roster.Boats, .. Roster.Aircraft, .. Roster.Soldiers, .. Roster.Soldiers, .. Roster.Soldiers];

    public override string Name => "mixed";
    public override string Summary => "100 units of all kinds on Coast: speed without a window, and frames whose drawing is thrown away; --seconds, --seed";

    public override void Run(Options options)
    {
        double seconds = options.Number("--seconds", 90);
        var metrics = new BenchMetrics(Name);
        if (options.Has(UndrawnFrames.Option))
        {
            MeasureFrames(seconds, metrics);
            return;
        }

        using HeadlessGame game = HeadlessGame.Start((ulong)options.Number("--seed", 1));
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        game.Enter(new PlainMode(), MapDataManager.Instance.GetMapDataByGuid("coast"));
        SendAll();
        var times = new FrameTimes(game);
        // The second Run clears the lists and overwrites Speed, so nothing of the approach is
        // reported.
        times.Run(Approach);
        times.Run(seconds);
        metrics.Add("outcome", BattleChecksum.Now(), "");
        metrics.Add("speed", times.Speed, "x");
        metrics.Add("work", times.Work, "ms/s");
        metrics.AddSpread("step", times.Steps, "ms");
        UndrawnFrames.Measure(this);
    }

    private static void MeasureFrames(double seconds, BenchMetrics metrics)
    {
        using var battle = new DrawnBattle(new Int2(1920, 1080), "coast");
        SendAll();
        battle.Unseen(static game => game.Run(Approach));
        // The camera stands 300 metres from the midpoint of both spawn centres along Z, 40 metres
        // above the ground, and looks at that midpoint.
        Vector3 middle = (PointManager.Instance.GetTeamSpawnCenter(TeamManager.Team.red) + PointManager.Instance.GetTeamSpawnCenter(TeamManager.Team.blue)) / 2;
        battle.Look(DrawnBattle.OnGround(middle.X, middle.Z - 300) + Vector3.UnitY * 40, middle);

        var frames = new List<double>();
        // These 1000 drawn frames are a warm-up and are not recorded.
        battle.Draw(frames: 1000);
        // Seconds become frames at 60 per second: 90 seconds give 5400.
        for (int count = (int)(seconds * 60); count > 0; count--)
        {
            // CPU time of the thread, not elapsed time, so waiting does not count.
            double start = ThreadCpuClock.Milliseconds;
            battle.Draw(frames: 1);
            frames.Add(ThreadCpuClock.Milliseconds - start);
        }

        metrics.AddSpread("frame", frames, "ms");
    }

    private static void SendAll()
    {
        // Each unit takes two numbers in a row, odd for red and even for blue: "t34_85" gets 1 and
        // 2. Both sides are therefore equal.
        int uid = 1;
        foreach (string unit in Side)
        {
            BattleSteps.Join(uid++, TeamManager.Team.red, TestField.Info(unit));
            BattleSteps.Join(uid++, TeamManager.Team.blue, TestField.Info(unit));
        }
    }
}

using System.Diagnostics;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Bench.Battles;

/// <summary>Measures a large battle for capture zones without a window, including the player's tank and HUD.</summary>
internal sealed class BattleBench : Benchmark
{
    private const int BotsOnEachSide = 15, LiveShells = 2048, Searches = 500, Rays = 200_000;

    /// <summary>Seconds before the measurement: by then the sides have met, and the runtime has compiled most code of a fight.</summary>
    private const float Approach = 120;

    /// <summary>Seconds of a battle as long as a player's: shorter ones do not show the rare pauses of the garbage collector.</summary>
    private const float WholeBattle = 1200;

    public override string Name => "battle";
    public override string Summary => "2 x 15 bots without a window: steps, frames, memory, ways, rays, shells; --seconds, --seed";

    public override void Run(Options options)
    {
        using HeadlessGame game = HeadlessGame.Start((ulong)options.Number("--seed", 1));
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        BattleSteps.Choose("capturezone", ("FriendTankNum", BotsOnEachSide), ("EnemyTankNum", BotsOnEachSide), ("ScoreToEnd", 100_000));
        game.Fight(new CaptureZoneGameMode());

        Stops stops = game.Host.AddService(new Stops());
        BattleSteps.Player.Vehicle!.basePawn!.GodModeBuffCounter++;
        var times = new FrameTimes(game);
        times.Run(Approach);

        var metrics = new BenchMetrics(Name);
        metrics.Add("first.work", times.Work, "ms/s");
        metrics.Add("first.collection.longest", times.Collections.DefaultIfEmpty().Max(), "ms");
        double seconds = options.Number("--seconds", 180);
        MeasureFight(times, seconds, metrics);
        times.Run(Math.Max(1, WholeBattle - Approach - seconds));
        metrics.Add("stop.longest", stops.Longest.TotalMilliseconds, "ms");
        MeasureWays(metrics);
        MeasureRays(metrics);
        MeasureShells(times, metrics);
    }

    private static void MeasureFight(FrameTimes times, double seconds, BenchMetrics metrics)
    {
        long before = GC.GetTotalAllocatedBytes(precise: true);
        times.Run(seconds);
        metrics.Add("allocated", (GC.GetTotalAllocatedBytes(precise: true) - before) / 1024.0 / times.Frames.Count, "KiB/frame");
        metrics.Add("outcome", BattleChecksum.Now(), "");
        metrics.Add("speed", times.Speed, "x");
        metrics.Add("work", times.Work, "ms/s");
        metrics.AddSpread("step", times.Steps, "ms");
        metrics.AddSpread("frame", times.Frames, "ms");
        metrics.Add("frame.longest", times.Frames.Max(), "ms");
        metrics.Add("collections", times.Collections.Count, "");
        metrics.AddSpread("collection", times.Collections, "ms");
        metrics.Add("collection.longest", times.Collections.DefaultIfEmpty().Max(), "ms");
    }

    private static void MeasureWays(BenchMetrics metrics)
    {
        NavMeshGraph graph = NavMeshGraph.Instance!;
        var search = new PathSearch();
        var times = new List<double>();
        while (times.Count < Searches)
        {
            int from = Rand.Game.Range(0, graph.TriangleCount), to = Rand.Game.Range(0, graph.TriangleCount);
            if (graph.IslandIds[from] != graph.IslandIds[to])
                continue;

            long start = Stopwatch.GetTimestamp();
            search.Run(graph, new PathRequest(graph.Centroids[from], from, graph.Centroids[to], to, PathProfile.MediumTank, ~0, (uint)times.Count));
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }

        metrics.AddSpread("path", times, "ms");
    }

    /// <summary>Measures ray casts as for shells, between random positions on the navigation mesh, at the height of a turret.</summary>
    private static void MeasureRays(BenchMetrics metrics)
    {
        Vector3[] eyes = [.. NavMeshGraph.Instance!.Centroids.Select(static ground => ground + Vector3.UnitY * 2.5f)];
        var clock = Stopwatch.StartNew();
        for (int i = 0; i < Rays; i++)
            RayUtil.Linecast(Rand.Game.Pick(eyes), Rand.Game.Pick(eyes), RayUtil.FlightMask);
        metrics.Add("rays", Math.Round(Rays / clock.Elapsed.TotalSeconds), "1/s");
    }

    /// <summary>Measures the battle once more, while thousands of shells are in the air above the player.</summary>
    private static void MeasureShells(FrameTimes times, BenchMetrics metrics)
    {
        TankFire gun = BattleSteps.Player.Gun();
        Vector3 above = BattleSteps.Player.Vehicle!.GetPosition() + Vector3.UnitY * 20;
        for (int i = 0; i < LiveShells; i++)
        {
            long id = BulletUIDUtil.EncodeUID(BattleSteps.Player.Vehicle.GetIndex(), gun.GetIndex(), i, 0);
            gun.CreateBullet(id, above, Turn.Euler(-45, 360f * i / LiveShells, 0), Vector3.Zero, gravity: true, isFakeBullet: false);
        }

        times.Run(seconds: 2);
        metrics.Add("shells.live", BulletManager.Instance.GetBulletComponents().Count, "");
        metrics.AddSpread("shells.step", times.Steps, "ms");
        metrics.AddSpread("shells.frame", times.Frames, "ms");
    }

    /// <summary>Measures how long the garbage collector pauses a frame.</summary>
    private sealed class Stops : SceneService
    {
        /// <summary>
        /// Frames that are not measured: without a real clock all vehicles are built in the first one. Players see them arrive one by one.
        /// </summary>
        private const int Arrival = 60;

        private TimeSpan _before = GC.GetTotalPauseDuration();
        private int _frame;

        public TimeSpan Longest { get; private set; }

        protected override void OnEvents()
        {
            TimeSpan now = GC.GetTotalPauseDuration();
            if (++_frame > Arrival && now - _before > Longest)
                Longest = now - _before;
            _before = now;
        }
    }
}

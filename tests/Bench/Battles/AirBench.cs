using System.Diagnostics;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;

namespace Vantrel.Bench.Battles;

/// <summary>Measures a large battle of tanks for capture zones, with twenty aircraft above it.</summary>
internal sealed class AirBench : Benchmark
{
    private const int TanksOnEachSide = 15, FirstPilotUid = 1000;

    /// <summary>Seconds before the measurement: by then the sides have met, and the runtime has compiled the code of a fight.</summary>
    private const float Approach = 90;

    /// <summary>Aircraft of each side. The forces on the two bombers are computed for each section of their wings.</summary>
    private static readonly string[] Squadron = ["bf109g", "bf109g", "bf109g", "il2", "il2", "ju88", "ju88", "f4f", "mig29", "mi24"];

    public override string Name => "air";
    public override string Summary => "30 tanks and 20 aircraft without a window, and building the aircraft from nothing; --seconds, --seed, --content 0";

    public override void Run(Options options)
    {
        var metrics = new BenchMetrics(Name);
        MeasureBattle(options, metrics);
        if (options.Number("--content", 1) > 0)
            MeasureContent(metrics);
    }

    private static void MeasureBattle(Options options, BenchMetrics metrics)
    {
        using HeadlessGame game = HeadlessGame.Start((ulong)options.Number("--seed", 1));
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        BattleSteps.Choose("capturezone", ("FriendTankNum", TanksOnEachSide), ("EnemyTankNum", TanksOnEachSide), ("ScoreToEnd", 100_000));
        game.Fight(new CaptureZoneGameMode());
        BattleSteps.Player.Vehicle!.basePawn!.GodModeBuffCounter++;
        int uid = FirstPilotUid, losses = 0;
        foreach (TeamManager.Team team in (TeamManager.Team[])[GameDataManager.PlayerTeam, TeamAPI.GetEnemyTeam()])
        {
            foreach (string id in Squadron)
                BattleSteps.Join(uid++, team, TestField.Info(id)).OnVehicleDestroyed.AddListener(() => losses++);
        }

        var times = new FrameTimes(game);
        times.Run(Approach);
        double seconds = options.Number("--seconds", 180);
        long before = GC.GetTotalAllocatedBytes(precise: true);
        var clock = Stopwatch.StartNew();
        times.Run(seconds);

        metrics.Add("battle.speed", seconds / clock.Elapsed.TotalSeconds, "x");
        metrics.Add("frame.alloc", (GC.GetTotalAllocatedBytes(precise: true) - before) / 1024.0 / times.Frames.Count, "KiB");
        metrics.AddSpread("step", times.Steps, "ms");
        metrics.AddSpread("frame", times.Frames, "ms");
        metrics.Add("losses", losses, "");
        metrics.Add("errors", game.Errors.Count, "");
        foreach (string error in game.Errors.Distinct().Take(5))
            Console.Error.WriteLine(error);
    }

    private static void MeasureContent(BenchMetrics metrics)
    {
        string source = Path.GetFullPath(Path.Combine(GamePaths.GameData, "..", "..", "content"));
        DirectoryInfo folder = Directory.CreateTempSubdirectory("aircraft-");
        try
        {
            var clock = Stopwatch.StartNew();
            if (BuildCommand.Run(new CommandLine([source, Path.Combine(folder.FullName, "game"), "--only", "aircraft/*"])).GetAwaiter().GetResult() != 0)
                throw new InvalidOperationException("The content has mistakes.");
            metrics.Add("content.cold", clock.Elapsed.TotalSeconds, "s");
        }
        finally
        {
            folder.Delete(recursive: true);
        }
    }
}

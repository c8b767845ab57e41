using System.Diagnostics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Tests.GameMode.Commander;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Bench.Battles;

/// <summary>Two large armies under a commander, headless. No unit dies, so they stay large.</summary>
internal sealed class CommanderBench : Benchmark
{
    private const int UnitsOnEachSide = 40;
    private const float Approach = 60, Quarter = 0.25f;

    private static readonly string[] Tanks = ["t34_85", "is3", "tiger_e", "su100", "ru251"];

    public override string Name => "commander";
    public override string Summary => "40 against 40 on Coast, one side selected and under orders: speed, frames, the fog; --seconds, --seed";

    public override void Run(Options options)
    {
        using HeadlessGame game = HeadlessGame.Start((ulong)options.Number("--seed", 1));
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        CommanderGameMode mode = game.Command("coast");
        foreach (Team team in (Team[])[Team.blue, Team.red])
            mode.LineUp(team, CommanderSteps.HomeOf(team), UnitsOnEachSide, Tanks);
        game.StartBattle(mode);
        mode.Units.ForEach(static unit => unit.LivingVehicle!.basePawn!.GodModeBuffCounter++);
        mode.SelectAllUnits(Team.blue);
        mode.IssueMoveOrder(CommanderSteps.HomeOf(Team.red));
        game.LookAt(mode, CommanderSteps.Ground((CommanderSteps.HomeOf(Team.blue) + CommanderSteps.HomeOf(Team.red)) / 2), 1800);

        var times = new FrameTimes(game);
        List<double> fog = MeasureFog(game);
        double seconds = options.Number("--seconds", 90);
        var clock = Stopwatch.StartNew();
        times.Run(seconds);

        var metrics = new BenchMetrics(Name);
        metrics.Add("speed", seconds / clock.Elapsed.TotalSeconds, "x");
        metrics.AddSpread("step", times.Steps, "ms");
        metrics.AddSpread("frame", times.Frames, "ms");
        metrics.AddSpread("fog", fog, "ms");
    }

    /// <summary>Measures the fog of war while units advance, so that each tick explores new ground. This method itself calls the ticks.</summary>
    private static List<double> MeasureFog(HeadlessGame game)
    {
        RtsFogOfWarComponent fog = RtsFogOfWarComponent.Active!;
        var times = new List<double>();
        fog.SetEnabled(false);
        for (float time = 0; time < Approach; time += Quarter)
        {
            game.Run(Quarter);
            fog.Update(Quarter);
            long start = Stopwatch.GetTimestamp();
            fog.QuarterTick(Quarter);
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }

        fog.SetEnabled(true);
        return times;
    }
}

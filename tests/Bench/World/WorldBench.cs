/*
 * Measures what a storm and the sea add to a frame, by timing the same beach with and without
 * them. Run has two ways: with the option of UndrawnFrames it records frame times and allocations
 * through MeasureFrames and ends; without it, it calls UndrawnFrames, times drawing in
 * MeasureDrawing and adds the ground figures. Both measuring methods take a battle from AtTheBeach
 * and time it with Measure, which relies on captures to close off pending work.
 */
using System.Diagnostics;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.World.Weather;

namespace Vantrel.Bench.World;

/// <summary>Measures the cost of weather and sea on Coast, of loading the map, and of falling buildings.</summary>
internal sealed class WorldBench : Benchmark
{
    public override string Name => "world";
    public override string Summary => "weather and sea on Coast: the main thread's share of a frame, and a storm drawn in software; loading Coast, and a battle among falling barns";

    public override void Run(Options options)
    {
        var metrics = new BenchMetrics(Name);
        if (options.Has(UndrawnFrames.Option))
        {
            MeasureFrames(metrics);
            return;
        }

        UndrawnFrames.Measure(this);
        MeasureDrawing(metrics);
        GroundFigures.Measure(metrics);
    }

    private static void MeasureFrames(BenchMetrics metrics)
    {
        const int Frames = 1500;
        using DrawnBattle battle = AtTheBeach(new Int2(1920, 1080));
        CommonDataManager.Instance.GetBaseGraphic().oceanQuality_v3 = Enum.GetValues<EOceanOption>().Max();
        DrawnBattle.Choose(static settings => (settings.skyQuality, settings.isOpaqueTexture) = (ELevelMoreMoreOption.fantastic, EToggleOption.opened));
        // The ocean quality was written straight into the settings and not through Choose, so the
        // settings are applied once more before measuring.
        CommonDataManager.Instance.GetBaseGraphic().ApplyGraphic();
        battle.Show(WeatherAPI.Storm);
        (double Milliseconds, double Bytes) with = Measure(battle, warmUp: Frames, Frames);

        // Weather and sea are removed from the same battle, so that the difference of the two
        // measurements is their cost alone: 5 ms with and 3.5 ms without give 1.5 ms.
        WeatherSystem.Instance.Deactivate();
        OceanManager.Instance.Clear();
        (double Milliseconds, double Bytes) without = Measure(battle, warmUp: Frames / 3, Frames);
        metrics.Add("frame.mean", with.Milliseconds - without.Milliseconds, "ms");
        metrics.Add("frame.allocated", with.Bytes - without.Bytes, "B/frame");
        metrics.Add("frame.whole", with.Milliseconds, "ms");
    }

    private static void MeasureDrawing(BenchMetrics metrics)
    {
        // The cloud panorama is rendered over several frames. 48 frames are enough for two whole panoramas.
        const int Frames = 48, WarmUp = 24;
        using DrawnBattle battle = AtTheBeach(new Int2(1280, 720));
        double plain = Measure(battle, WarmUp, Frames).Milliseconds;
        battle.Show(WeatherAPI.Storm);
        double storm = Measure(battle, WarmUp, Frames).Milliseconds;
        // Must come while the storm is still active, and after its measurement, which the timing
        // of passes could disturb.
        ReportPasses(battle, metrics);

        // Measure clear weather a second time: the first frames of a process also include the compilation of code and shaders.
        WeatherSystem.Instance.Deactivate();
        plain = Math.Min(plain, Measure(battle, WarmUp, Frames).Milliseconds);
        metrics.Add("storm.draw", storm, "ms");
        // Compares with the faster of the two clear runs: 12 and 10 ms clear and 15 ms in the
        // storm give 1.5.
        metrics.Add("storm.draw.ratio", storm / plain, "");
    }

    private static void ReportPasses(DrawnBattle battle, BenchMetrics metrics)
    {
        GraphicsDevice device = battle.Pipeline.Device;
        // Switched on for these eight frames only, so that it does not weigh on the other
        // measurements.
        device.TimesPasses = true;
        battle.Draw(frames: 8);
        // Keeps the six passes with the highest card time. Spaces in their names become
        // underscores, so that a metric's name stays one word.
        foreach (PassTime pass in device.PassTimes.OrderByDescending(static pass => pass.Card).Take(6))
            metrics.Add($"storm.pass.{pass.Name.Replace(' ', '_')}", pass.Card, "ms");
        device.TimesPasses = false;
    }

    /// <summary>
    /// The caller owns the battle and disposes of it.
    /// </summary>
    private static DrawnBattle AtTheBeach(Int2 size)
    {
        var battle = new DrawnBattle(size, "coast");
        Vector3 eye = DrawnBattle.OnGround(40, -330) + Vector3.UnitY * 6;
        battle.Look(eye, eye + new Vector3(60, -8, 100));
        // Waits until the water is ready, so that its loading does not fall into the measured
        // frames.
        battle.Unseen(static game => game.RunUntil(static () => WaterSystem.IsReady, atMostSeconds: 30));
        return battle;
    }

    /// <summary>Time and allocated bytes per frame. The capture at the end makes the driver finish the work it has put off.</summary>
    private static (double Milliseconds, double Bytes) Measure(DrawnBattle battle, int warmUp, int frames)
    {
        battle.Draw(warmUp);
        // Finishes the work of the warm-up before the clock starts; otherwise it would be counted
        // in the measured time.
        battle.Capture();
        long start = Stopwatch.GetTimestamp(), before = GC.GetAllocatedBytesForCurrentThread();
        // The closing capture stands for the last frame: with 48 frames, 47 are drawn here.
        battle.Draw(frames - 1);
        // Read before the capture, so that the memory for the picture is not counted. That is why
        // bytes are divided by one frame less than the time. Only this thread's allocations are
        // seen.
        long bytes = GC.GetAllocatedBytesForCurrentThread() - before;
        battle.Capture();
        return (Stopwatch.GetElapsedTime(start).TotalMilliseconds / frames, bytes / (frames - 1.0));
    }
}

using System.Diagnostics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench;

/// <summary>A scene to look at in a window, and to measure. It stays until the window is closed, or for <c>--seconds</c>.</summary>
public abstract class BenchScene : Benchmark
{
    /// <summary>Fills the scene. Runs once, before the first frame.</summary>
    public abstract void Build();

    /// <summary>Adds the scene's own figures to those that every scene has.</summary>
    public virtual void Report(BenchMetrics metrics) { }

    public sealed override void Run(Options options)
    {
        var start = Stopwatch.StartNew();
        UiToolkit.Start(() => new GameTheme());
        using var window = new GameWindow(new DisplayOptions($"Tarnhold: {Name}") { Pacing = new FramePacing(VSync: false) });
        GameStart.Prepare();
        if (options.Has("--check"))
            window.Host.Service<RenderPipeline>().Quality = RenderQuality.SoftwareRendering;
        Build();
        window.Host.StepFrame(0.02f);
        double firstFrame = start.Elapsed.TotalSeconds;

        var frames = new List<double>(1 << 15);
        long allocatedBefore = 0;
        SceneObject meter = window.Host.Create("meter");
        meter.KeepAcrossScenes();
        meter.Add<FrameMeter>(m =>
        {
            m.Frames = frames;
            m.Seconds = options.Number("--seconds", double.PositiveInfinity);
            m.Warm = () => allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
            m.Done = window.Close;
        });
        window.Run();
        long allocated = GC.GetAllocatedBytesForCurrentThread() - allocatedBefore;
        if (options.Text("--picture") is { } file)
            WindowCapture.Save(window.Host, file);

        var metrics = new BenchMetrics(Name);
        metrics.Add("start", firstFrame, "s");
        if (frames.Count > 0)
        {
            metrics.Add("allocated", allocated / (double)frames.Count, "B/frame");
            metrics.AddSpread("frame", frames, "ms");
        }

        Report(metrics);
    }
}

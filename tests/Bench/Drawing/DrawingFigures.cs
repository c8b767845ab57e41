using Vantrel.Engine;

namespace Vantrel.Bench.Drawing;

/// <summary>Records the rendering statistics of each frame.</summary>
public sealed class DrawingFigures : SceneComponent
{
    // Room for many frames: a list that grows would be counted among what the frames allocate.
    private readonly List<RenderStats> _frames = new(1 << 15);
    private RenderPipeline _pipeline = null!;

    public static DrawingFigures Start() => Scene.Create("Drawing figures").Add<DrawingFigures>();

    public void Report(BenchMetrics metrics)
    {
        // Skip the first quarter, in which everything is uploaded to the GPU.
        List<RenderStats> frames = _frames.Skip(_frames.Count / 4).ToList();
        if (frames.Count == 0)
            return;

        metrics.AddSpread("gather", frames.ConvertAll(static f => f.GatherTime), "ms");
        metrics.AddSpread("look", frames.ConvertAll(static f => f.CullTime), "ms");
        metrics.AddSpread("draw", frames.ConvertAll(static f => f.DrawTime), "ms");
        metrics.Add("records", frames[^1].Records, "");
        metrics.Add("instances", frames[^1].Instances, "");
        metrics.Add("commands", frames[^1].Commands, "");
        metrics.Add("calls", frames[^1].DrawCalls, "");
        metrics.Add("triangles", frames[^1].Triangles, "");
        metrics.Add("memory", frames[^1].FrameBytes / 1024.0, "KiB");
        foreach (PassTime pass in _pipeline.Device.PassTimes)
            metrics.Add(pass.Name.Replace(' ', '-'), pass.Card, "ms");
    }

    protected override void OnCreated()
    {
        _pipeline = SceneHost.Current.Service<RenderPipeline>();
        _pipeline.Device.TimesPasses = Environment.GetCommandLineArgs().Contains("--passes");
    }

    protected override void OnFrame(float dt) => _frames.Add(_pipeline.Stats);
}

using System.Diagnostics;
using Vantrel.Bench;
using Vantrel.Bench.Drawing;
using Vantrel.Bench.Drive;
using Vantrel.Bench.Screens;
using Vantrel.Bench.Stress;
using Vantrel.Core;
using Vantrel.Engine;

BenchScene[] scenes = [new DriveScene(), new TankFieldScene(), new VehiclesScene(), new GalleryScene(), new ManyTanksScene(), new ManyShellsScene(), new ManyPlatesScene(), new ManySoundsScene()];
BenchScene? scene = scenes.FirstOrDefault(s => args.Contains(s.Name));
if (scene is null)
{
    Console.WriteLine("dotnet run -c Release --project tests/Bench NAME [--seconds N] [--picture FILE] [--check]");
    foreach (BenchScene known in scenes)
        Console.WriteLine($"  {known.Name,-14} {known.Summary}");
    return 1;
}

int at = Array.IndexOf(args, "--seconds");
double seconds = at >= 0 ? double.Parse(args[at + 1], System.Globalization.CultureInfo.InvariantCulture) : double.PositiveInfinity;

GamePaths.Configure(args);
EngineLog.Written += entry =>
{
    if (entry.Level != EngineLogLevel.Info)
        Console.Error.WriteLine(entry);
};

var start = Stopwatch.StartNew();
UiToolkit.Start(() => new GameTheme());
using var window = new GameWindow(new DisplayOptions($"Tarnhold: {scene.Name}") { Pacing = new FramePacing(VSync: false) });
GameStart.Prepare();
if (args.Contains("--check"))
    window.Host.Service<RenderPipeline>().Quality = RenderQuality.Check;
scene.Build();
window.Host.StepFrame(0.02f);
double firstFrame = start.Elapsed.TotalSeconds;

var frames = new List<double>(1 << 15);
long allocatedBefore = 0;
SceneObject meter = window.Host.Create("meter");
meter.KeepAcrossScenes();
meter.Add<FrameMeter>(m =>
{
    m.Frames = frames;
    m.Seconds = seconds;
    m.Warm = () => allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
    m.Done = window.Close;
});
window.Run();
at = Array.IndexOf(args, "--picture");
if (at >= 0)
    Snapshot.Save(window.Host, args[at + 1]);

var figures = new Figures(scene.Name);
figures.Add("start", firstFrame, "s");
if (frames.Count > 0)
{
    figures.Add("allocated", (GC.GetAllocatedBytesForCurrentThread() - allocatedBefore) / (double)frames.Count, "B/frame");
    figures.AddSpread("frame", frames, "ms");
}

scene.Report(figures);
return 0;

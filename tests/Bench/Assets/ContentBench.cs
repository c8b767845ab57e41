using System.Diagnostics;
using Vantrel.ContentBuilder;
using Vantrel.Engine;

namespace Vantrel.Bench.Assets;

/// <summary>Measures how long it takes to build the content from nothing, and once more with nothing to do.</summary>
internal sealed class ContentBench : Benchmark
{
    public override string Name => "content";
    public override string Summary => "building all content from nothing, and once more with nothing to do";

    public override void Run(Options options)
    {
        string source = Path.GetFullPath(Path.Combine(GamePaths.GameData, "..", "..", "content"));
        DirectoryInfo folder = Directory.CreateTempSubdirectory("content-");
        try
        {
            var metrics = new BenchMetrics(Name);
            metrics.Add("cold", Build(), "s");
            metrics.Add("warm", Build(), "s");
        }
        finally
        {
            folder.Delete(recursive: true);
        }

        double Build()
        {
            var clock = Stopwatch.StartNew();
            if (BuildCommand.Run(new CommandLine([source, Path.Combine(folder.FullName, "game")])).GetAwaiter().GetResult() != 0)
                throw new InvalidOperationException("The content has mistakes.");
            return clock.Elapsed.TotalSeconds;
        }
    }
}

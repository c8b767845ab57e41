namespace Vantrel.Bench;

/// <summary>Repeats a benchmark in a process whose driver discards all drawing. What remains is the work of the main thread.</summary>
internal static class UndrawnFrames
{
    /// <summary>Option that tells the benchmark that it runs in that process.</summary>
    public const string Option = "--frames-only";

    public static void Measure(Benchmark bench) => OwnProcess.Run(isDrawn: false, bench.Name, Option);
}

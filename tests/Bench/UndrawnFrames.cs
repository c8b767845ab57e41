namespace Vantrel.Bench;

/// <summary>Runs a benchmark in a process whose driver discards all drawing. What remains is the work of the main thread.</summary>
internal static class UndrawnFrames
{
    /// <summary>Command-line option that tells the benchmark that it runs in the process without drawing.</summary>
    public const string Option = "--frames-only";

    public static void Measure(Benchmark bench) => OwnProcess.Run(isDrawn: false, bench.Name, Option);
}

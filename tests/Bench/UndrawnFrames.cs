namespace Vantrel.Bench;

/// <summary>Runs a benchmark once more in a process whose driver throws all drawing away. What remains is the work of the main thread.</summary>
internal static class UndrawnFrames
{
    /// <summary>Tells the benchmark that it is in that process.</summary>
    public const string Option = "--frames-only";

    public static void Measure(Benchmark bench) => OwnProcess.Run(isDrawn: false, bench.Name, Option);
}

using System.Diagnostics;

namespace Vantrel.Bench;

/// <summary>Runs a benchmark once more in a process whose driver throws all drawing away. What remains is the work of the main thread.</summary>
internal static class UndrawnFrames
{
    /// <summary>Tells the benchmark that it is in that process.</summary>
    public const string Option = "--frames-only";

    private const string NoDrawing = "GALLIUM_NOOP";

    public static void Measure(Benchmark bench)
    {
        // The driver reads its environment once, when it is loaded.
        using Process frames = Process.Start(new ProcessStartInfo("dotnet", [typeof(UndrawnFrames).Assembly.Location, bench.Name, Option]) { Environment = { [NoDrawing] = "1" } })!;
        frames.WaitForExit();
        if (frames.ExitCode != 0)
            throw new InvalidOperationException("The frames could not be measured.");
    }
}

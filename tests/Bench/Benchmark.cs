namespace Vantrel.Bench;

/// <summary>A benchmark. <c>dotnet run -c Release --project tests/Bench NAME</c> finds it by its name.</summary>
public abstract class Benchmark
{
    /// <summary>The benchmark's name on the command line, and usually the prefix of its results.</summary>
    public abstract string Name { get; }

    /// <summary>One-line description in the list of benchmarks.</summary>
    public abstract string Summary { get; }

    /// <summary>Runs the benchmark. An exception or a logged error fails the run.</summary>
    public abstract void Run(Options options);
}

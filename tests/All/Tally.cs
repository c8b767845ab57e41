using System.Collections.Concurrent;

namespace Vantrel.AllTests;

/// <summary>Sums up the results of all processes. Tests that do not pass are printed at once.</summary>
internal sealed class Tally
{
    private readonly ConcurrentDictionary<string, double> _secondsByClass = [];
    private int _passed, _failed, _skipped;

    public int Passed => _passed;
    public int Failed => _failed;
    public int Skipped => _skipped;
    public IReadOnlyDictionary<string, double> SecondsByClass => _secondsByClass;

    public void Pass() => Interlocked.Increment(ref _passed);

    public void Fail(string test, string why)
    {
        Interlocked.Increment(ref _failed);
        Console.WriteLine($"FAILED {test}\n    {why.TrimEnd().ReplaceLineEndings("\n    ")}\n");
    }

    public void Skip(string test, string why)
    {
        Interlocked.Increment(ref _skipped);
        Console.WriteLine($"SKIPPED {test}: {why}");
    }

    public void AddTime(string testClass, double seconds) => _secondsByClass[testClass] = seconds;
}

using System.Diagnostics;
using Vantrel.AllTests;

// The game's managers exist once in a process, so its tests run one at a time: speed comes from several processes.
// Which classes share a process depends on their names alone, so that a failure can be repeated on any machine.
const int gameBatches = 24;

if (args.Contains("--help"))
{
    Console.WriteLine("dotnet run --project tests/All -c Release -- [--processes N] [--patience SECONDS] [--no-skips] [PART OF A CLASS NAME ...]");
    return 1;
}

List<string> words = [.. args];
bool allowsSkips = !words.Remove("--no-skips");
int processes = TakeNumber("--processes") ?? Math.Clamp((int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 31), 1, Environment.ProcessorCount);
TimeSpan patience = TimeSpan.FromSeconds(TakeNumber("--patience") ?? 600);

var clock = Stopwatch.StartNew();
var tally = new Tally();
Batch[] batches = [.. await Batch.Split("Engine.Tests", 1, words), .. await Batch.Split("Server.Tests", 1, words), .. await Batch.Split("Game.Tests", gameBatches, words)];

// The longest batches first, as measured in an earlier run: the last one to begin decides the total time.
var durations = new Durations(Path.Combine(AppContext.BaseDirectory, "durations.json"));
int finished = 0;
await Parallel.ForEachAsync(batches.OrderByDescending(durations.Expect), new ParallelOptions { MaxDegreeOfParallelism = processes }, async (batch, _) =>
{
    await batch.Run(tally, patience);
    Console.WriteLine($"{Interlocked.Increment(ref finished)} of {batches.Length} processes, {tally.Passed} passed");
});
durations.Keep(tally.SecondsByClass);

Console.WriteLine($"{batches.Length} processes, {processes} at a time, {clock.Elapsed.TotalSeconds:0} s. The slowest classes: " +
    string.Join(", ", tally.SecondsByClass.OrderByDescending(static pair => pair.Value).Take(5).Select(static pair => $"{pair.Key.Split('.')[^1]} {pair.Value:0} s")));
int failed = tally.Failed + (allowsSkips ? 0 : tally.Skipped);
Console.WriteLine($"{tally.Passed} passed, {failed} failed" + (allowsSkips && tally.Skipped > 0 ? $", {tally.Skipped} skipped" : ""));
return failed == 0 && tally.Passed + tally.Skipped > 0 ? 0 : 1;

int? TakeNumber(string option)
{
    int at = words.IndexOf(option);
    if (at < 0)
        return null;

    int number = int.Parse(words[at + 1]);
    words.RemoveRange(at, 2);
    return number;
}

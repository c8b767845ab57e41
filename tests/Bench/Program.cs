using Frontend.Runtime;
using Vantrel.Bench;
using Vantrel.Bench.Battles;
using Vantrel.Engine;

Benchmark[] all =
[
    .. typeof(Benchmark).Assembly.GetTypes()
        .Where(static type => type.IsSubclassOf(typeof(Benchmark)) && !type.IsAbstract)
        .Select(static type => (Benchmark)Activator.CreateInstance(type)!)
        .OrderBy(static bench => bench.Name)
];

// Without a name, the benches that matter most to players run: the battle, and the waiting times before it.
Benchmark[] chosen = args is [var name, ..] && !name.StartsWith("--") ? Array.FindAll(all, bench => bench.Name == name) : [new BattleBench(), new StartBench()];
if (chosen.Length == 0 || args.Contains("--help"))
{
    Console.WriteLine("dotnet run -c Release --project tests/Bench -- [NAME] [--seconds N] [--picture FILE] [--check] [--home FOLDER]");
    foreach (Benchmark known in all)
        Console.WriteLine($"  {known.Name,-14} {known.Summary}");
    return 1;
}

// The player's own profile must not affect the results or be changed by them.
DirectoryInfo scratch = Directory.CreateTempSubdirectory("tarnhold-bench-");
var options = new Options(args);
GamePaths.Configure(["--home", options.Text("--home") ?? scratch.FullName]);
OnlineLayer.Register();
bool hasErrors = false;
EngineLog.Written += entry =>
{
    hasErrors |= entry.Level == EngineLogLevel.Error;
    if (entry.Level != EngineLogLevel.Info)
        Console.Error.WriteLine(entry);
};

try
{
    foreach (Benchmark bench in chosen)
        bench.Run(options);
    return hasErrors ? 1 : 0;
}
catch (Exception e)
{
    Console.Error.WriteLine(e);
    return 1;
}
finally
{
    scratch.Delete(recursive: true);
}

using System.Diagnostics;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Vantrel.AllTests;

/// <summary>Test classes that share a process. Each process has a home folder of its own.</summary>
internal sealed class Batch(string program, string[] classes)
{
    private const int LastLines = 30;

    private readonly Dictionary<string, string> _running = [];
    private readonly Dictionary<string, (string Name, long Start)> _begunClasses = [];
    private readonly Queue<string> _printed = [];
    private bool _isFinished;
    private bool _hasFailed;

    public string[] Classes => classes;

    /// <param name="filters">If there are any, only classes whose names contain one of them run.</param>
    public static async Task<IEnumerable<Batch>> Split(string project, int count, IReadOnlyList<string> filters)
    {
        string program = Path.GetFullPath(string.Format((string)AppContext.GetData("Tarnhold.TestProgram")!, project));
        using Process listing = Process.Start(new ProcessStartInfo("dotnet", [program, "-noColor", "-list", "classes/json"]) { RedirectStandardOutput = true })!;
        return JsonSerializer.Deserialize<string[]>(await listing.StandardOutput.ReadLineAsync() ?? "")!
            .Where(name => filters.Count == 0 || filters.Any(name.Contains))
            .GroupBy(name => BitConverter.ToUInt32(SHA256.HashData(Encoding.UTF8.GetBytes(name))) % count)
            .Select(group => new Batch(program, [.. group]));
    }

    /// <param name="patience">Time without output after which the process counts as hanging.</param>
    public async Task Run(Tally tally, TimeSpan patience)
    {
        // The process waits for an answer to every report, so no report is lost when the process dies.
        string[] selection = [.. classes.SelectMany(static name => (string[])["-class", name])];
        using Process process = Process.Start(new ProcessStartInfo("dotnet", [program, "-automated", "sync", .. selection])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true
        })!;
        Task<string> errors = process.StandardError.ReadToEndAsync();

        string? trouble = null;
        try
        {
            while (await process.StandardOutput.ReadLineAsync().WaitAsync(patience) is { } line)
            {
                if (Read(line, tally))
                    await process.StandardInput.WriteLineAsync();
            }

            await process.WaitForExitAsync().WaitAsync(patience);
        }
        catch (TimeoutException)
        {
            trouble = $"It hangs: nothing has happened for {patience.TotalSeconds} s.";
            process.Kill(entireProcessTree: true);
        }
        catch (IOException)
        {
            // The process died between its report and the answer.
            await process.WaitForExitAsync();
        }

        if (trouble is null && (!_isFinished || process.ExitCode != 0 && !_hasFailed))
            trouble = $"Its process has died with code {process.ExitCode}.";
        if (trouble is not null)
            Fail(tally, _running.Count > 0 ? string.Join(" or ", _running.Values) : "between two tests", string.Join('\n', [trouble, .. _printed, await errors]));
        if (_hasFailed)
            Console.WriteLine($"The same process again: dotnet {program} {string.Join(' ', selection)}\n");
    }

    /// <returns>Whether the line was a report, and not the output of a test.</returns>
    private bool Read(string line, Tally tally)
    {
        int start = line.IndexOf("{\"$type\"", StringComparison.Ordinal);
        if (start < 0)
        {
            _printed.Enqueue(line);
            if (_printed.Count > LastLines)
                _printed.Dequeue();
            return false;
        }

        JsonNode report = JsonNode.Parse(line[start..])!;
        string Text(string name) => (string?)report[name] ?? "";
        string test = _running.GetValueOrDefault(Text("TestUniqueID"), Text("$type"));
        switch (Text("$type"))
        {
            case "test-class-starting":
                _begunClasses[Text("TestClassUniqueID")] = (Text("TestClassName"), Stopwatch.GetTimestamp());
                break;
            case "test-class-finished" when _begunClasses.Remove(Text("TestClassUniqueID"), out (string Name, long Start) begun):
                tally.AddTime(begun.Name, Stopwatch.GetElapsedTime(begun.Start).TotalSeconds);
                break;
            case "test-starting":
                _running[Text("TestUniqueID")] = Text("TestDisplayName");
                break;
            case "test-finished":
                _running.Remove(Text("TestUniqueID"));
                break;
            case "test-passed":
                tally.Pass();
                break;
            case "test-skipped":
                tally.Skip(test, Text("Reason"));
                break;
            case "test-assembly-finished":
                _isFinished = true;
                break;

            // A test or something around it, such as a clean-up, has failed.
            case var _ when report["ExceptionTypes"] is not null:
                Fail(tally, test, string.Join('\n', report["Messages"]!.AsArray().Concat(report["StackTraces"]!.AsArray()).Select(static text => (string?)text)));
                break;
        }

        return true;
    }

    private void Fail(Tally tally, string test, string why)
    {
        _hasFailed = true;
        tally.Fail(test, why);
    }
}

using System.Diagnostics;
using System.IO.Enumeration;
using System.IO.Hashing;
using System.Text;

namespace Vantrel.ContentBuilder;

/// <summary>Runs the jobs that are out of date or were asked for, side by side, the longest first.</summary>
public sealed class JobRunner
{
    private static readonly TimeSpan BetweenLines = TimeSpan.FromSeconds(5), BetweenClearings = TimeSpan.FromSeconds(0.1);

    private readonly BuildSettings _settings;
    private readonly IReadOnlyList<ContentJob> _jobs;
    private readonly Terminal _terminal;
    private readonly BuildState _state;

    private readonly Dictionary<ContentJob, string> _keys = [];
    private readonly Dictionary<ContentJob, Task<bool>> _running = [];
    private readonly JobLimiter _limiter = new();
    private readonly List<string> _problems = [];
    private readonly Dictionary<ContentJob, (Stopwatch Clock, double Seconds)> _atWork = [];

    /// <summary>Expected work of all jobs that run, and of the finished ones, in seconds.</summary>
    private double _work, _workDone;

    public JobRunner(BuildSettings settings, IReadOnlyList<ContentJob> jobs, Terminal terminal)
    {
        _settings = settings;
        _jobs = jobs;
        _terminal = terminal;
        _state = BuildState.Load(settings.StateFile);
    }

    /// <returns>The problems; empty if there are none.</returns>
    public async Task<IReadOnlyList<string>> Run()
    {
        if (_settings.Only is null)
            DeleteOrphanedOutputs();

        List<ContentJob> stale = _jobs.Where(job => _settings.Only is null ? !IsCurrent(job) : IsSelected(job)).ToList();
        if (stale.Count == 0)
        {
            IEnumerable<string> kinds = _jobs.Select(static job => job.Name.Split('/') is [var kind, _, ..] ? $"{kind}/*" : job.Name).Distinct().Order(StringComparer.Ordinal);
            return _settings.Only is { } pattern ? [$"Nothing is called '{pattern}'. There are {string.Join(", ", kinds)}."] : _problems;
        }

        _terminal.Say($"Content: {stale.Count} of {_jobs.Count} parts to build, textures of {_settings.TextureSize}²");
        _work = stale.Sum(Expected);
        var clock = Stopwatch.StartNew();
        await using var reports = new Timer(_ => Report(), null, BetweenLines, BetweenLines);
        await using var clearings = new Timer(static _ => JobLimiter.CollectGarbageIfNeeded(), null, BetweenClearings, BetweenClearings);

        // The limiter admits jobs in the order of asking, so the longest ask first.
        await Task.WhenAll(stale.OrderByDescending(Expected).Select(job => Start(job, stale)).ToArray());
        _state.Save();

        if (_problems.Count == 0)
            _terminal.Say($"Content: ready after {clock.Elapsed.TotalSeconds:0.0} s");

        // Model, picture and record of a vehicle read the same file, so each of them reports its mistakes.
        return [.. _problems.Distinct()];
    }

    private Task<bool> Start(ContentJob job, List<ContentJob> stale)
    {
        if (!_running.TryGetValue(job, out Task<bool>? task))
            _running[job] = task = Run(job, job.Needs.Where(stale.Contains).Select(needed => Start(needed, stale)).ToArray());
        return task;
    }

    private async Task<bool> Run(ContentJob job, Task<bool>[] needed)
    {
        // The job that failed has reported the problem. Another message would only distract from it.
        if ((await Task.WhenAll(needed)).Contains(false))
            return false;

        await _limiter.AcquireAsync(job);
        double seconds = Expected(job);
        lock (_atWork)
            _atWork.Add(job, (Stopwatch.StartNew(), seconds));
        try
        {
            return await Work.Run(() => Build(job));
        }
        finally
        {
            lock (_atWork)
            {
                _atWork.Remove(job);
                _workDone += seconds;
            }

            _limiter.Release(job);
        }
    }

    private bool Build(ContentJob job)
    {
        var clock = Stopwatch.StartNew();
        var output = new JobOutput(_settings, needed => _state.Find(needed.Name)?.Files ?? []);
        try
        {
            job.Build(output);
        }
        catch (Exception e)
        {
            lock (_problems)
                _problems.AddRange(Describe(job, e));

            // Keep the files of a failed job on record, so that they are still deleted with their source. The empty key marks it as out of date.
            IReadOnlyList<BuiltFile> before = _state.Find(job.Name)?.Files ?? [];
            _state.Keep(job.Name, new JobRecord("", (float)Expected(job), [.. before.Concat(output.Files).DistinctBy(static file => file.Path)]));
            return false;
        }

        DeleteFiles((_state.Find(job.Name)?.Files ?? []).ExceptBy(output.Files.Select(file => file.Path), file => file.Path));
        _state.Keep(job.Name, new JobRecord(ComputeCacheKey(job), (float)clock.Elapsed.TotalSeconds, [.. output.Files]));
        if (output.Note is not null)
            _terminal.Say($"Content: {output.Note}");
        return true;
    }

    private double Expected(ContentJob job) => _state.Find(job.Name)?.Seconds ?? job.TypicalSeconds;

    /// <summary>Prints the build's progress, and the jobs that have been running for longest.</summary>
    private void Report()
    {
        const int maxNames = 3;
        lock (_atWork)
        {
            double done = _workDone + _atWork.Values.Sum(static job => Math.Min(job.Clock.Elapsed.TotalSeconds, job.Seconds));
            IEnumerable<string> longest = _atWork.OrderByDescending(static job => job.Value.Clock.Elapsed).Take(maxNames).Select(static job => job.Key.Name);
            _terminal.Say($"  {done / _work,4:0 %}  {string.Join(", ", longest)}");
        }
    }

    /// <summary>Describes mistakes in the content with their place, and other failures with their stack trace.</summary>
    private static IEnumerable<string> Describe(ContentJob job, Exception failure)
    {
        // Parallel loops throw an AggregateException, often with the same mistake several times.
        IReadOnlyList<Exception> causes = failure is AggregateException parcel ? parcel.Flatten().InnerExceptions : [failure];
        return causes.All(cause => cause is ContentException)
            ? causes.Cast<ContentException>().Select(problem => problem.Describe(job))
            : [$"{job.Name}: error CONTENT: the builder failed. {failure}"];
    }

    /// <summary>Whether this run may build the job. With a pattern, it builds the jobs that match it, and all that need one of them.</summary>
    private bool IsSelected(ContentJob job) =>
        _settings.Only is not { } pattern || FileSystemName.MatchesSimpleExpression(pattern, job.Name) || job.Needs.Any(IsSelected);

    private bool IsCurrent(ContentJob job) => _state.Find(job.Name) is { } record && record.Key == ComputeCacheKey(job) && record.Files.All(IsWhole);

    private bool IsWhole(BuiltFile file) => new FileInfo(Path.Combine(_settings.Output, file.Path)) is { Exists: true } found && found.Length == file.Length;

    /// <summary>Content hash of everything that the result depends on: versions, texture size, inputs and needed jobs.</summary>
    private string ComputeCacheKey(ContentJob job)
    {
        lock (_keys)
        {
            if (_keys.TryGetValue(job, out string? known))
                return known;

            var hash = new XxHash128();
            void Add(string text) => hash.Append(Encoding.UTF8.GetBytes(text + '\n'));
            Add($"{job.Version} {Bc7.Version} {_settings.TextureSize}");
            foreach (string input in job.Inputs)
            {
                Add(Path.GetFileName(input));
                hash.Append(XxHash128.Hash(File.ReadAllBytes(input)));
            }

            // A needed job that this run leaves out counts with the key of its last run.
            foreach (ContentJob needed in job.Needs)
                Add(IsSelected(needed) ? ComputeCacheKey(needed) : _state.Find(needed.Name)?.Key ?? "");
            return _keys[job] = Convert.ToHexStringLower(hash.GetCurrentHash());
        }
    }

    /// <summary>A vehicle whose source file was removed must leave the game as well.</summary>
    private void DeleteOrphanedOutputs()
    {
        HashSet<string> wanted = [.. _jobs.Select(job => job.Name)];
        foreach (string name in _state.Jobs.Where(name => !wanted.Contains(name)))
        {
            DeleteFiles(_state.Find(name)!.Files);
            _state.Forget(name);
        }

        _state.Save();
    }

    private void DeleteFiles(IEnumerable<BuiltFile> files)
    {
        foreach (BuiltFile file in files)
            RetryingFile.Delete(Path.Combine(_settings.Output, file.Path));
    }
}

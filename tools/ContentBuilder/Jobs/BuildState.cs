using System.Diagnostics;
using System.Text.Json;

namespace Vantrel.ContentBuilder;

/// <summary>A file that a job has written, its path counted from the output folder.</summary>
public sealed record BuiltFile(string Path, long Length, string Hash);

/// <summary>Duration and files of a job. The key is empty if its last run has failed.</summary>
public sealed record JobRecord(string Key, float Seconds, BuiltFile[] Files);

/// <summary>The builder's memory of what stands in the output folder. Without it, everything is built anew.</summary>
public sealed class BuildState
{
    /// <summary>Minimum time between saves while jobs run: the file is long, and a first build has hundreds of results.</summary>
    private static readonly TimeSpan BetweenSaves = TimeSpan.FromSeconds(2);

    private readonly string _path;
    private readonly Dictionary<string, JobRecord> _records;
    private readonly Lock _gate = new();
    private readonly Stopwatch _sinceSave = Stopwatch.StartNew();
    private bool _isChanged;

    private BuildState(string path, Dictionary<string, JobRecord> records)
    {
        _path = path;
        _records = records;
    }

    public static BuildState Load(string path)
    {
        try
        {
            if (File.Exists(path) && JsonSerializer.Deserialize<Dictionary<string, JobRecord>>(File.ReadAllBytes(path)) is { } records)
                return new BuildState(path, records);
        }
        catch (JsonException)
        {
            // The file is damaged: build everything anew.
        }

        return new BuildState(path, []);
    }

    public IReadOnlyList<string> Jobs
    {
        get
        {
            lock (_gate)
                return [.. _records.Keys];
        }
    }

    public JobRecord? Find(string job)
    {
        lock (_gate)
            return _records.GetValueOrDefault(job);
    }

    /// <summary>Stores the result of a job, and saves now and then, so that an interrupted build can be resumed.</summary>
    public void Keep(string job, JobRecord record)
    {
        lock (_gate)
        {
            _records[job] = record;
            _isChanged = true;
            if (_sinceSave.Elapsed > BetweenSaves)
                Write();
        }
    }

    public void Forget(string job)
    {
        lock (_gate)
            _isChanged |= _records.Remove(job);
    }

    /// <summary>Writes the records to disk if they have changed since the last time.</summary>
    public void Save()
    {
        lock (_gate)
        {
            if (_isChanged)
                Write();
        }
    }

    private void Write()
    {
        string fresh = $"{_path}.{Environment.ProcessId}";
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(_path))!);
        File.WriteAllBytes(fresh, JsonSerializer.SerializeToUtf8Bytes(_records));
        RetryingFile.Move(fresh, _path, overwrite: true);
        _isChanged = false;
        _sinceSave.Restart();
    }
}

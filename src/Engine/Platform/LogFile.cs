using System.Text;

namespace Vantrel.Engine;

/// <summary>
/// Writes the engine's log to a file. The log of the previous run is kept beside it. A second game that runs at the same time
/// gets a file of its own. If the log cannot be written, the game goes on.
/// </summary>
public sealed class LogFile : IDisposable
{
    /// <summary>Limit for equal warnings and errors. A hook that fails in every frame would soon fill the log.</summary>
    private const int MaxRepeats = 100;

    /// <summary>Size in bytes above which the log ends, to protect the disk from a game that is made to log new messages all the time.</summary>
    private const long MaxFileBytes = 64 << 20;

    private readonly Dictionary<int, int> _repeats = [];
    private readonly FileLock _lock;
    private readonly TextWriter _terminal;
    private Stream _file = Stream.Null;
    private bool _hasComplained, _isFull;

    /// <param name="folder">Created if it is missing.</param>
    /// <param name="terminal">Also gets errors.</param>
    public LogFile(string folder, TextWriter terminal)
    {
        _terminal = terminal;
        Try(() => Directory.CreateDirectory(folder));
        (_lock, string name) = TakeName(folder);
        Path = name + ".log";
        if (File.Exists(Path))
            Try(() => RetryingFile.Move(Path, name + "-before.log", overwrite: true));
        Try(() => _file = new FileStream(Path, FileMode.Create, FileAccess.Write, FileShare.Read | FileShare.Delete, bufferSize: 0));
    }

    public string Path { get; }

    /// <summary>Must be called for one entry at a time, as <see cref="EngineLog.Written"/> does.</summary>
    public void Write(EngineLogEntry entry)
    {
        if (_isFull)
            return;

        string text = entry.ToString();
        if (entry.Level != EngineLogLevel.Info)
        {
            // The digits of a message are ignored. They may come from another player's game, which could otherwise fill the file
            // with new messages.
            int key = 0;
            foreach (char letter in entry.Message)
                key = char.IsAsciiDigit(letter) ? key : key * 31 + letter;
            int times = _repeats[key] = Math.Min(_repeats.GetValueOrDefault(key), MaxRepeats) + 1;
            if (times > MaxRepeats)
                return;
            if (times == MaxRepeats)
                text += $"\nThis was said {MaxRepeats} times, numbers apart, and is left out from now on.";
        }

        _isFull = _file.CanWrite && _file.Length > MaxFileBytes;
        if (_isFull)
            text += "\nThe log is full. Nothing more is written.";
        Try(() => _file.Write(Encoding.UTF8.GetBytes($"{entry.Utc:HH:mm:ss.fff} {text}\n")));
        if (entry.Level == EngineLogLevel.Error)
            Tell(text);
    }

    public void Dispose()
    {
        _file.Dispose();
        _lock.Dispose();
    }

    private static (FileLock Lock, string Name) TakeName(string folder)
    {
        for (int game = 1; ; game++)
        {
            string name = System.IO.Path.Combine(folder, game == 1 ? "tarnhold" : $"tarnhold-{game}");
            if (FileLock.TryTake(name + ".lock") is { } taken)
                return (taken, name);
        }
    }

    private void Try(Action access)
    {
        try
        {
            access();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            if (!_hasComplained)
                Tell($"The log cannot be written: {e.Message}");
            _hasComplained = true;
        }
    }

    private void Tell(string text)
    {
        try
        {
            _terminal.WriteLine(text);
        }
        catch (IOException)
        {
            // The terminal's output may be redirected to a file on the same full disk.
        }
    }
}

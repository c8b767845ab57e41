using System.Text;

namespace Vantrel.Engine;

/// <summary>
/// Keeps everything that is reported in a file, beside the log of the run before. A second game that runs at the same time
/// gets a file of its own. A log that cannot be written never stops the game.
/// </summary>
public sealed class LogFile : IDisposable
{
    /// <summary>A hook that fails in every frame would fill the disk within hours.</summary>
    private const int MaxRepeats = 100;

    /// <summary>In bytes. So does whoever makes the game complain of something new each time.</summary>
    private const long MaxFileBytes = 64 << 20;

    private readonly Dictionary<int, int> _repeats = [];
    private readonly FileLock _lock;
    private readonly TextWriter _terminal;
    private Stream _file = Stream.Null;
    private bool _hasComplained, _isFull;

    /// <param name="folder">Is made if it is missing.</param>
    /// <param name="terminal">Gets the errors too.</param>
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

    /// <summary>One entry at a time, as <see cref="EngineLog.Written"/> brings them.</summary>
    public void Write(EngineLogEntry entry)
    {
        if (_isFull)
            return;

        string text = entry.ToString();
        if (entry.Level != EngineLogLevel.Info)
        {
            // Numbers apart: they may be those of another player's game, which could fill the file with new ones.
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
            // It was sent to a file on the same full disk.
        }
    }
}

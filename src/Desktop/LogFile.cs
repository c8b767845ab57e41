using Vantrel.Engine;

namespace Tarnhold;

/// <summary>Everything the game reports, in the user folder and on the terminal. The log of the run before stays beside it.</summary>
internal sealed class LogFile : IDisposable
{
    private readonly StreamWriter _writer;

    private LogFile(string path)
    {
        Path = path;
        _writer = new StreamWriter(path) { AutoFlush = true };
        EngineLog.Written += Write;
    }

    public string Path { get; }

    /// <summary>Also settles where the game's files live, as the command line says.</summary>
    public static LogFile Open(string[] args)
    {
        var early = new List<EngineLogEntry>();
        EngineLog.Written += early.Add;
        GamePaths.Configure(args);
        EngineLog.Written -= early.Add;

        string folder = Directory.CreateDirectory(System.IO.Path.Combine(GamePaths.User, "logs")).FullName;
        string path = System.IO.Path.Combine(folder, "tarnhold.log");
        if (File.Exists(path))
            File.Move(path, System.IO.Path.Combine(folder, "tarnhold-before.log"), overwrite: true);
        var log = new LogFile(path);
        early.ForEach(log.Write);
        return log;
    }

    public void Dispose()
    {
        EngineLog.Written -= Write;
        _writer.Dispose();
    }

    private void Write(EngineLogEntry entry)
    {
        _writer.WriteLine($"{entry.Utc:HH:mm:ss.fff} {entry}");
        if (entry.Level == EngineLogLevel.Error)
            Console.Error.WriteLine(entry);
    }
}

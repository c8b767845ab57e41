using System.Diagnostics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>A player's game in a process and a home folder of its own.</summary>
internal sealed class GameProcess : IDisposable
{
    /// <summary>Timeout in seconds. On a busy machine, the last player to join takes a minute to load the tanks of all others.</summary>
    public const double Timeout = 240;

    private readonly string _home = TestHome.NewFolder(), _log;
    private readonly bool _isOnline;
    private Process _process;

    /// <param name="web">Address of the web server; empty for a guest without an account.</param>
    /// <param name="lobbyPort">Port of the lobby on this machine; 0 for a game without its online layer.</param>
    /// <param name="lobbyHost">One of this machine's addresses.</param>
    /// <param name="files">Files of the home folder, each with the path of its content.</param>
    public GameProcess(string name, string web, int lobbyPort, string lobbyHost = "127.0.0.1", (string File, string From)[]? files = null)
    {
        Name = name;
        _log = Path.Combine(_home, "output");
        _isOnline = lobbyPort != 0;
        foreach ((string file, string from) in files ?? [])
        {
            string path = Path.Combine(_home, file);
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.Copy(from, path);
        }

        File.WriteAllText(Path.Combine(_home, Servers.FileName), RecordJson.Write(new Servers.ServerList
        {
            servers = [new ServerEntry { name = "Test server", web = web, lobbyHost = lobbyHost, lobbyPort = lobbyPort }]
        }));
        _process = Start();
    }

    public string Name { get; }

    /// <summary>The first player opens a room, and all others join. Returns the room's number.</summary>
    public static uint Meet(GameProcess[] gamers, string order)
    {
        gamers[0].Do(order);
        uint room = gamers[0].Until(static report => report.IsInBattle, "the battle").Room;
        foreach (GameProcess other in gamers[1..])
            other.Do($"join {room}");
        foreach (GameProcess game in gamers)
        {
            game.Until(static report => report.IsInBattle, "the battle");
            game.Do("pick t34_85");
        }

        foreach (GameProcess game in gamers)
            game.Until(static report => report.IsDriving, "the own tank");
        return room;
    }

    /// <summary>Ends the process without a goodbye, as a crash does.</summary>
    public void Kill() => _process.Kill();

    /// <summary>Starts the same game again, with everything that it has saved. The game prints "ready" again.</summary>
    public void Restart()
    {
        Dispose();
        _process = Start();
    }

    public void Tell(string command) => _process.StandardInput.WriteLine(command);

    /// <summary>The next answer. The first is "ready", and each command has one.</summary>
    public string Answer()
    {
        while (_process.StandardOutput.ReadLine() is { } line)
        {
            File.AppendAllText(_log, line + "\n");
            if (line.StartsWith("> failed", StringComparison.Ordinal))
                throw new InvalidOperationException($"{Name}: {line}");
            if (line.StartsWith("> ", StringComparison.Ordinal))
                return line[2..];
        }

        throw new InvalidOperationException($"{Name} has gone. Their last words: {string.Join('\n', File.ReadLines(_log).TakeLast(20))}");
    }

    public string Do(string command)
    {
        Tell(command);
        return Answer();
    }

    public PlayerReport Report() => WebJson.Read<PlayerReport>(Do("report"))!;

    /// <summary>Requests reports until a condition is met.</summary>
    public PlayerReport Until(Func<PlayerReport, bool> condition, string what, double patience = Timeout)
    {
        long start = Stopwatch.GetTimestamp();
        while (true)
        {
            PlayerReport report = Report();
            if (condition(report))
                return report;
            if (Stopwatch.GetElapsedTime(start).TotalSeconds > patience)
                throw new TimeoutException($"{Name} still waits for this: {what}\n{WebJson.Write(report)}");
        }
    }

    public void Dispose()
    {
        if (!_process.HasExited)
            _process.Kill();
        _process.WaitForExit();
        _process.Dispose();
    }

    private Process Start() => Process.Start(new ProcessStartInfo("dotnet", [(string)AppContext.GetData("Tarnhold.Player")!, _home, _isOnline ? "online" : "alone"])
    {
        RedirectStandardInput = true,
        RedirectStandardOutput = true
    })!;
}

using System.Diagnostics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>A player in a process and a home of their own.</summary>
internal sealed class Gamer : IDisposable
{
    /// <summary>In seconds. On a busy machine the last one to join takes a minute to load the tanks of all others.</summary>
    public const double Patience = 240;

    private readonly Process _process;
    private readonly string _log;

    /// <param name="web">Empty for one who plays as a guest, without an account.</param>
    /// <param name="lobbyPort">On this machine; 0 for a game without its online layer.</param>
    /// <param name="designs">What they have built: files of their saves, each with the path of its content.</param>
    public Gamer(string name, string web, int lobbyPort, params (string File, string From)[] designs)
    {
        Name = name;
        string home = TestHome.NewFolder();
        _log = Path.Combine(home, "output");
        string user = Path.Combine(home, Path.GetRelativePath(TestHome.Folder, GamePaths.User));
        Directory.CreateDirectory(user);
        foreach ((string file, string from) in designs)
        {
            string path = Path.Combine(home, Path.GetRelativePath(TestHome.Folder, GamePaths.Saves), file);
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.Copy(from, path);
        }

        File.WriteAllText(Path.Combine(user, Servers.FileName), RecordJson.Write(new Servers.ServerList
        {
            servers = [new ServerEntry { name = "Test server", web = web, lobbyHost = "127.0.0.1", lobbyPort = lobbyPort }]
        }));
        _process = Process.Start(new ProcessStartInfo("dotnet", [(string)AppContext.GetData("Tarnhold.Player")!, home, lobbyPort == 0 ? "alone" : "online"])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true
        })!;
    }

    public string Name { get; }

    /// <summary>The first one opens a room, and all drive there. Gives its number.</summary>
    public static uint Meet(Gamer[] gamers, string order)
    {
        gamers[0].Do(order);
        uint room = gamers[0].Until(static report => report.IsInBattle, "the battle").Room;
        foreach (Gamer other in gamers[1..])
            other.Do($"join {room}");
        foreach (Gamer gamer in gamers)
        {
            gamer.Until(static report => report.IsInBattle, "the battle");
            gamer.Do("pick t34_85");
        }

        foreach (Gamer gamer in gamers)
            gamer.Until(static report => report.IsDriving, "the own tank");
        return room;
    }

    /// <summary>Ends without a word, as a crash does.</summary>
    public void Kill() => _process.Kill();

    public void Tell(string command) => _process.StandardInput.WriteLine(command);

    /// <summary>Comes after "ready", and after each command.</summary>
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

    /// <summary>Asks until it is so.</summary>
    public PlayerReport Until(Func<PlayerReport, bool> condition, string what)
    {
        long start = Stopwatch.GetTimestamp();
        while (true)
        {
            PlayerReport report = Report();
            if (condition(report))
                return report;
            if (Stopwatch.GetElapsedTime(start).TotalSeconds > Patience)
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
}

using System.Diagnostics;
using System.Text.RegularExpressions;

namespace Vantrel.Bench.Net;

/// <summary>The built server in a process of its own, on free ports.</summary>
internal sealed partial class ServerProcess : IDisposable
{
    private readonly DirectoryInfo _data = Directory.CreateTempSubdirectory("tarnhold-bench-server-");
    private readonly Process _process;

    /// <param name="settings">Further settings, as on the command line.</param>
    public ServerProcess(params string[] settings)
    {
        string program = (string)AppContext.GetData("Tarnhold.Server")!;
        string[] arguments = [program, "--Data", _data.FullName, "--urls", "http://127.0.0.1:0", "--Lobby:Port", "0", "--Battle:Port", "0", "--Workshop:Port", "0", .. settings];
        _process = Process.Start(new ProcessStartInfo("dotnet", arguments) { RedirectStandardOutput = true })!;
        while (_process.StandardOutput.ReadLine() is { } line)
        {
            if (LobbyLine().Match(line) is { Success: true } found)
                LobbyPort = int.Parse(found.Groups[1].ValueSpan);
            if (BattleLine().Match(line) is { Success: true } battle)
                BattlePort = int.Parse(battle.Groups[1].ValueSpan);
            if (line.Contains("Registered with the lobby"))
                break;
        }

        if (LobbyPort == 0)
            throw new InvalidOperationException("the server did not start");

        // Read and discard the server's output: the server would block at a full pipe.
        new Thread(() => _process.StandardOutput.BaseStream.CopyTo(Stream.Null)) { IsBackground = true }.Start();
    }

    public int LobbyPort { get; }
    public int BattlePort { get; }

    /// <summary>The server's current working set.</summary>
    public double Megabytes
    {
        get
        {
            _process.Refresh();
            return _process.WorkingSet64 / (double)(1 << 20);
        }
    }

    /// <summary>CPU time of the server since its start, in seconds.</summary>
    public double ProcessorSeconds
    {
        get
        {
            _process.Refresh();
            return _process.TotalProcessorTime.TotalSeconds;
        }
    }

    public void Dispose()
    {
        _process.Kill();
        _process.WaitForExit();
        _process.Dispose();
        _data.Delete(recursive: true);
    }

    [GeneratedRegex(@"The lobby listens on UDP port (\d+)")]
    private static partial Regex LobbyLine();

    [GeneratedRegex(@"Battles are fought on UDP port (\d+)")]
    private static partial Regex BattleLine();
}

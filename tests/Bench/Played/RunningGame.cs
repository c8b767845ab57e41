using System.Diagnostics;
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;

namespace Vantrel.Bench.Played;

/// <summary>
/// The built game as a process of its own, with an empty home, its debug log and its debug server on. It is asked and played over HTTP
/// alone, as any program could.
/// </summary>
internal sealed partial class RunningGame : IDisposable
{
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(2), SecondTry = TimeSpan.FromSeconds(5), Pause = TimeSpan.FromMilliseconds(200);

    private readonly HttpClient _http = new(new SocketsHttpHandler { UseProxy = false }) { Timeout = Patience };
    private readonly Process _process;

    public RunningGame(string home)
    {
        Directory.CreateDirectory(Path.Combine(home, "saves"));
        File.WriteAllText(Path.Combine(home, "log.debug"), "");
        var profile = new CommonData();
        profile.miscSetting_v2.mcpDebugServer = EToggleOption.opened;
        profile.miscSetting_v2.langOption = ELangOption.en;
        File.WriteAllBytes(Path.Combine(home, "saves", "common.json"), ProfileFormat.Pack(Encoding.UTF8.GetBytes(RecordJson.Write(profile))));

        Home = home;
        string program = (string)AppContext.GetData("Tarnhold.Program")!;
        _process = Process.Start(new ProcessStartInfo("dotnet", [program, "--home", home]))!;
    }

    public string Home { get; }
    public string Log => Path.Combine(Home, "logs", "tarnhold.log");

    public async Task<string> Ask(string question)
    {
        _http.BaseAddress ??= await FindAddress();
        return await _http.GetStringAsync(question);
    }

    /// <summary>Asks again and again until the answer is the one that is wanted.</summary>
    public async Task<string> Until(string question, Func<string, bool> isWanted)
    {
        var clock = Stopwatch.StartNew();
        while (true)
        {
            string answer = await Ask(question);
            if (isWanted(answer))
                return answer;
            if (clock.Elapsed > Patience)
                throw new TimeoutException($"/{question} still answers: {answer}");
            await Task.Delay(Pause);
        }
    }

    public async Task<bool> IsShown(UDocUIEnum screen) => await Ask($"inspect?path=UDocUIManager/_screens/{screen}/IsShown") == "(Boolean) True";

    public Task UntilShown(UDocUIEnum screen) => Until($"inspect?path=UDocUIManager/_screens/{screen}/IsShown", static answer => answer == "(Boolean) True");

    /// <summary>Clicks as players do: again, if nothing has come of it after some seconds. Something may have lain above the element.</summary>
    public async Task Click(string query, UDocUIEnum leadsTo)
    {
        var clock = Stopwatch.StartNew();
        while (!await IsShown(leadsTo))
        {
            if (clock.Elapsed > Patience)
                throw new TimeoutException($"A click on {query} does not lead to {leadsTo}.");

            await Click(query);
            for (var wait = Stopwatch.StartNew(); wait.Elapsed < SecondTry && !await IsShown(leadsTo);)
                await Task.Delay(Pause);
        }
    }

    /// <summary>Clicks with the mouse where an element is seen.</summary>
    /// <param name="query">As <c>selector=gen_PlayButton</c> or <c>text=Play</c>.</param>
    public async Task Click(string query)
    {
        string found = await Until($"ui_query?{query}", static answer => Place().IsMatch(answer));
        GroupCollection place = Place().Match(found).Groups;
        float[] numbers = [.. place.Values.Skip(1).Select(static group => float.Parse(group.Value, CultureInfo.InvariantCulture))];
        await Ask(string.Create(CultureInfo.InvariantCulture, $"mouse_click?x={numbers[0] + numbers[2] / 2}&y={numbers[1] + numbers[3] / 2}"));
    }

    /// <summary>What the window shows, as a JPEG.</summary>
    public async Task<byte[]> TakePicture() => Convert.FromBase64String(await Ask("screenshot?width=1280&height=720"));

    /// <summary>Ends the game as the system does, and answers its exit code.</summary>
    public async Task<int> End()
    {
        using Process signal = Process.Start("kill", ["-TERM", $"{_process.Id}"]);
        await _process.WaitForExitAsync().WaitAsync(Patience);
        return _process.ExitCode;
    }

    public void Dispose()
    {
        _http.Dispose();
        if (!_process.HasExited)
            _process.Kill();
        _process.Dispose();
    }

    [GeneratedRegex(@"\((-?\d+),(-?\d+) ([1-9]\d*)x([1-9]\d*)\)")]
    private static partial Regex Place();

    [GeneratedRegex(@"\[GameDebugServer\] Listening on port (\d+)")]
    private static partial Regex PortLine();

    private async Task<Uri> FindAddress()
    {
        for (var clock = Stopwatch.StartNew(); clock.Elapsed < Patience; await Task.Delay(Pause))
        {
            if (_process.HasExited)
                throw new InvalidOperationException($"The game has ended with code {_process.ExitCode}.");
            if (File.Exists(Log) && PortLine().Match(await ReadLog()) is { Success: true } line)
                return new Uri($"http://127.0.0.1:{line.Groups[1].Value}/");
        }

        throw new TimeoutException("The debug server did not start.");
    }

    public async Task<string> ReadLog()
    {
        await using var file = new FileStream(Log, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
        using var reader = new StreamReader(file);
        return await reader.ReadToEndAsync();
    }
}

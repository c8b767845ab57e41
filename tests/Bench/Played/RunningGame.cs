using System.Diagnostics;
using System.Globalization;
using System.Numerics;
using System.Text;
using System.Text.RegularExpressions;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;

namespace Vantrel.Bench.Played;

/// <summary>
/// The built game as a process of its own, with a new home, its debug log and its debug server on. The bench plays it over HTTP alone, as any
/// program could.
/// </summary>
internal sealed partial class RunningGame : IDisposable
{
    private static readonly TimeSpan Timeout = TimeSpan.FromMinutes(2), SecondTry = TimeSpan.FromSeconds(5), Pause = TimeSpan.FromMilliseconds(200);

    /// <summary>Elements below this fraction of the window's height may have to be scrolled to.</summary>
    private const float LowestClick = 0.93f;

    private readonly HttpClient _http = new(new SocketsHttpHandler { UseProxy = false }) { Timeout = Timeout };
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

    /// <summary>Calls a tool of the debug server, and fails if it reports an error.</summary>
    public async Task<string> Order(string tool) =>
        await Ask(tool) is var answer && answer.StartsWith("ok") ? answer : throw new InvalidOperationException($"/{tool} answers: {answer}");

    /// <summary>Repeats a request until the answer meets a condition.</summary>
    public async Task<string> Until(string question, Func<string, bool> isWanted)
    {
        var clock = Stopwatch.StartNew();
        while (true)
        {
            string answer = await Ask(question);
            if (isWanted(answer))
                return answer;
            if (clock.Elapsed > Timeout)
                throw new TimeoutException($"/{question} still answers: {answer}");
            await Task.Delay(Pause);
        }
    }

    /// <summary>Repeats an action until the answer to a request changes.</summary>
    public async Task Repeat(string action, string untilChanged)
    {
        string before = await Ask(untilChanged);
        for (var clock = Stopwatch.StartNew(); await Ask(untilChanged) == before; await Ask(action))
        {
            if (clock.Elapsed > Timeout)
                throw new TimeoutException($"/{action} does not change {before}");
        }
    }

    public async Task<bool> IsShown(UDocUIEnum screen) => await Ask($"inspect?path=UDocUIManager/Screens/{screen}/IsShown") == "(Boolean) True";

    public Task UntilShown(UDocUIEnum screen) => Until($"inspect?path=UDocUIManager/Screens/{screen}/IsShown", static answer => answer == "(Boolean) True");

    /// <summary>Clicks as players do: again, if there is no result after some seconds. Another element may have covered this one.</summary>
    public Task Click(string query, UDocUIEnum leadsTo) => Click(query, () => IsShown(leadsTo), $"{leadsTo}");

    /// <inheritdoc cref="Click(string, UDocUIEnum)"/>
    /// <param name="query">The element to click.</param>
    /// <param name="leadsTo">An element that appears afterwards.</param>
    public Task Click(string query, string leadsTo) => Click(query, async () => Place().IsMatch(await Ask($"ui_query?{leadsTo}")), leadsTo);

    private async Task Click(string query, Func<Task<bool>> isThere, string leadsTo)
    {
        var clock = Stopwatch.StartNew();
        while (!await isThere())
        {
            if (clock.Elapsed > Timeout)
                throw new TimeoutException($"A click on {query} does not lead to {leadsTo}.");

            // On a busy machine, the element may be gone before the next one appears.
            if (Place().IsMatch(await Ask($"ui_query?{query}")))
                await Click(query);
            for (var wait = Stopwatch.StartNew(); wait.Elapsed < SecondTry && !await isThere();)
                await Task.Delay(Pause);
        }
    }

    /// <summary>Clicks on an element with the mouse.</summary>
    /// <param name="query">As <c>selector=gen_PlayButton</c> or <c>text=Play</c>.</param>
    public async Task Click(string query)
    {
        float height = PlaceIn(await Until("ui_tree?depth=1", Place().IsMatch)).Y * 2;
        Vector2 place = await FindResting(query), before = default;
        while (place.Y > height * LowestClick && place != before)
        {
            // Scroll, since the element may be further down in a list. If it does not move, click it where it is.
            await Ask(string.Create(CultureInfo.InvariantCulture, $"mouse_scroll?x={place.X}&y={height / 2}&delta=-1"));
            (before, place) = (place, await FindResting(query));
        }

        await Ask(string.Create(CultureInfo.InvariantCulture, $"mouse_click?x={place.X}&y={place.Y}"));
    }

    /// <summary>The window's content, as a JPEG.</summary>
    public async Task<byte[]> TakePicture() => Convert.FromBase64String(await Ask("screenshot?width=1280&height=720"));

    /// <summary>Position of an element once it has stopped moving: lists scroll smoothly.</summary>
    private async Task<Vector2> FindResting(string query)
    {
        Vector2 before, place = PlaceIn(await Until($"ui_query?{query}", Place().IsMatch));
        do
        {
            await Task.Delay(Pause);
            (before, place) = (place, PlaceIn(await Until($"ui_query?{query}", Place().IsMatch)));
        }
        while (place != before);
        return place;
    }

    /// <summary>The middle of the first visible element.</summary>
    private static Vector2 PlaceIn(string answer)
    {
        float[] numbers = [.. Place().Match(answer).Groups.Values.Skip(1).Select(static group => float.Parse(group.Value, CultureInfo.InvariantCulture))];
        return new Vector2(numbers[0] + numbers[2] / 2, numbers[1] + numbers[3] / 2);
    }

    public Task Ended() => _process.WaitForExitAsync();

    /// <summary>Ends the game with the signal of a shutdown, and returns its exit code.</summary>
    public async Task<int> End()
    {
        using Process signal = Process.Start("kill", ["-TERM", $"{_process.Id}"]);
        await _process.WaitForExitAsync().WaitAsync(Timeout);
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

    public async Task<Uri> FindAddress()
    {
        for (var clock = Stopwatch.StartNew(); clock.Elapsed < Timeout; await Task.Delay(Pause))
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

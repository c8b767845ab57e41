/*
 * Times the waits a player has from process start to battle. Run acts as the parent: it starts
 * this bench again in two processes, cold and then warm, on one shared home. In such a process,
 * Play opens the window and runs its loop, while TakeRoad moves through the screens by raising
 * clicks and reports the times. Wait and Seen end only when a result is drawn, and closing the
 * window ends the loop.
 */
using System.Diagnostics;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Battles;

/// <summary>The player's waiting times in a real window: for the start screen, for the garage and for the battle.</summary>
internal sealed class StartBench : Benchmark
{
    /// <summary>Option that makes a process of this program run the game. Its value names the kind of start: <c>cold</c> or <c>warm</c>.</summary>
    private const string Part = "--as";

    public override string Name => "start";
    public override string Summary => "the waits for start screen (cold: with an empty home), garage and battle (--undrawn: with a driver that draws nothing)";

    public override void Run(Options options)
    {
        // Present only in the processes started below, which play the game instead of starting
        // more processes.
        if (options.Text(Part) is { } part)
        {
            Play(part);
            return;
        }

        // Skips only if both variables are unset or empty. One display of either kind is enough.
        if (OperatingSystem.IsLinux() && Environment.GetEnvironmentVariable("DISPLAY") is null or "" && Environment.GetEnvironmentVariable("WAYLAND_DISPLAY") is null or "")
        {
            Console.WriteLine("Skipped 'start': it opens a window, and there is no display. 'xvfb-run' before the command gives it one.");
            return;
        }

        // Only a new process shows the cost of a start.
        string home = Path.Combine(GamePaths.User, $"start-{Guid.NewGuid():n}");
        // The order matters: the new name gives the cold start an empty home, and the warm start
        // finds what the cold one left there.
        foreach (string start in (string[])["cold", "warm"])
            OwnProcess.Run(isDrawn: !options.Has("--undrawn"), Name, Part, start, "--home", home);
    }

    private static void Play(string start)
    {
        GameStart.Begin();
        UiToolkit.Start(() => new GameTheme());
        using var window = new GameWindow(new DisplayOptions("Tarnhold: start"));
        GameStart.Boot();
        // Runs up to its first wait and returns. The rest needs the window's loop, so the task
        // must not be awaited before Run.
        Task road = TakeRoad(start, window);
        window.Run();
        // Passes on an exception from the road, which would otherwise be lost once the window has
        // closed.
        road.GetAwaiter().GetResult();
    }

    private static async Task TakeRoad(string start, GameWindow window)
    {
        try
        {
            await Seen(() => GameRoot.IsValid && BattleSteps.IsShown(UDocUIEnum.LOGIN_PANEL));
            // Measured from the start of the process, so the time before Run, such as loading the
            // runtime, counts as well.
            TimeSpan age = DateTime.UtcNow - Process.GetCurrentProcess().StartTime.ToUniversalTime();
            // The minimum boot time is taken off, so the figure is not the full wait by the clock.
            double screen = age.TotalSeconds - GamePreLoadRoot.MinBootSeconds;
            new BenchMetrics("start").Add(start, screen, "s");

            LoginPanel_ViewBinding login = PlayerHands.OpenView<LoginPanel_ViewBinding>();
            double content = await Wait(login.OfflineLoginButton, () => AbstractStartUp.IsRuntimeLoaded);
            double garage = await Wait(login.PlayButton,
                () => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL) && GarageManager.Instance.GetVehicle() is { IsLoaded: true });

            GameModeManager.Instance.StartGameMode(new CaptureZoneGameMode());
            await Seen(() => BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG));
            double battle = await Wait(PlayerHands.OpenView<BattleConfig_ViewBinding>().ConfirmButton,
                () => BattleSteps.IsShown(UDocUIEnum.CAPTURE_ZONE_PANEL) && !AssetBundleManager.IsLoadingScene);
            // A cold run walks the same road to its end, but reports only the start screen.
            if (start == "cold")
                return;

            var metrics = new BenchMetrics("start");
            metrics.Add("content", content, "s");
            metrics.Add("garage", garage, "s");
            // The whole way from process start to garage, without the battle.
            metrics.Add("way", screen + content + garage, "s");
            metrics.Add("battle", battle, "s");
        }
        finally
        {
            // Also runs after a failure or timeout. Without it, window.Run in Play would not
            // return and the process would hang.
            window.Close();
        }
    }

    /// <summary>Seconds from a click until its result is on the screen.</summary>
    private static async Task<double> Wait(Control button, Func<bool> isThere)
    {
        var clock = Stopwatch.StartNew();
        // The clock already runs, so work that the click handler does at once is part of the wait.
        button.RaiseEvent(new RoutedEventArgs(Button.ClickEvent));
        await Seen(isThere);
        return clock.Elapsed.TotalSeconds;
    }

    private static async Task Seen(Func<bool> isThere)
    {
        using var patience = new CancellationTokenSource(TimeSpan.FromMinutes(2));
        await Frame.Until(isThere, patience.Token);
        // The condition can hold before the picture shows it, so the wait also includes the
        // drawing.
        await Frame.Drawn();
    }
}

/*
 * Measures what the debug server and the log overlay cost, in three parts that share one headless
 * game. First comes the idle work per frame, then the time of HTTP requests answered while the
 * game steps, and last the refresh of the entity tab in a battle. The order matters: the server
 * must be enabled before it is asked, and the battle starts only after the first two parts, so
 * that it does not weigh on them.
 */
using System.Diagnostics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.DebugServer;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.DevTools;

/// <summary>Measures the cost of the developer tools for the running game.</summary>
internal sealed class DevToolsBench : Benchmark
{
    /// <summary>
    /// The idle loop needs a million frames because one of them is too short to time alone.
    /// </summary>
    private const int BotsOnEachSide = 15, IdleFrames = 1_000_000, WarmUp = 10, Requests = 100, Refreshes = 200;
    private const float FrameSeconds = 1f / 60;

    public override string Name => "devtools";
    public override string Summary => "the debug server at rest and asked, and the entity tab in a battle of 30";

    public override void Run(Options options)
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        RuntimeDebugServer.SetEnabled(true);
        GameLogOverlayCtrl.SetDebugLog(true);
        game.Run(1);

        var metrics = new BenchMetrics(Name);
        MeasureIdle(metrics);
        MeasureRequests(game, metrics);
        // The high score limit keeps the battle from ending by points while the tab is measured.
        BattleSteps.Choose("capturezone", ("FriendTankNum", BotsOnEachSide), ("EnemyTankNum", BotsOnEachSide), ("ScoreToEnd", 100_000));
        game.Fight(new CaptureZoneGameMode());
        MeasureEntityTab(game, metrics);
    }

    /// <summary>Measures everything that the listening server and the closed overlay do in a frame.</summary>
    private static void MeasureIdle(BenchMetrics metrics)
    {
        // The overlay's components are found once, beforehand, so that the search is not part of
        // the measured frames. Single throws unless exactly one entity carries the overlay.
        IUpdatable[] overlay = [.. GameWorldRunner.World!.Entities.Values.Single(static entity => entity.Components.OfType<GameLogOverlayCtrl>().Any()).Components.OfType<IUpdatable>()];
        // A tenth of the frames as warm-up, so that compiling the code is left out of both
        // figures.
        Frames(IdleFrames / 10);
        long before = GC.GetAllocatedBytesForCurrentThread();
        var clock = Stopwatch.StartNew();
        Frames(IdleFrames);
        metrics.Add("idle.frame", clock.Elapsed.TotalMilliseconds / IdleFrames, "ms");
        metrics.Add("idle.alloc", (GC.GetAllocatedBytesForCurrentThread() - before) / (double)IdleFrames, "B");

        // Calls just these parts and no whole game step, whose cost would hide theirs.
        void Frames(int count)
        {
            for (int i = 0; i < count; i++)
            {
                RuntimePauseHandler.Tick();
                GameDebugServer.Pump();
                foreach (IUpdatable part in overlay)
                    part.Update(FrameSeconds);
            }
        }
    }

    /// <summary>Sends one request after another at 60 frames a second. The first ones compile the code that answers them.</summary>
    private static void MeasureRequests(HeadlessGame game, BenchMetrics metrics)
    {
        using var client = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        var times = new List<double>();
        // Runs on this thread up to its first wait. The loop below then keeps the game stepping
        // while the requests are under way.
        Task asking = Ask();
        for (var clock = Stopwatch.StartNew(); !asking.IsCompleted; clock.Restart())
        {
            game.Host.StepFrame(FrameSeconds);
            // Waits out the rest of the frame of 1/60 s, or less if the requests finish. After a
            // frame of 10 ms that is about 6.7 ms; a frame that took too long gives 0 and no wait.
            asking.Wait(TimeSpan.FromSeconds(Math.Max(0, FrameSeconds - clock.Elapsed.TotalSeconds)));
        }

        // Throws the exception of a request that failed during the last frame, when no Wait was
        // there to see it.
        asking.GetAwaiter().GetResult();
        metrics.AddSpread("request", times, "ms");

        async Task Ask()
        {
            // Starts at -10, so ten requests go unrecorded and exactly 100 are kept.
            for (int i = -WarmUp; i < Requests; i++)
            {
                long start = Stopwatch.GetTimestamp();
                // The next request does not depend on the game's thread, which is busy stepping or
                // waiting. The list of times is read only after this task has ended.
                await client.GetStringAsync($"http://127.0.0.1:{GameDebugServer.Port}/inspect?path=CommonDataManager").ConfigureAwait(false);
                if (i >= 0)
                    times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            }
        }
    }

    /// <summary>Measures the entity tab, with the player's tank and one of its components selected.</summary>
    private static void MeasureEntityTab(HeadlessGame game, BenchMetrics metrics)
    {
        GameLogOverlay_ViewBinding view = game.View<GameLogOverlay_ViewBinding>();
        Part<GameLogOverlayComponent>().OpenPanel();
        game.Run(0.1f);
        Click(view.EntityTabButton);
        // The search for the id brings the player's tank to the first row, which is clicked next.
        view.EntitySearchField.Value = $"{BattleSteps.Player.Vehicle!.Entity!.Id}";
        game.Run(0.1f);
        Click(FirstRow(view.EntityListView));
        Click(FirstRow(view.EntityComponentTree));
        // With the search cleared, each refresh has to deal with the whole list again.
        view.EntitySearchField.Value = "";
        game.Run(1);

        GameLogEntityComponent tab = Part<GameLogEntityComponent>();
        var times = new List<double>();
        // The frame stepped after each refresh lets the battle change but stays outside the
        // measured time.
        for (int i = 0; i < Refreshes; i++)
        {
            long start = Stopwatch.GetTimestamp();
            tab.RefreshEntityList();
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            game.Host.StepFrame(FrameSeconds);
        }

        metrics.AddSpread("entity.refresh", times, "ms");

        // Click the element directly: in battle, moving the mouse would aim.
        void Click(Control element)
        {
            game.Ui().Input.Click(element);
            game.Run(0.1f);
        }

        // The row must already have been built, which is why the game runs a little before each
        // click.
        static Control FirstRow(VirtualizedList list) => (Control)((ContentControl)list.ContainerFromIndex(0)!).Content!;
        // Throws unless the world holds exactly one component of this type.
        static T Part<T>() => GameWorldRunner.World!.Entities.Values.SelectMany(static entity => entity.Components).OfType<T>().Single();
    }
}

/*
 * Measures what the replay recorder adds to a frame. Run disables the recorder and its camera
 * hook, so the engine does not tick them, and makes the calls by hand. RecorderSteps does the part
 * of each physics step inside StepFrame and sums its time in Spent, and Run adds the time of
 * EndFrame after the frame. Each sample is the sum of both.
 */
using System.Diagnostics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Bench.Battles;

/// <summary>
/// Measures the cost of recording a large battle on the main thread. This bench calls the recorder's ticks itself and measures only them, since a
/// whole frame takes a hundred times longer.
/// </summary>
internal sealed class ReplayRecordBench : Benchmark
{
    private const int BotsOnEachSide = 15;
    private const float FrameSeconds = 1f / 60;

    public override string Name => "replay.record";
    public override string Summary => "2 x 15 bots without a window, recorded: what that adds to a frame; --seconds 120";

    public override void Run(Options options)
    {
        using HeadlessGame game = HeadlessGame.Start(seed: 1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        BattleSteps.Choose("capturezone", ("FriendTankNum", BotsOnEachSide), ("EnemyTankNum", BotsOnEachSide), ("ScoreToEnd", 100_000));
        game.Fight(new CaptureZoneGameMode());
        BattleSteps.Player.Vehicle!.basePawn!.GodModeBuffCounter++;
        ReplayRecordManager recorder = ReplayRecordManager.Instance;
        recorder.Object.Get<ReplayCameraHook>()!.Enabled = false;
        // From here on, TickStep and EndFrame run only through this bench. Left enabled, the
        // recorder could do its work twice.
        recorder.Enabled = false;
        RecorderSteps steps = game.Host.AddService(new RecorderSteps());

        var frames = new List<double>();
        for (double seconds = options.Number("--seconds", 120); seconds > 0; seconds -= FrameSeconds)
        {
            // Spent adds up over the physics steps of one frame, however many there are, so it
            // starts from zero each time.
            steps.Spent = 0;
            game.Host.StepFrame(FrameSeconds);
            long start = Stopwatch.GetTimestamp();
            recorder.EndFrame();
            frames.Add(steps.Spent + Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            // The wait for the queue lies outside both timed spans, and keeps unwritten data from
            // piling up.
            SpinWait.SpinUntil(() => recorder.PendingCount < 1000);
        }

        new BenchMetrics(Name).AddSpread("frame", frames, "ms");
    }

    private sealed class RecorderSteps : SceneService
    {
        public double Spent { get; set; }

        protected override void OnStepBegin(float step)
        {
            // Disable the trackers of vehicles that have just arrived: only this bench may call their ticks.
            foreach (IReplayVehicleTracker tracker in ReplayRecordManager.Instance.Trackers)
                ((GameComponent)tracker).SetEnabled(false);

            // The clock starts after the loop that disables trackers, since that loop belongs to
            // the bench and not to recording.
            long start = Stopwatch.GetTimestamp();
            foreach (IReplayVehicleTracker tracker in ReplayRecordManager.Instance.Trackers)
                ((IFixedUpdatable)tracker).FixedUpdate(step);
            // Keeps the order of a step: the trackers first, then the recorder.
            ReplayRecordManager.Instance.TickStep(step);
            Spent += Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }
    }
}

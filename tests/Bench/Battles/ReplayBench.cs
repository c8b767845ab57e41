/*
 * Records a long battle and plays it back, to measure file size, load time, jump time and position
 * error. Record steps the battle and stores in _ways where the interpolated tanks near a camera
 * were. After the return to the garage, Run loads the file once on its own for timing, then starts
 * playback, jumps to the start of the compared period and lets Compare hold the replayed positions
 * against _ways. Random jumps come last. Battle and replay share one game, held in _game.
 */
using System.Diagnostics;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Battles;

/// <summary>Records a large battle, and measures how exactly and how fast its replay shows it.</summary>
internal sealed class ReplayBench : Benchmark
{
    private const int BotsOnEachSide = 15, Jumps = 20;
    private const float FrameSeconds = 1f / 60;

    /// <summary>Period in milliseconds, from the first contact on, in which positions in the battle and in its replay are compared.</summary>
    private const uint CompareFrom = 60_000, CompareTo = 90_000;

    /// <summary>Metres around a camera in which all tanks are interpolated. Elsewhere, they may move from step to step.</summary>
    private const float InSight = 55;

    /// <summary>
    /// Samples of each unit by its index, in rising order of the recorder's clock. Compare relies
    /// on this order and looks units up by the same index.
    /// </summary>
    private readonly Dictionary<int, List<(double Ms, Vector3 Place)>> _ways = [];
    private HeadlessGame _game = null!;

    public override string Name => "replay";
    public override string Summary => "a recorded battle of 2 x 15 bots without a window: how long its replay loads and jumps, and how far vehicles are off; --minutes 20";

    public override void Run(Options options)
    {
        using HeadlessGame game = _game = HeadlessGame.Start(seed: 1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        BattleSteps.Choose("capturezone", ("FriendTankNum", BotsOnEachSide), ("EnemyTankNum", BotsOnEachSide), ("ScoreToEnd", 100_000));
        game.Fight(new CaptureZoneGameMode());
        // The player does not act in this battle, so invulnerability keeps the vehicle alive for
        // the whole recording.
        BattleSteps.Player.Vehicle!.basePawn!.GodModeBuffCounter++;
        Record(options.Number("--minutes", 20) * 60_000);
        GameModeManager.Instance.ExitGameMode();
        game.GoOnToGarage();

        var metrics = new BenchMetrics(Name);
        FileInfo file = ReplayRecordManager.GetReplayFiles()[0];
        metrics.Add("file", file.Length / 1e6, "MB");
        var clock = Stopwatch.StartNew();
        // A separate stream is loaded only for the timing and cleared before the playback mode
        // opens the file itself.
        var stream = new ReplayPlaybackStream();
        stream.Load(file.FullName);
        metrics.Add("load", clock.Elapsed.TotalSeconds, "s");
        stream.Clear();

        var replay = new ReplayPlaybackGameMode(file.FullName);
        GameModeManager.Instance.StartGameMode(replay);
        game.RunUntil(() => replay.GetFreeCamera() is not null, atMostSeconds: 60);
        // Playback counts in seconds and the recorder in milliseconds, so 60_000 becomes 60.
        JumpTo(replay, (int)CompareFrom / 1000);
        Compare(replay, metrics);

        var jumps = new List<double>();
        for (int i = 0; i < Jumps; i++)
            jumps.Add(JumpTo(replay, Rand.Game.Range(1, (int)replay.GetTotalTick())));
        // With 20 jumps, index 10 is the upper of the two middle values.
        metrics.Add("seek.median", jumps.Order().ElementAt(Jumps / 2), "s");
        metrics.Add("seek.max", jumps.Max(), "s");
    }

    /// <summary>Moves the camera to the first bot, and returns the tanks near it whose positions are interpolated between physics steps.</summary>
    private static IEnumerable<BaseInitSystem> Drawn(Transform camera)
    {
        List<BaseInitSystem> units = Scene.Collect<BaseInitSystem>();
        // Keeps living vehicles whose bodies are interpolated at this moment. Others may move in
        // steps, which would count as replay error.
        units.RemoveAll(static unit => unit is not VehicleInitSystem { IsAlive: true } || unit.GetRigidbody()!.Interpolation != Interpolation.Interpolate);
        // Without a bot the camera stays where it was. The move happens at the call, while the
        // distance filter below runs when the caller enumerates.
        if (units.Find(static unit => !unit.IsLocalPlayer()) is { } bot)
            camera.Position = bot.GetPosition();
        return units.Where(unit => Vector3.Distance(unit.GetPosition(), camera.Position) < InSight);
    }

    private void Record(double ms)
    {
        ReplayRecordManager recorder = ReplayRecordManager.Instance;
        Transform camera = Scene.Create("Camera").Add<Camera>().Transform;
        while (recorder.ClockMs < ms)
        {
            // Frames run faster than real time here, so after each one the loop waits until fewer
            // than 1000 recorded items are pending.
            _game.Host.StepFrame(FrameSeconds);
            SpinWait.SpinUntil(() => recorder.PendingCount < 1000);
            // The recording goes on for its full length, but only the 30 seconds between the
            // bounds are sampled.
            if (recorder.ClockMs is < CompareFrom or > CompareTo)
                continue;

            foreach (BaseInitSystem unit in Drawn(camera))
            {
                if (!_ways.TryGetValue((int)unit.GetIndex(), out List<(double, Vector3)>? way))
                    _ways.Add((int)unit.GetIndex(), way = []);
                way.Add((recorder.ClockMs, unit.GetRigidbody()!.Transform.Position));
            }
        }
    }

    private void Compare(ReplayPlaybackGameMode replay, BenchMetrics metrics)
    {
        var errors = new List<double>();
        // JumpTo leaves the replay at speed 0, so it must be set to 1 here, or the loop would not
        // reach its end.
        for (replay.ChangeReplaySpeed(1, isClamp: true); replay.GetCurrentTick() * 1000 < CompareTo; _game.Host.StepFrame(FrameSeconds))
        {
            double now = replay.GetCurrentTick() * 1000.0;
            foreach ((int id, BaseInitSystem unit) in replay.Vehicles.Vehicles)
            {
                if (!_ways.TryGetValue(id, out List<(double Ms, Vector3 Place)>? way))
                    continue;

                // The first sample later than the replay's time. The replay's frames need not fall
                // on the recorded moments, so a position between two samples is needed.
                int next = way.FindIndex(sample => sample.Ms > now);
                // Index 0 or -1 means there is no sample on one side. A gap above 40 ms, more than
                // two frames, means the tank was out of sight in between, and a straight line
                // across it would be a guess.
                if (next < 1 || way[next].Ms - way[next - 1].Ms > 40)
                    continue;

                // Samples at 60_000 and 60_016 ms with the replay at 60_004 ms give 4 / 16 = 0.25,
                // a quarter of the way.
                float share = (float)((now - way[next - 1].Ms) / (way[next].Ms - way[next - 1].Ms));
                errors.Add(Vector3.Distance(unit.GetRigidbody()!.Transform.Position, Vector3.Lerp(way[next - 1].Place, way[next].Place, share)));
            }
        }

        metrics.Add("pose.count", errors.Count, "");
        metrics.AddSpread("pose.error", errors, "m");
    }

    /// <returns>The seconds until every vehicle has reached its position.</returns>
    private double JumpTo(ReplayPlaybackGameMode replay, int second)
    {
        var clock = Stopwatch.StartNew();
        // At speed 0 the frames stepped while loading do not play the replay onward from the
        // target.
        replay.ChangeReplaySpeed(0, isClamp: false);
        replay.AsyncJumpToTick(second);
        // At least one frame runs before IsLoading is read, so a jump that starts its loading in a
        // frame is not taken as finished.
        do
            _game.Host.StepFrame(FrameSeconds);
        while (replay.Vehicles.IsLoading);
        return clock.Elapsed.TotalSeconds;
    }
}

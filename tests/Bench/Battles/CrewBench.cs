/*
 * Measures two costs of crew avatars in a headless game: the slowest frame while three avatars
 * appear for the first time, and the animation time of a frame with 30 commanders in their
 * hatches. Run spawns idle tanks, then adds two services that bracket the others: Stopwatches
 * takes a timestamp at the start of a phase, and PoseEnd, at the far end of the order, appends the
 * elapsed milliseconds to the lists that Stopwatches holds. Run clears each list where its warm-up
 * ends.
 */
using System.Diagnostics;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Battles;

internal sealed class CrewBench : Benchmark
{
    private const int Commanders = 30, WarmFrames = 1500, Frames = 1000;
    private const float Frame = 1f / 60;

    private static readonly string[] People = ["falk", "orlov", "reed"];

    public override string Name => "crew";
    public override string Summary => "the first load of an avatar, and 30 commanders posing in their hatches";

    public override void Run(Options options)
    {
        var metrics = new BenchMetrics(Name);
        using HeadlessGame game = HeadlessGame.Start(seed: 1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 120);
        Scene.Create("Ground").Add<BoxCollider>(static box => box.Size = new Vector3(2000, 0.1f, 2000)).Object.Layer = SceneLayers.TerrainLayer;
        VehicleInfo info = VehicleInfoManager.Instance.GetVehicleInfoByGuid("t34_85", checkKey: true)!;
        VehicleInitSystem[] tanks =
            [.. Enumerable.Range(0, Commanders).Select(i => CreateVehicleUtility.CreateTankBot(info, new Vector3(i * 15, 0.4f, 0), Quaternion.Identity, TeamManager.Team.blue, isIdle: true))];
        game.RunUntil(() => tanks.All(static tank => tank.IsLoaded), atMostSeconds: 60);

        Stopwatches watches = game.Host.AddService(new Stopwatches());
        game.Host.AddService(new PoseEnd(watches));
        game.Run(2);
        // Drops the frames that ran while the services settled, so that the maximum below covers
        // avatar loads only.
        watches.Loads.Clear();
        // The first three tanks each bring a new avatar. Later ones repeat them: tank 3 takes
        // index 3 % 3 = 0, "falk" again.
        foreach ((VehicleInitSystem tank, int number) in tanks.Select(static (tank, number) => (tank, number)))
        {
            tank.commanderCrewData.Set(new CrewData { vrmCharacterGuid = People[number % People.Length] });
            game.RunUntil(() =>
            {
                // A headless frame waits for background work, which a player's frame does not. So the work gets its time before the frame.
                if (number < People.Length)
                    SpinWait.SpinUntil(static () => false, millisecondsTimeout: 400);
                return tank.Entity!.Get<VehicleCrewAttachment>()!.IsCharacterVisible();
            }, atMostSeconds: 10);
            // Taken once the third avatar is visible, before the tanks with repeated avatars add
            // their frames.
            if (number == People.Length - 1)
                metrics.Add("load.frame.max", watches.Loads.Max(), "ms");
        }

        for (int frame = 0; frame < WarmFrames + Frames; frame++)
        {
            // Poses collected during the first 1500 frames are dropped, so the spread covers the
            // last 1000.
            if (frame == WarmFrames)
                watches.Poses.Clear();
            game.Host.StepFrame(Frame);
        }

        metrics.AddSpread("pose", watches.Poses, "ms");
    }

    /// <summary>Runs before all other services.</summary>
    private sealed class Stopwatches : SceneService
    {
        public List<double> Loads { get; } = [];
        public List<double> Poses { get; } = [];
        public long FrameStart { get; private set; }
        public long PoseStart { get; private set; }

        public override int Order => int.MinValue;

        protected override void OnEvents() => FrameStart = Stopwatch.GetTimestamp();
        protected override void OnAnimate(float dt) => PoseStart = Stopwatch.GetTimestamp();
    }

    /// <summary>Runs after all other services.</summary>
    private sealed class PoseEnd(Stopwatches watches) : SceneService
    {
        public override int Order => int.MaxValue;

        protected override void OnAnimate(float dt) => watches.Poses.Add(Stopwatch.GetElapsedTime(watches.PoseStart).TotalMilliseconds);
        /// <summary>
        /// Spans the frame from the event phase to the end of rendering, so the wait between frames
        /// in Run does not count.
        /// </summary>
        protected override void OnRender() => watches.Loads.Add(Stopwatch.GetElapsedTime(watches.FrameStart).TotalMilliseconds);
    }
}

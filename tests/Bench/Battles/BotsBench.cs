using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Bench.Battles;

/// <summary>Lets bots fight many battles for capture zones, and counts how often they drive into deep water or in circles.</summary>
internal sealed class BotsBench : Benchmark
{
    private const int StepsPerLook = 12;
    private const float Look = StepsPerLook * SceneHost.PhysicsStep, BattleTimeout = 20 * 60;

    /// <summary>Depth of deep water in metres, and the time for a full circle in seconds.</summary>
    private const float DeepWater = 1, LoopTime = 20;

    public override string Name => "bots";
    public override string Summary => "50 battles of 5 against 5 on River Valley: tanks in deep water, hulls that turn full circle; --battles, --seed, --tell";

    public override void Run(Options options)
    {
        int battles = (int)options.Number("--battles", 50), first = (int)options.Number("--seed", 1);
        (int Dips, int Loops)[] played = [.. Enumerable.Range(first, battles).Select(seed => Play(seed, options.Has("--tell")))];
        var metrics = new BenchMetrics(Name);
        metrics.Add("deep_water", played.Sum(static battle => battle.Dips), "");
        metrics.Add("loops", played.Sum(static battle => battle.Loops) / (double)battles, "1/battle");
    }

    private static (int Dips, int Loops) Play(int seed, bool tells)
    {
        using HeadlessGame game = HeadlessGame.Start((ulong)seed);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        BattleSteps.Choose("capturezone", ("FriendTankNum", 5), ("EnemyTankNum", 5));
        game.OpenForm(new CaptureZoneGameMode());
        game.Confirm();

        Watch[] watches = [.. BattleSteps.Players.Where(static player => !player.IsLocalPlayer()).Select(static bot => new Watch(bot))];
        for (float time = 0; !GameModeManager.Instance.IsBattleResulted && time < BattleTimeout; time += Look)
        {
            foreach (Watch watch in watches)
            {
                if (watch.Follow() is { } trouble && tells)
                    Console.Error.WriteLine($"seed {seed}, {time:0} s: {trouble}");
            }

            // One frame for each physics step is enough, since nobody watches.
            for (int i = 0; i < StepsPerLook; i++)
                game.Host.StepFrame(SceneHost.PhysicsStep);
        }

        return (watches.Sum(static watch => watch.Dips), watches.Sum(static watch => watch.Loops));
    }

    private sealed class Watch(AbstractBattlePlayer bot)
    {
        /// <summary>The latest headings in degrees, which go on counting beyond 360, and what the bot was doing at each.</summary>
        private readonly List<(float Heading, string Doing)> _past = [];
        private bool _isWet;

        public int Dips { get; private set; }
        public int Loops { get; private set; }

        /// <summary>Checks the bot's driving once. Returns a description of a problem that has just occurred, or null.</summary>
        public string? Follow()
        {
            if (!bot.IsAlive || bot.Vehicle is not VehicleInitSystem { basePawn.Controller: VehicleBotController driver } tank)
            {
                _past.Clear();
                return null;
            }

            float heading = Turn.Angles(tank.GetRotation()).Y;
            _past.Add((_past.Count == 0 ? heading : _past[^1].Heading + Turn.Delta(_past[^1].Heading, heading), $"{tank.GetPosition():0} {driver.GetDebugLabel()}"));
            if (_past.Count > LoopTime / Look)
                _past.RemoveAt(0);

            bool wasWet = _isWet;
            _isWet = !tank.HasWayPointType(ESpaceType.OnWater) && NavMeshGraph.Instance!.WaterLevel - tank.GetPosition().Y > DeepWater;
            if (_isWet && !wasWet)
            {
                Dips++;
                return Tell("is in deep water");
            }

            if (!_past.Exists(then => MathF.Abs(then.Heading - _past[^1].Heading) >= 360))
                return null;

            Loops++;
            string loop = Tell("has turned full circle");
            _past.Clear();
            return loop;
        }

        private string Tell(string what) =>
            $"{bot.GetVehicleName()} {what}" + string.Concat(_past.Where(static (_, i) => i % 3 == 0).Select(static then => $"\n    {then.Heading:0}° {then.Doing}"));
    }
}

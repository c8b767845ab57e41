/*
 * Measures two weapon costs in a headless game: the time of the steps that move a sky full of
 * projectiles, and the memory that one piercing hit allocates. Both benchmarks get their world
 * from the static helper class, which has to open the game and start a mode before it can park
 * vehicles, and needs a parked vehicle as the owner of each shot. Both repeat their work, drop the
 * early repetitions as warm-up, and print what is left through BenchMetrics.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.Utils;
using Vantrel.Engine;

namespace Vantrel.Bench.Battles;

/// <summary>A sky full of missiles and proximity shells above parked tanks.</summary>
internal sealed class ProjectilesBench : Benchmark
{
    /// <summary>
    /// Only the later half of the rounds counts: rounds 6 to 11 give six steps each, so 36 samples.
    /// </summary>
    private const int Missiles = 200, Shells = 1000, Rounds = 12;

    public override string Name => "projectiles";
    public override string Summary => "A move of 200 guided missiles and 1,000 proximity shells among 30 vehicles";

    public override void Run(Options options)
    {
        using HeadlessGame game = Range.Open();
        // Integer division makes a grid of six columns and five rows, 60 apart: tank 13 stands at
        // x = 60, z = 120. The teams alternate, 15 tanks each.
        VehicleInitSystem[] tanks = [.. Enumerable.Range(0, 30).Select(i => Range.Park(game, isRed: i % 2 == 0, new Vector3(i % 6 * 60, 0, i / 6 * 60)))];
        // One data object serves all launches of its kind.
        var missile = new ATGMBullet { velocity = 200, acceleration = 200, gravityDamper = 0, isAutoGuided = true, isOverrideLifeTime = true, overrideLifetime = 3 };
        var shell = new VTExplosionBullet { velocity = 200, vtRange = 5, isOverrideLifeTime = true, overrideLifetime = 3 };
        var moves = new List<double>();
        var times = new FrameTimes(game);
        int least = int.MaxValue;
        for (int round = 0; round < Rounds; round++)
        {
            // All start at one point above the middle of the grid, which spans 300 by 240. The yaw
            // grows by 7 with each launch, so they fan out in all directions.
            for (int i = 0; i < Missiles + Shells; i++)
                Range.Launch(tanks[i % tanks.Length], i < Missiles ? missile : shell, new Vector3(150, 150, 120), Turn.Euler(-10, i * 7, 0));

            // Projectiles move only in some steps. The cost of a move is the time of such a step minus that of a usual one. The first rounds only
            // compile the code.
            times.Run(seconds: 0.96);
            // Slowest first: the six at the front are taken as the steps with a move, and the
            // middle one as the usual step that is subtracted.
            double[] steps = [.. times.Steps.OrderDescending()];
            if (round >= Rounds / 2)
                moves.AddRange(steps.Take(6).Select(step => step - steps[steps.Length / 2]));
            // The lowest count over all rounds, taken right after the timed part. A low figure
            // shows that the timings had fewer projectiles to move than were launched.
            least = Math.Min(least, BulletManager.Instance.GetBulletComponents().Count);
            // Together with the timed 0.96 s this passes the lifetime of 3, so that old
            // projectiles do not add to the next round.
            game.Run(3);
        }

        var metrics = new BenchMetrics(Name);
        metrics.Add("live", least, "");
        metrics.AddSpread("step", moves, "ms");
    }
}

/// <summary>Measures the allocations of one piercing hit.</summary>
internal sealed class HitBench : Benchmark
{
    /// <summary>
    /// The 20 warm-up hits leave 40 samples.
    /// </summary>
    private const int Hits = 60, WarmUp = 20;

    public override string Name => "hit";
    public override string Summary => "Memory taken by one piercing hit with spall, under module rules";

    public override void Run(Options options)
    {
        using HeadlessGame game = Range.Open();

        // Two bots: the player's HUD would allocate a line for every module.
        VehicleInitSystem shooter = Range.Park(game, isRed: true, new Vector3(100, 0, 100)), target = Range.Park(game, isRed: false, Vector3.Zero);
        // The shell comes from the target's own ammunition, and First throws if that has no
        // piercing kind.
        BulletData shell = target.vehicleTextData!.TFParameter.bulletData.OfType<PenetrateBullet>().First();
        var bytes = new List<double>();
        int splinters = 0;
        shooter.vehicleComponents.mainTankFire!.OnDamagedInternalModule.AddListener(info => splinters += info.shellPoints.Count);

        // No module may break: a fire or a wreck would be measured as well.
        foreach (InternalModule module in target.ModuleManager!.InternalModules)
            module.RefreshHitPoint(100_000_000);

        for (int i = 0; i < Hits; i++)
        {
            // The same stretch of game without a shot. Its allocations are subtracted below, which
            // leaves those of the hit.
            double idle = Allocated(() => game.Run(0.4f));
            double taken = Allocated(() =>
            {
                // The shot starts 6 units beside the target at the origin. The shooter stands far
                // off and only lends its identity and gun.
                Range.Launch(shooter, shell, new Vector3(6, 1.5f, 0.5f), Turn.Euler(0, -90, 0));
                game.Run(0.4f);
            });
            if (i >= WarmUp)
                bytes.Add(taken - idle);
        }

        var metrics = new BenchMetrics(Name);
        // Warm-up hits are in the sum too, so it is divided by all 60. The division is between
        // integers: 630 splinters give 10.
        metrics.Add("splinters", splinters / Hits, "");
        // The median, so that a single hit with an unusual allocation does not shift the result.
        metrics.Add("allocation", bytes.Order().ElementAt(bytes.Count / 2), "B");
    }

    /// <summary>
    /// Counts the calling thread only. Memory that the work takes on other threads does not show.
    /// </summary>
    private static long Allocated(Action work)
    {
        long before = GC.GetAllocatedBytesForCurrentThread();
        work();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }
}

file static class Range
{
    /// <summary>
    /// Never reset, so player and shot numbers go on rising when several games run in one process.
    /// </summary>
    private static int s_players, s_shots;

    /// <summary>
    /// The caller owns the game and must dispose it.
    /// </summary>
    public static HeadlessGame Open()
    {
        HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        SceneObject ground = Scene.Create("Ground");
        (ground.Layer, ground.Transform.Position) = (SceneLayers.TerrainLayer, -Vector3.UnitY);
        // The box is 2 high and its centre lies at -1, so its top is at height 0, where the
        // vehicles are parked.
        ground.Add<BoxCollider>(static box => box.Size = new Vector3(2000, 2, 2000));
        GameModeManager.Instance.StartGameMode(new NoRules());
        return game;
    }

    /// <summary>
    /// Steps the game until the bot is alive, so the returned vehicle is ready for use. The bot
    /// joins the mode before it gets its vehicle.
    /// </summary>
    public static VehicleInitSystem Park(HeadlessGame game, bool isRed, Vector3 place)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(s_players++, "Parked", null);
        (bot.BotTeam, bot.IsIdle) = (isRed ? TeamManager.Team.red : TeamManager.Team.blue, true);
        GameModeManager.Instance.AddBattlePlayer(bot);
        bot.CreateVehicle(VehicleInfoManager.Instance.GetVehicleInfoByGuid("panther_g", checkKey: true)!, place + Vector3.UnitY * 0.3f, Quaternion.Identity);
        game.RunUntil(() => bot.IsAlive, atMostSeconds: 10);
        return (VehicleInitSystem)bot.Vehicle!;
    }

    public static void Launch(VehicleInitSystem shooter, BulletData shell, Vector3 from, Quaternion way)
    {
        BulletComponent bullet = BulletManager.Instance.GetBullet(shell)!;
        (bullet.Position, bullet.Rotation) = (from, way);
        // The shot number is raised first, so each launch has a uid of its own, by which the
        // bullet is checked below.
        long uid = BulletUIDUtil.EncodeUID(shooter.GetIndex(), 0, ++s_shots, 0);
        bullet.Initialize(uid, shooter.vehicleComponents.mainTankFire!, shell, from);
        // Initialize may already have ended the flight, so Execute is called only if the bullet
        // still flies under this uid.
        if (bullet.IsFlying(uid))
            bullet.Execute();
    }

    private sealed class NoRules : BaseGameMode
    {
        public override bool IsOfflineMode() => true;
        public override bool HasBattleReward() => false;
    }
}

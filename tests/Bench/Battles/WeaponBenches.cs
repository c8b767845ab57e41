using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Bench.Battles;

/// <summary>A sky full of missiles and proximity shells above a battle.</summary>
internal sealed class ProjectilesBench : Benchmark
{
    private const int Missiles = 200, Shells = 1000, Rounds = 6;

    public override string Name => "projectiles";
    public override string Summary => "A move of 200 guided missiles and 1,000 proximity shells among 30 vehicles";

    public override void Run(Options options)
    {
        using HeadlessGame game = Range.Open(botsOnEachSide: 15);
        VehicleInitSystem player = (VehicleInitSystem)BattleRoad.Player.Vehicle!;
        var missile = new ATGMBullet { velocity = 200, acceleration = 200, gravityDamper = 0, isAutoGuided = true, isOverrideLifeTime = true, overrideLifetime = 3 };
        var shell = new VTExplosionBullet { velocity = 200, vtRange = 5, isOverrideLifeTime = true, overrideLifetime = 3 };
        var moves = new List<double>();
        var times = new FrameTimes(game);
        int least = int.MaxValue;
        for (int round = 0; round < Rounds; round++)
        {
            for (int i = 0; i < Missiles + Shells; i++)
                Range.Launch(player, i < Missiles ? missile : shell, player.GetPosition() + Vector3.UnitY * 150, Turn.Euler(-10, i * 7, 0));

            // A step with a move costs so much more than the others. The first round compiles.
            times.Run(seconds: 0.96);
            double[] steps = [.. times.Steps.OrderDescending()];
            if (round > 0)
                moves.AddRange(steps.Take(6).Select(step => step - steps[steps.Length / 2]));
            least = Math.Min(least, BulletManager.Instance.GetBulletComponents().Count);
            game.Run(3);
        }

        var figures = new Figures(Name);
        figures.Add("live", least, "");
        figures.AddSpread("step", moves, "ms");
    }
}

/// <summary>What the damage of one piercing hit leaves to the collector.</summary>
internal sealed class HitBench : Benchmark
{
    private const int Hits = 60, WarmUp = 20;

    public override string Name => "hit";
    public override string Summary => "Memory taken by one piercing hit with spall, under module rules";

    public override void Run(Options options)
    {
        using HeadlessGame game = Range.Open(botsOnEachSide: 1);

        // Two bots: the player's displays would write a line for every module.
        VehicleInitSystem shooter = Park(TeamManager.Team.red, 12), target = Park(TeamManager.Team.blue, -20);
        game.Run(15);
        BulletData shell = target.vehicleTextData!.TFParameter.bulletData.OfType<PenetrateBullet>().First();
        var bytes = new List<double>();
        int splinters = 0;
        shooter.vehicleComponents.mainTankFire!.OnDamagedInternalModule.AddListener(info => splinters += info.shellPoints.Count);

        // Nothing may break: a fire or a wreck is another matter.
        foreach (InternalModule module in target.ModuleManager!.InternalModules)
            module.RefreshHitPoint(100_000_000);

        for (int i = 0; i < Hits; i++)
        {
            double idle = Allocated(() => game.Run(0.02f));
            double taken = Allocated(() =>
            {
                Range.Launch(shooter, shell, target.Transform.ToWorld(new Vector3(6, 1.4f, 0.5f)), target.Transform.Rotation * Turn.Euler(0, -90, 0));
                game.Run(0.02f);
            });
            if (i >= WarmUp)
                bytes.Add(taken - idle);
            game.Run(0.3f);
        }

        var figures = new Figures(Name);
        figures.Add("splinters", splinters / Hits, "");
        figures.Add("allocation", bytes.Order().ElementAt(bytes.Count / 2), "B");

        VehicleInitSystem Park(TeamManager.Team team, float ahead)
        {
            Vector3 place = BattleRoad.Player.Vehicle!.Transform.ToWorld(new Vector3(0, 2, ahead));
            VehicleInitSystem tank = CreateVehicleUtility.CreateTankBot(
                VehicleInfoManager.Instance.GetVehicleInfoByGuid("panther_g", checkKey: true)!, place, Quaternion.Identity, team, isIdle: true);
            game.RunUntil(() => tank.IsLoaded, atMostSeconds: 10);
            return tank;
        }
    }

    private static long Allocated(Action work)
    {
        long before = GC.GetAllocatedBytesForCurrentThread();
        work();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }
}

file static class Range
{
    private static int s_shots;

    public static HeadlessGame Open(int botsOnEachSide)
    {
        HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        BattleRoad.Choose("capturezone", ("FriendTankNum", botsOnEachSide), ("EnemyTankNum", botsOnEachSide), ("ScoreToEnd", 100_000));
        game.Fight(new CaptureZoneGameMode());
        BattleRoad.Player.Vehicle!.basePawn!.GodModeBuffCounter++;
        game.Run(20);
        return game;
    }

    public static void Launch(VehicleInitSystem shooter, BulletData shell, Vector3 from, Quaternion way)
    {
        BulletComponent bullet = BulletManager.Instance.GetBullet(shell)!;
        (bullet.Position, bullet.Rotation) = (from, way);
        long uid = BulletUIDUtil.EncodeUID(shooter.GetIndex(), 0, ++s_shots, 0);
        bullet.Initialize(uid, shooter.vehicleComponents.mainTankFire!, shell, from);
        if (bullet.IsFlying(uid))
            bullet.Execute();
    }
}

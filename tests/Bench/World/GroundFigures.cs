using System.Diagnostics;
using System.Numerics;
using Vantrel.Bench.Battles;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Bench.World;

/// <summary>Measures the loading time of the largest map, and a battle with many falling buildings.</summary>
internal static class GroundFigures
{
    private const int BotsOnEachSide = 15, Barns = 10, Rounds = 6;

    public static void Measure(BenchMetrics metrics)
    {
        using HeadlessGame game = HeadlessGame.Start(seed: 1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        var clock = Stopwatch.StartNew();
        Task<bool> loading = AssetBundleManager.AsyncLoadScene(MapDataManager.Instance.GetMapDataByGuid("coast"));
        game.RunUntil(() => loading.IsCompleted && WaterSystem.IsReady, atMostSeconds: 60);
        metrics.Add("coast.load", clock.Elapsed.TotalSeconds, "s");

        CommonDataManager.Instance.GetBaseGraphic().isTerrainDeform = EToggleOption.opened;
        BattleSteps.Choose("capturezone", ("FriendTankNum", BotsOnEachSide), ("EnemyTankNum", BotsOnEachSide), ("ScoreToEnd", 100_000));
        MapsBench.Open(game, new CaptureZoneGameMode(), MapDataManager.Instance.GetMapDataByGuid("river-valley")!);
        game.Run(seconds: 45);

        TerrainManager ground = Scene.Collect<TerrainManager>()[0];
        BuildingCollapseData barn = Scene.Collect<Building>().First(static building => building.isCollapseData).collapseData!;
        var times = new FrameTimes(game);
        var steps = new List<double>();
        for (int tenth = 0; tenth < Rounds * 50; tenth++)
        {
            // Strike the ground among vehicles, which then push the pieces and drive through the craters. After a few seconds, the pieces of
            // ten barns are there at all times.
            Vector3 place = Rand.Game.Pick(BattleSteps.Players.FindAll(static player => player.IsAlive)).Vehicle!.GetPosition() + Rand.Game.InSphere() with { Y = 0 } * 15;
            ground.DestroyTerrain(place, 5);
            if (tenth % (50 / Barns) == 0)
                BuildingCollapseManager.Instance.LoadAsset(barn, place, Quaternion.Identity).Forget("A barn of the bench");
            times.Run(seconds: 0.1);
            steps.AddRange(times.Steps);
        }

        metrics.AddSpread("collapse.step", steps, "ms");
    }
}
